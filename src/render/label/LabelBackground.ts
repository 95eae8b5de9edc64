import {
  type FabricObject,
  Group,
  loadSVGFromString,
  Path,
  Rect,
  Shadow,
  type StaticCanvas,
  util,
} from 'fabric';
import { DefeatWhite } from '../../model/constants';
import type { LabelConfigRecord } from '../../model/records';
import { calculateLabelDimensions } from '../labelDimensions';
import { Grid } from './Grid';
import { LabelShape } from './LabelShape';
import { labelOutlinePath } from './outline';
import type { Size } from './viewLayout';

const DefaultLabelRectOpts = {
  uuid: 'bglabelRect',
  top: 0,
  left: 0,
  originX: 'left',
  originY: 'top',
  fill: DefeatWhite,
  selectable: false,
  hoverCursor: 'default',
  visible: true,
} as const;

/** Of the user's own shapes. */
const BackgroundShadow = {
  color: 'rgba(27, 36, 48, 0.3)',
  blur: 15,
  offsetX: 0,
  offsetY: 3,
  nonScaling: true,
};

/** Distance of the feed arrow's centre from the label's edge. */
const ARROW_DISTANCE = 52.5;
const ARROW_SCALE = 0.57;
const ARROW_PATH = 'M0 25h45V0l46 47L45 94V69H0z';

/** How far the dimming of drawing mode reaches beyond the view. */
const FULL_BLEED = 30;

/** What the background canvas shows: the label's shape in its colour, the grid, and the feed arrow. */
export class LabelBackground {
  private readonly dimRect = new Rect({
    uuid: 'dimRect',
    fill: 'rgba(0, 40, 65, 255)',
    opacity: 0,
    strokeWidth: 0,
    selectable: false,
    hoverCursor: 'default',
  });
  private readonly grid = new Grid();
  private readonly arrow = new Path(ARROW_PATH, {
    uuid: 'arrow',
    fill: 'rgba(80, 80, 80, 255)',
    strokeWidth: 0,
    scaleX: ARROW_SCALE,
    scaleY: ARROW_SCALE,
    originX: 'center',
    originY: 'center',
    selectable: false,
    hoverCursor: 'default',
  });
  private labelRect: FabricObject = new Rect({ ...DefaultLabelRectOpts, strokeWidth: 0 });
  /** Counts the requested shapes: one that loads slowly must not replace a later one. */
  private shapeRequests = 0;
  /** The size of the label that the shape was last drawn for. */
  private drawnFor: Size = { width: 0, height: 0 };

  constructor(private readonly canvas: StaticCanvas) {
    canvas.add(this.dimRect, this.labelRect, this.grid);
  }

  /** Draws the label's shape and grid. */
  setStyle(label: LabelConfigRecord): void {
    const request = ++this.shapeRequests;
    this.drawnFor = calculateLabelDimensions(label);
    const isOwnShape = label.roundPercent === null;
    if (isOwnShape && !label.backgroundImage) {
      this.labelRect.set({ opacity: 0 });
      this.grid.set({ visible: false });
      this.canvas.requestRenderAll();
      return;
    }
    const outline = isOwnShape ? null : labelOutlinePath(label);
    this.grid.layOut(label, outline);
    if (outline !== null) {
      this.replaceShape(new LabelShape(outline, { strokeWidth: 0, fillRule: 'evenodd' }), label);
      return;
    }
    loadSVGFromString(label.backgroundImage ?? '')
      .then(({ objects }) => {
        const shapes = objects.filter((object) => object !== null);
        // The library counts the width of outlines that aren't drawn.
        for (const shape of shapes) if (!shape.stroke) shape.set({ strokeWidth: 0 });
        if (shapes.length === 0) console.warn('could not generate label shape svg');
        else if (request === this.shapeRequests) this.replaceShape(util.groupSVGElements(shapes), label);
      })
      .catch((error) => console.warn('could not generate label shape svg', error));
  }

  setColor(fill: string): void {
    paint(this.labelRect, fill);
    this.canvas.requestRenderAll();
  }

  /** Puts the shape where the label is, and draws another one for a label of another size. */
  placeShape(label: LabelConfigRecord): void {
    const { width, height } = calculateLabelDimensions(label);
    if (width !== this.drawnFor.width || height !== this.drawnFor.height) this.setStyle(label);
    this.labelRect.set({ left: Math.round(-width / 2), top: Math.round(-height / 2) });
    this.labelRect.setCoords();
    this.canvas.requestRenderAll();
  }

  /** Shows where the label leaves the printer: turned labels to the right, others downwards. */
  placeArrow(label: LabelConfigRecord): void {
    const { width, height } = calculateLabelDimensions(label);
    this.arrow.set(
      label.rotate
        ? { angle: 0, left: width / 2 + ARROW_DISTANCE, top: 0 }
        : { angle: 90, left: 0, top: height / 2 + ARROW_DISTANCE },
    );
    this.arrow.setCoords();
    if (!this.canvas.contains(this.arrow)) this.canvas.add(this.arrow);
    this.canvas.requestRenderAll();
  }

  removeArrow(): void {
    this.canvas.remove(this.arrow);
    this.canvas.requestRenderAll();
  }

  showArrow(show: boolean): void {
    this.arrow.set({ opacity: show ? 1 : 0 });
    this.canvas.requestRenderAll();
  }

  /** Lays the dimming of drawing mode over the view, whose size is given in label dots. */
  coverView(width: number, height: number): void {
    this.dimRect.set({
      left: Math.round(-width / 2 - FULL_BLEED),
      top: Math.round(-height / 2 - FULL_BLEED),
      width: width + 2 * FULL_BLEED,
      height: height + 2 * FULL_BLEED,
    });
  }

  private replaceShape(shape: FabricObject, label: LabelConfigRecord): void {
    const { width, height } = calculateLabelDimensions(label);
    const old = this.labelRect;
    const scale = Math.max(width, height) / Math.max(shape.width, shape.height);
    shape.set({
      ...DefaultLabelRectOpts,
      scaleX: scale,
      scaleY: scale,
      opacity: 1,
      shadow: shape instanceof LabelShape ? null : new Shadow(BackgroundShadow),
      // Without a cache, each part of a group would cast its shadow on the others.
      objectCaching: shape instanceof Group,
    });
    paint(shape, old.fill as string);
    const shownWidth = shape.width * scale;
    // A shape that lies across the label is turned about the corner that then is its top left one.
    if (Math.abs(shownWidth - height) < Math.abs(shownWidth - width))
      shape.set({ angle: 90, originY: 'bottom' });
    this.canvas.remove(old);
    this.canvas.insertAt(0, shape);
    this.labelRect = shape;
    this.placeShape(label);
  }
}

const paint = (shape: FabricObject, fill: string): void => {
  shape.set({ fill });
  if (shape instanceof Group) for (const part of shape.getObjects()) paint(part, fill);
};
