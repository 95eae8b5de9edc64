import type { FabricObject } from 'fabric';
import { type Area, isSameView } from './areas';

/** How long a frame may draw on a layer. Filling in what was drawn takes as long again. */
const SLICE_MS = 4;

/** A picture of objects in the view of a canvas. Hundreds can be drawn over several frames. */
export class Layer {
  private context: CanvasRenderingContext2D | null = null;
  private drawn = 0;

  private readonly width: number;
  private readonly height: number;

  /** `view` maps the objects onto the canvas. The margin is room around it, for what comes into it. */
  constructor(
    private readonly objects: readonly FabricObject[],
    { width, height }: HTMLCanvasElement,
    readonly view: DOMMatrix,
    readonly margin = 0,
  ) {
    this.width = width;
    this.height = height;
  }

  isIn({ width, height }: HTMLCanvasElement, view: DOMMatrix): boolean {
    return width === this.width && height === this.height && isSameView(view, this.view);
  }

  get isDone(): boolean {
    return this.drawn === this.objects.length;
  }

  get picture(): HTMLCanvasElement {
    return this.paper().canvas;
  }

  /** Draws as many more objects as there is time for in a frame. */
  drawOn(): void {
    this.drawUntil(performance.now() + SLICE_MS);
    // The browser fills in what was drawn when somebody looks.
    glance(this.picture);
  }

  /** Lays a part of the picture over what is there, moved by so many pixels. */
  copyTo(context: CanvasRenderingContext2D, { left, top, right, bottom }: Area, x = 0, y = 0): void {
    this.drawUntil(Number.POSITIVE_INFINITY);
    if (this.objects.length === 0) return;
    const size = [right - left, bottom - top] as const;
    context.save();
    context.resetTransform();
    context.drawImage(
      this.picture,
      left + this.margin - x,
      top + this.margin - y,
      ...size,
      left,
      top,
      ...size,
    );
    context.restore();
  }

  /** Shows the picture, as far as it goes, in another view. */
  showIn(context: CanvasRenderingContext2D): void {
    context.save();
    context.setTransform(context.getTransform().multiply(this.view.inverse()));
    context.imageSmoothingEnabled = true;
    context.drawImage(this.picture, 0, 0);
    context.restore();
  }

  private drawUntil(end: number): void {
    while (!this.isDone && performance.now() < end) this.objects[this.drawn++]!.render(this.paper());
  }

  /** A large one takes as long as some objects, and is not needed for none. */
  private paper(): CanvasRenderingContext2D {
    if (this.context) return this.context;
    const { width, height, margin, view } = this;
    const context = document.createElement('canvas').getContext('2d')!;
    context.canvas.width = width + 2 * margin;
    context.canvas.height = height + 2 * margin;
    context.setTransform(new DOMMatrix().translate(margin, margin).multiply(view));
    context.imageSmoothingEnabled = false;
    this.context = context;
    return context;
  }
}

let eye: CanvasRenderingContext2D | null = null;

const glance = (picture: HTMLCanvasElement): void => {
  eye ??= Object.assign(document.createElement('canvas'), { width: 1, height: 1 }).getContext('2d')!;
  eye.drawImage(picture, 0, 0, 1, 1, 0, 0, 1, 1);
};
