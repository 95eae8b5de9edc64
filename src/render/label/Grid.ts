import { FabricObject } from 'fabric';
import type { LabelConfigRecord } from '../../model/records';
import { calculateLabelDimensions } from '../labelDimensions';
import { calculateGrid } from './units';

const GRID_COLOR = '#E4EDF1';

/** The label's grid as one object: a large label has more lines than a design has objects. */
export class Grid extends FabricObject {
  private step = 0;
  private outline: Path2D | null = null;

  constructor() {
    super({ selectable: false, evented: false, objectCaching: false, strokeWidth: 0, visible: false });
  }

  /** `outline` is path data from the label's top left corner; no line shows beyond it. */
  layOut(label: LabelConfigRecord, outline: string | null): void {
    const { width, height } = calculateLabelDimensions(label);
    this.step = calculateGrid(label);
    this.outline = outline === null ? null : new Path2D(outline);
    this.set({ width, height, left: -width / 2, top: -height / 2, visible: label.showGrid });
    this.setCoords();
  }

  override _render(context: CanvasRenderingContext2D): void {
    const { width, height, step } = this;
    context.save();
    context.translate(-width / 2, -height / 2);
    if (this.outline) context.clip(this.outline, 'evenodd');
    context.beginPath();
    for (let i = 0; i * step <= width; i++) {
      context.moveTo(i * step, 0);
      context.lineTo(i * step, height);
    }
    for (let i = 0; i * step <= height; i++) {
      context.moveTo(0, i * step);
      context.lineTo(width, i * step);
    }
    context.strokeStyle = GRID_COLOR;
    context.lineWidth = 1;
    context.stroke();
    context.restore();
  }
}
