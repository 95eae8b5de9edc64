import { Canvas, type FabricObject, type Point, type TPointerEvent } from 'fabric';

/** A picture of objects that look the same in the next frame. */
interface Layer {
  readonly picture: HTMLCanvasElement;
  /** Room around the view, for what comes into it. */
  readonly margin: number;
}

/** What stays as it is while something is dragged. */
interface Layers {
  readonly below: Layer | null;
  readonly above: Layer | null;
  /** Very many objects that are dragged together, and where they were. */
  carried?: { readonly layer: Layer; readonly from: Point };
}

/** The label as a printer's dots. */
export interface PrintedDots {
  readonly picture: OffscreenCanvas;
  /** Its upper left corner, in the printer's dots from the label's middle. */
  readonly left: number;
  readonly top: number;
  /** Dots of the design for each of the printer's. */
  readonly scale: number;
}

/** So many objects are drawn within a frame. */
const FEW = 50;

/**
 * The canvas that the user works on. A label may have hundreds of objects: a drag draws only what it changes, and the
 * others once.
 */
export class DesignCanvas extends Canvas {
  private layers: Layers | null = null;
  private isDragStep = false;
  private isFrame = false;
  private dots: PrintedDots | null = null;

  /** Shows how the label prints in place of its objects, which null brings back. */
  showDots(dots: PrintedDots | null): void {
    if (this.dots === dots) return;
    this.dots = dots;
    this.requestRenderAll();
  }

  override _transformObject(event: TPointerEvent): void {
    this.isDragStep = true;
    super._transformObject(event);
    this.isDragStep = false;
  }

  override requestRenderAll(): void {
    // Whoever else asks has changed something.
    if (!this.isDragStep) this.layers = null;
    if (this.nextRenderHandle || this.disposed || this.destroyed) return;
    this.nextRenderHandle = requestAnimationFrame(() => {
      this.isFrame = true;
      this.renderAll();
      this.isFrame = false;
    });
  }

  override renderAll(): void {
    if (!this.isFrame) this.layers = null;
    super.renderAll();
  }

  override _renderObjects(context: CanvasRenderingContext2D, objects: FabricObject[]): void {
    // Pictures that are taken of the design show its objects.
    if (this.dots && context === this.getContext()) {
      drawDots(this.dots, context);
      return;
    }
    const isDragged = this._currentTransform?.actionPerformed && context === this.getContext();
    const dragged = new Set(isDragged ? this.getActiveObjects() : []);
    const first = objects.findIndex((object) => dragged.has(object));
    if (first < 0) {
      this.layers = null;
      super._renderObjects(context, objects);
      return;
    }
    const last = objects.findLastIndex((object) => dragged.has(object));
    this.layers ??= {
      below: this.layerOf(objects.slice(0, first), context),
      above: this.layerOf(objects.slice(last + 1), context),
    };
    copy(this.layers.below, context);
    const changing = objects.slice(first, last + 1);
    const isCarried = this._currentTransform!.action === 'drag' && changing.length === dragged.size;
    if (isCarried && changing.length > FEW) this.carry(this.layers, changing, context);
    else super._renderObjects(context, changing);
    copy(this.layers.above, context);
  }

  private carry(layers: Layers, objects: FabricObject[], context: CanvasRenderingContext2D): void {
    const place = this._currentTransform!.target.getCenterPoint();
    const { a: scale } = context.getTransform();
    const wayFrom = (from: Point) => place.subtract(from).scalarMultiply(scale);
    const way = layers.carried && wayFrom(layers.carried.from);
    const margin = context.canvas.width >> 1;
    if (!way || Math.max(Math.abs(way.x), Math.abs(way.y)) > margin)
      layers.carried = { layer: this.layerOf(objects, context, margin)!, from: place };
    const { layer, from } = layers.carried!;
    const { x, y } = wayFrom(from);
    copy(layer, context, Math.round(x), Math.round(y));
  }

  private layerOf(objects: FabricObject[], like: CanvasRenderingContext2D, margin = 0): Layer | null {
    if (objects.length === 0) return null;
    const picture = document.createElement('canvas');
    const { width, height } = like.canvas;
    Object.assign(picture, { width: width + 2 * margin, height: height + 2 * margin });
    const context = picture.getContext('2d')!;
    context.translate(margin, margin);
    const { a, b, c, d, e, f } = like.getTransform();
    context.transform(a, b, c, d, e, f);
    context.imageSmoothingEnabled = like.imageSmoothingEnabled;
    super._renderObjects(context, objects);
    return { picture, margin };
  }
}

const drawDots = ({ picture, left, top, scale }: PrintedDots, context: CanvasRenderingContext2D): void => {
  context.save();
  context.scale(scale, scale);
  // Dots that are hardly larger than the screen's would be of uneven size with sharp edges.
  context.imageSmoothingEnabled = context.getTransform().a < 2;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, left, top);
  context.restore();
};

const copy = (layer: Layer | null, context: CanvasRenderingContext2D, x = 0, y = 0): void => {
  if (!layer) return;
  context.save();
  context.resetTransform();
  context.drawImage(layer.picture, x - layer.margin, y - layer.margin);
  context.restore();
};
