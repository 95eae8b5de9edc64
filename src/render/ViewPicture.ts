import type { FabricObject } from 'fabric';
import { type Area, inPixels, objectsIn } from './areas';

/**
 * What a canvas showed of many objects, to make its next frame of: scrolled, it is the same but for what comes into
 * sight; zoomed, it is rough until they are drawn anew.
 */
export class ViewPicture {
  private readonly context = document.createElement('canvas').getContext('2d')!;
  private view = new DOMMatrix();
  /** Whether it differs from all objects drawn anew, be it by a shade. */
  private isRough = false;

  /** Keeps what the canvas shows now. */
  keep(shown: CanvasRenderingContext2D, isRough = false): void {
    const { context } = this;
    fitTo(shown.canvas, context);
    context.globalCompositeOperation = 'copy';
    context.drawImage(shown.canvas, 0, 0);
    this.view = shown.getTransform();
    this.isRough = isRough;
  }

  /** Shows the objects in the canvas's present view. Returns whether they look as if drawn anew. */
  show(context: CanvasRenderingContext2D, objects: readonly FabricObject[]): boolean {
    const { canvas } = this.context;
    const view = context.getTransform();
    const scale = nearlyWhole(view.a / this.view.a);
    const left = nearlyWhole(view.e - this.view.e * scale);
    const top = nearlyWhole(view.f - this.view.f * scale);
    const width = canvas.width * scale;
    const height = canvas.height * scale;
    const isMoved = scale === 1 && Number.isInteger(left) && Number.isInteger(top);
    context.save();
    context.resetTransform();
    context.imageSmoothingEnabled = !isMoved;
    context.drawImage(canvas, left, top, width, height);
    context.restore();
    const known = {
      left: Math.ceil(left),
      top: Math.ceil(top),
      right: Math.floor(left + width),
      bottom: Math.floor(top + height),
    };
    const unknown = partsAround(known, context.canvas);
    if (unknown.length === 0) return !this.isRough && isMoved;
    for (const part of unknown) drawPart(part, context, objects);
    // What has come into sight is known from now on.
    this.keep(context, true);
    return false;
  }
}

/** Draws an area of the label again. */
export const drawArea = (
  area: Area,
  context: CanvasRenderingContext2D,
  objects: readonly FabricObject[],
): void => {
  const part = inPixels(area, context.getTransform(), context.canvas);
  if (isAny(part)) drawPart(part, context, objects);
};

/** The browser rounds what it keeps of a view, on screens whose pixels are no whole part of ours. */
const nearlyWhole = (value: number): number =>
  Math.abs(value - Math.round(value)) < 1e-4 ? Math.round(value) : value;

const isAny = ({ left, top, right, bottom }: Area): boolean => right > left && bottom > top;

/** What lies outside the box on a canvas: above, below, and on both sides. */
const partsAround = ({ left, top, right, bottom }: Area, { width, height }: HTMLCanvasElement): Area[] => {
  const upper = Math.min(height, Math.max(0, top));
  const lower = Math.max(upper, Math.min(height, bottom));
  return [
    { left: 0, top: 0, right: width, bottom: upper },
    { left: 0, top: lower, right: width, bottom: height },
    { left: 0, top: upper, right: left, bottom: lower },
    { left: right, top: upper, right: width, bottom: lower },
  ].filter(isAny);
};

const fitTo = ({ width, height }: HTMLCanvasElement, { canvas }: CanvasRenderingContext2D): void => {
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
};

const paper = document.createElement('canvas').getContext('2d')!;

/**
 * Draws a part of the canvas anew, which is in pixels. Cut off at its borders, slanting edges would be smoothed otherwise
 * than on the whole canvas: so it is drawn elsewhere first.
 */
const drawPart = (part: Area, context: CanvasRenderingContext2D, objects: readonly FabricObject[]): void => {
  const view = context.getTransform();
  fitTo(context.canvas, paper);
  paper.resetTransform();
  paper.clearRect(0, 0, paper.canvas.width, paper.canvas.height);
  paper.imageSmoothingEnabled = false;
  paper.setTransform(view);
  for (const object of objectsIn(part, objects, view)) object.render(paper);
  const place = [part.left, part.top, part.right - part.left, part.bottom - part.top] as const;
  context.save();
  context.resetTransform();
  context.clearRect(...place);
  context.drawImage(paper.canvas, ...place, ...place);
  context.restore();
};
