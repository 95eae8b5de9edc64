import type { FabricObject } from 'fabric';
import { type Area, isSameView, objectsIn, pixelsOf } from './areas';
import type { Layer } from './Layer';

/**
 * What a canvas shows of many objects. Where they change, it is mended. Another view of them is made of it: scrolled,
 * it is the same but for what comes into sight; zoomed, it is rough until they are drawn anew.
 */
export class ViewPicture {
  private readonly context = document.createElement('canvas').getContext('2d')!;
  private view = new DOMMatrix();
  /** Whether it differs from all objects drawn anew, be it by a shade. */
  private isRough = false;

  /** Keeps what was drawn in that view. */
  keep(picture: HTMLCanvasElement, view: DOMMatrix, isRough = false): void {
    const { context } = this;
    const { width, height } = picture;
    if (context.canvas.width !== width || context.canvas.height !== height)
      Object.assign(context.canvas, { width, height });
    context.globalCompositeOperation = 'copy';
    context.drawImage(picture, 0, 0);
    context.globalCompositeOperation = 'source-over';
    this.view = view;
    this.isRough = isRough;
  }

  /** Takes over the canvas's present view, in which it can be mended. */
  moveTo(context: CanvasRenderingContext2D, objects: readonly FabricObject[], whole: Layer | null): void {
    const { canvas } = context;
    const view = context.getTransform();
    const isThere =
      canvas.width === this.context.canvas.width && canvas.height === this.context.canvas.height;
    if (isThere && isSameView(view, this.view)) return;
    const isSharp = this.show(context, objects, whole);
    this.keep(canvas, view, !isSharp);
    context.save();
    context.resetTransform();
    context.clearRect(0, 0, canvas.width, canvas.height);
    context.restore();
  }

  /** The pixels that show an area of the label. */
  partOf(area: Area): Area {
    return pixelsOf(area, this.view, this.context.canvas);
  }

  /** Has a part drawn again. */
  mend(part: Area, draw: (context: CanvasRenderingContext2D) => void, isRough = false): void {
    if (!isAny(part)) return;
    drawPart(part, this.context, this.view, draw);
    this.isRough ||= isRough;
  }

  /**
   * Shows the objects in the canvas's present view, with a picture of them all for what is not in this one. Returns
   * whether they look as if drawn anew.
   */
  show(context: CanvasRenderingContext2D, objects: readonly FabricObject[], whole: Layer | null): boolean {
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
    const isWideEnough = !isMoved && whole?.isDone;
    for (const part of unknown)
      within(part, context, () => {
        if (isWideEnough) whole.showIn(context);
        else for (const object of objectsIn(part, objects, view)) object.render(context);
      });
    // What has come into sight is known from now on. Where an edge has cut it, it differs by a shade.
    if (!isWideEnough) this.keep(context.canvas, view, true);
    return false;
  }
}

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

/** Draws on a part of the canvas only, which is in pixels, and on nothing. */
const within = (
  { left, top, right, bottom }: Area,
  context: CanvasRenderingContext2D,
  draw: () => void,
): void => {
  const view = context.getTransform();
  const place = [left, top, right - left, bottom - top] as const;
  context.save();
  context.resetTransform();
  context.beginPath();
  context.rect(...place);
  context.clip();
  context.clearRect(...place);
  context.setTransform(view);
  draw();
  context.restore();
};

const paper = document.createElement('canvas').getContext('2d')!;

/**
 * Draws a part of the canvas again, which is in pixels. Cut off at its borders, slanting edges would be smoothed
 * otherwise than on the whole canvas: so it is drawn elsewhere first.
 */
const drawPart = (
  { left, top, right, bottom }: Area,
  context: CanvasRenderingContext2D,
  view: DOMMatrix,
  draw: (context: CanvasRenderingContext2D) => void,
): void => {
  const { width, height } = context.canvas;
  if (paper.canvas.width !== width || paper.canvas.height !== height)
    Object.assign(paper.canvas, { width, height });
  paper.resetTransform();
  paper.clearRect(0, 0, width, height);
  paper.imageSmoothingEnabled = false;
  paper.setTransform(view);
  draw(paper);
  const place = [left, top, right - left, bottom - top] as const;
  context.save();
  context.resetTransform();
  context.clearRect(...place);
  context.drawImage(paper.canvas, ...place, ...place);
  context.restore();
};
