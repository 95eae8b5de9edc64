import type { FabricObject } from 'fabric';

/** How long a frame may draw on a layer. Filling in what was drawn takes as long again. */
const SLICE_MS = 4;

/** A picture of objects in the view of a canvas. Hundreds can be drawn over several frames. */
export class Layer {
  readonly context = document.createElement('canvas').getContext('2d')!;
  private drawn = 0;

  /** `view` maps the objects onto the canvas. The margin is room around it, for what comes into it. */
  constructor(
    private readonly objects: readonly FabricObject[],
    { canvas, imageSmoothingEnabled }: CanvasRenderingContext2D,
    view: DOMMatrix,
    readonly margin = 0,
  ) {
    const { context } = this;
    context.canvas.width = canvas.width + 2 * margin;
    context.canvas.height = canvas.height + 2 * margin;
    context.setTransform(new DOMMatrix().translate(margin, margin).multiply(view));
    context.imageSmoothingEnabled = imageSmoothingEnabled;
  }

  get isDone(): boolean {
    return this.drawn === this.objects.length;
  }

  /** Draws as many more objects as there is time for in a frame. */
  drawOn(): void {
    this.drawUntil(performance.now() + SLICE_MS);
    // The browser fills in what was drawn when somebody looks.
    glance(this.context.canvas);
  }

  /** Lays the picture over what is there. */
  copyTo(context: CanvasRenderingContext2D, x = 0, y = 0): void {
    this.drawUntil(Number.POSITIVE_INFINITY);
    if (this.objects.length === 0) return;
    context.save();
    context.resetTransform();
    context.drawImage(this.context.canvas, x - this.margin, y - this.margin);
    context.restore();
  }

  private drawUntil(end: number): void {
    while (!this.isDone && performance.now() < end) this.objects[this.drawn++]!.render(this.context);
  }
}

let eye: CanvasRenderingContext2D | null = null;

const glance = (picture: HTMLCanvasElement): void => {
  eye ??= Object.assign(document.createElement('canvas'), { width: 1, height: 1 }).getContext('2d')!;
  eye.drawImage(picture, 0, 0, 1, 1, 0, 0, 1, 1);
};
