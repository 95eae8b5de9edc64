import { FabricObject, type Point, type StaticCanvas } from 'fabric';
import type { LabelConfigRecord } from '../../model/records';
import { calculateLabelDimensions } from '../labelDimensions';
import {
  computeAdaptiveRulerStyle,
  computeRulerThickness,
  HASH_INSET,
  HASH_MAJOR_THICKNESS,
  hashes,
  mapRange,
  type RulerNumber,
  type RulerStyle,
  rulerNumbers,
  type Tick,
  type TickKind,
} from './rulerLayout';

// The two rulers are one canvas object each, which draws its strip, ticks, numbers and pointer mark itself:
// a large label has hundreds of ticks, and the ruler canvas is redrawn with every move of the pointer.

const RULER_H_UUID = 'Ruler_H';
const RULER_V_UUID = 'Ruler_V';
const RULER_BUFFER = 15;
const RULER_COLOR_BG = '#F6F6F6';
const RULER_ROUND = 5;
const TICK_LOOKS: Readonly<Record<TickKind, { width: number; color: string }>> = {
  major: { width: HASH_MAJOR_THICKNESS, color: '#333333' },
  medium: { width: 1.1, color: '#444444' },
  minor: { width: 0.75, color: '#555555' },
};
const TEXT_COLOR = '#1a1a1a';
const TEXT_STROKE = 'rgba(246, 246, 246, 0.85)';
const TEXT_STROKE_WIDTH = 2;
const MOUSE_IND_SIZE = 10;
const MOUSE_IND_COLOR = '#999999';
const MOUSE_IND_DEPTH = 3.5;
const MOUSE_LINE_THICKNESS = 0.5;
const MOUSE_LINE_COLOR = '#888888';
const MOUSE_INTERVAL_MS = 10;

/** Places, sizes and fills both rulers around the label's outline. */
export const renderRuler = (
  labelOutline: Pick<FabricObject, 'left' | 'top'>,
  canvas: StaticCanvas | null | undefined,
  labelConfig: LabelConfigRecord,
  visible: boolean,
): void => {
  if (!canvas) return;
  // A canvas that shows nothing would still be laid over the others in every frame.
  canvas.getElement().hidden = !visible;
  if (!visible) return;
  const { width, height } = calculateLabelDimensions(labelConfig);
  const thickness = computeRulerThickness(Math.max(width, height));
  const { left, top } = labelOutline;
  const offset = thickness + RULER_BUFFER;
  getRuler(RULER_H_UUID, canvas).layOut({
    left,
    top: top - offset,
    length: width,
    across: height,
    thickness,
    labelConfig,
  });
  getRuler(RULER_V_UUID, canvas).layOut({
    left: left - offset,
    top,
    length: height,
    across: width,
    thickness,
    labelConfig,
  });
  canvas.requestRenderAll();
};

let lastMove = 0;

/** Moves the marks on both rulers to a point in the design's coordinates, whose origin is the label's centre. */
export const onMouseMove = (point: Pick<Point, 'x' | 'y'>, canvas: StaticCanvas): void => {
  const now = performance.now();
  if (now - lastMove < MOUSE_INTERVAL_MS) return;
  lastMove = now;
  mark(point, canvas);
};

export const onMouseLeave = (canvas: StaticCanvas): void => mark({ x: Number.NaN, y: Number.NaN }, canvas);

const mark = ({ x, y }: Pick<Point, 'x' | 'y'>, canvas: StaticCanvas): void => {
  getRuler(RULER_H_UUID, canvas).pointAt(x);
  getRuler(RULER_V_UUID, canvas).pointAt(y);
  canvas.requestRenderAll();
};

const getRuler = (id: typeof RULER_H_UUID | typeof RULER_V_UUID, canvas: StaticCanvas): Ruler => {
  const known = canvas.getObjectByUUID(id);
  if (known) return known as Ruler;
  const ruler = new Ruler(id);
  canvas.add(ruler);
  return ruler;
};

interface RulerLayout {
  readonly left: number;
  readonly top: number;
  readonly length: number;
  /** The label's other side, which the pointer line crosses. */
  readonly across: number;
  readonly thickness: number;
  readonly labelConfig: LabelConfigRecord;
}

class Ruler extends FabricObject {
  static override type = 'ruler';

  private length = 0;
  private across = 0;
  private thickness = 0;
  private style: RulerStyle = computeAdaptiveRulerStyle(0);
  private ticks: readonly Tick[] = [];
  private numbers: readonly RulerNumber[] = [];
  private pointer: number | null = null;

  constructor(id: string) {
    super({ selectable: false, evented: false, objectCaching: false });
    this.uuid = id;
  }

  layOut({ left, top, length, across, thickness, labelConfig }: RulerLayout): void {
    this.set({ left, top });
    this.length = length;
    this.across = across;
    this.thickness = thickness;
    this.style = computeAdaptiveRulerStyle(thickness);
    this.ticks = hashes(labelConfig, length);
    this.numbers = rulerNumbers(this.ticks, this.style.fontSize);
    this.pointer = null;
  }

  pointAt(position: number): void {
    const half = this.length / 2;
    const mapped = Math.round(mapRange(position, [-half, half], [0, this.length]));
    this.pointer = mapped >= 0 && mapped <= this.length ? mapped : null;
  }

  override render(context: CanvasRenderingContext2D): void {
    context.save();
    context.translate(this.left, this.top);
    // Both rulers are drawn lying; the vertical one is mirrored about the diagonal, its numbers turned back.
    const upright = this.uuid === RULER_V_UUID;
    if (upright) context.transform(0, 1, 1, 0, 0, 0);
    this.drawStrip(context);
    this.drawTicks(context);
    this.drawNumbers(context, upright);
    this.drawPointer(context);
    context.restore();
  }

  private drawStrip(context: CanvasRenderingContext2D): void {
    context.fillStyle = RULER_COLOR_BG;
    context.beginPath();
    context.roundRect(0, 0, this.length, this.thickness, RULER_ROUND);
    context.fill();
  }

  private drawTicks(context: CanvasRenderingContext2D): void {
    context.lineCap = 'round';
    for (const kind of ['minor', 'medium', 'major'] as const) {
      context.strokeStyle = TICK_LOOKS[kind].color;
      context.lineWidth = TICK_LOOKS[kind].width;
      context.beginPath();
      for (const tick of this.ticks) {
        if (tick.kind !== kind) continue;
        context.moveTo(tick.position, this.thickness - HASH_INSET);
        context.lineTo(tick.position, this.thickness - this.style.tickLength[kind]);
      }
      context.stroke();
    }
  }

  private drawNumbers(context: CanvasRenderingContext2D, upright: boolean): void {
    context.font = `bold ${this.style.fontSize}px 'Source Sans Pro', sans-serif`;
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    context.lineJoin = 'round';
    context.strokeStyle = TEXT_STROKE;
    context.lineWidth = TEXT_STROKE_WIDTH;
    context.fillStyle = TEXT_COLOR;
    for (const { position, text } of this.numbers) {
      context.save();
      context.translate(position, this.style.textInset);
      if (upright) context.transform(0, 1, 1, 0, 0, 0);
      context.strokeText(text, 0, 0);
      context.fillText(text, 0, 0);
      context.restore();
    }
  }

  private drawPointer(context: CanvasRenderingContext2D): void {
    if (this.pointer === null) return;
    const tip = this.thickness - MOUSE_IND_DEPTH;
    context.fillStyle = MOUSE_IND_COLOR;
    context.beginPath();
    context.moveTo(this.pointer, tip);
    context.lineTo(this.pointer - MOUSE_IND_SIZE / 2, tip - MOUSE_IND_SIZE);
    context.lineTo(this.pointer + MOUSE_IND_SIZE / 2, tip - MOUSE_IND_SIZE);
    context.fill();
    const labelEdge = this.thickness + RULER_BUFFER;
    context.strokeStyle = MOUSE_LINE_COLOR;
    context.lineWidth = MOUSE_LINE_THICKNESS;
    context.beginPath();
    context.moveTo(this.pointer, labelEdge);
    context.lineTo(this.pointer, labelEdge + this.across);
    context.stroke();
  }
}
