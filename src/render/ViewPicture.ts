import type { FabricObject } from 'fabric';
import { type Area, objectsIn } from './reach';

/**
 * What a canvas last showed of objects that have not changed since. Another view of them is made of it: scrolled, it
 * is the same but for what comes into sight; zoomed, it is rough until they are drawn anew.
 */
export class ViewPicture {
  private readonly picture = document.createElement('canvas');
  private readonly context = this.picture.getContext('2d')!;
  private view = new DOMMatrix();
  private isRough = false;

  /** Keeps what the canvas shows now. */
  keep(context: CanvasRenderingContext2D, isRough = false): void {
    const { width, height } = context.canvas;
    if (this.picture.width !== width || this.picture.height !== height)
      Object.assign(this.picture, { width, height });
    this.context.globalCompositeOperation = 'copy';
    this.context.drawImage(context.canvas, 0, 0);
    this.view = context.getTransform();
    this.isRough = isRough;
  }

  /** Shows the objects in the canvas's present view. Returns whether they look as if drawn anew. */
  show(context: CanvasRenderingContext2D, objects: readonly FabricObject[]): boolean {
    const view = context.getTransform();
    const scale = nearlyWhole(view.a / this.view.a);
    const left = nearlyWhole(view.e - this.view.e * scale);
    const top = nearlyWhole(view.f - this.view.f * scale);
    const width = this.picture.width * scale;
    const height = this.picture.height * scale;
    const isMoved = scale === 1 && Number.isInteger(left) && Number.isInteger(top);
    context.save();
    context.resetTransform();
    context.imageSmoothingEnabled = !isMoved;
    context.drawImage(this.picture, left, top, width, height);
    context.restore();
    const isRough = this.isRough || !isMoved;
    const known = {
      left: Math.ceil(left),
      top: Math.ceil(top),
      right: Math.floor(left + width),
      bottom: Math.floor(top + height),
    };
    const unknown = partsAround(known, context.canvas);
    if (unknown.length === 0) return !isRough;
    for (const part of unknown) drawPart(part, objects, context);
    // What has come into sight is known from now on.
    this.keep(context, isRough);
    return !isRough;
  }
}

/** The browser rounds what it keeps of a view, on screens whose pixels are no whole part of ours. */
const nearlyWhole = (value: number): number =>
  Math.abs(value - Math.round(value)) < 1e-4 ? Math.round(value) : value;

/** What lies outside the box on a canvas: above, below, and on both sides. */
const partsAround = ({ left, top, right, bottom }: Area, { width, height }: HTMLCanvasElement): Area[] => {
  const upper = Math.min(height, Math.max(0, top));
  const lower = Math.max(upper, Math.min(height, bottom));
  return [
    { left: 0, top: 0, right: width, bottom: upper },
    { left: 0, top: lower, right: width, bottom: height },
    { left: 0, top: upper, right: left, bottom: lower },
    { left: right, top: upper, right: width, bottom: lower },
  ].filter((part) => part.right > part.left && part.bottom > part.top);
};

/** Draws what lies in the box, which is in pixels. */
const drawPart = (part: Area, objects: readonly FabricObject[], context: CanvasRenderingContext2D): void => {
  const { left, top, right, bottom } = part;
  const view = context.getTransform();
  context.save();
  context.resetTransform();
  context.beginPath();
  context.rect(left, top, right - left, bottom - top);
  context.clip();
  context.clearRect(left, top, right - left, bottom - top);
  context.setTransform(view);
  for (const object of objectsIn(part, objects, view)) object.render(context);
  context.restore();
};
