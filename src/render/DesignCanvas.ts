import { Canvas, type FabricObject, IText, type Point, type TMat2D, type TPointerEvent } from 'fabric';
import { Layer } from './Layer';
import { objectsIn } from './reach';
import { ViewPicture } from './ViewPicture';

/** What is shown while something is dragged, or typed. */
interface Layers {
  /** What stays as it is. */
  readonly below: Layer;
  readonly above: Layer;
  /** The dragged objects, and what lies between them. */
  readonly changing: FabricObject[];
  readonly target: FabricObject | undefined;
  /** Very many objects that are dragged together, and where they were. */
  carried: { readonly layer: Layer; readonly from: Point } | null;
  hasMoved: boolean;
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
/** Zooming has ended when there was none for so long. */
const REST_MS = 60;

/**
 * The canvas that the user works on. A label may have hundreds of objects: a drag draws only what it changes, and the
 * others once; scrolling draws what comes into sight; zooming draws them when the hand rests.
 */
export class DesignCanvas extends Canvas {
  private layers: Layers | null = null;
  private readonly viewPicture = new ViewPicture();
  /** Whether the objects look as the picture shows them. */
  private isPictured = false;
  /** Why a frame is asked for, when no object has changed but those that are dragged. */
  private step: 'drag' | 'view' | null = null;
  private isFrame = false;
  private dots: PrintedDots | null = null;
  private rest: ReturnType<typeof setTimeout> | undefined;
  private ahead = 0;

  /** Shows how the label prints in place of its objects, which null brings back. */
  showDots(dots: PrintedDots | null): void {
    if (this.dots === dots) return;
    this.dots = dots;
    this.requestRenderAll();
  }

  override _transformObject(event: TPointerEvent): void {
    this.inStep('drag', () => super._transformObject(event));
  }

  override _setupCurrentTransform(event: TPointerEvent, target: FabricObject, isSelected: boolean): void {
    super._setupCurrentTransform(event, target, isSelected);
    this.prepareDrag(this._objectsToRender ?? this._objects);
  }

  override __onMouseUp(event: TPointerEvent): void {
    // What was dragged stays where it is. It is stored in a moment, and then drawn with all others.
    if (this._currentTransform?.actionPerformed) this.inStep('drag', () => super.__onMouseUp(event));
    else super.__onMouseUp(event);
  }

  /** Has a text take what was typed, which changes nothing else. */
  type(take: () => void): void {
    this.inStep('drag', take);
    if (this.layers && this._objects.length > FEW) this.layers.hasMoved = true;
  }

  override setViewportTransform(transform: TMat2D): void {
    this.inStep('view', () => super.setViewportTransform(transform));
  }

  override requestRenderAll(): void {
    this.forget(this.step);
    if (this.nextRenderHandle || this.disposed || this.destroyed) return;
    this.nextRenderHandle = requestAnimationFrame(() => {
      this.isFrame = true;
      this.renderAll();
      this.isFrame = false;
    });
  }

  override renderAll(): void {
    if (!this.isFrame) this.forget(null);
    super.renderAll();
  }

  override _renderObjects(context: CanvasRenderingContext2D, objects: FabricObject[]): void {
    // Pictures that are taken of the design show its objects.
    if (context !== this.getContext()) super._renderObjects(context, objects);
    else if (this.dots) drawDots(this.dots, context);
    else if (this._currentTransform?.actionPerformed || this.layers?.hasMoved)
      this.drawDragged(objects, context);
    else {
      if (objects.length > FEW) this.drawMany(objects, context);
      else super._renderObjects(context, objects);
      const isTyping = objects.length > FEW && isEditing(this.getActiveObject());
      if (this._currentTransform || isTyping) this.prepareDrag(objects);
    }
  }

  private inStep(step: 'drag' | 'view', act: () => void): void {
    const outer = this.step;
    this.step = step;
    try {
      act();
    } finally {
      this.step = outer;
    }
  }

  /** Whoever asks for a frame without a reason has changed something. */
  private forget(step: 'drag' | 'view' | null): void {
    if (step !== 'view') this.isPictured = false;
    if (step === 'drag') return;
    this.layers = null;
    clearTimeout(this.rest);
    cancelAnimationFrame(this.ahead);
  }

  private drawMany(objects: FabricObject[], context: CanvasRenderingContext2D): void {
    if (!this.isPictured) {
      super._renderObjects(context, this.inSight(objects));
      this.viewPicture.keep(context);
      this.isPictured = true;
      return;
    }
    if (this.viewPicture.show(context, objects)) return;
    const view = context.getTransform();
    this.rest = setTimeout(() => {
      const layer = new Layer(this.inSight(objects), context, view);
      this.drawAhead([layer], () => {
        this.viewPicture.keep(layer.context);
        this.inStep('view', () => this.requestRenderAll());
      });
    }, REST_MS);
  }

  private inSight(objects: FabricObject[]): FabricObject[] {
    const { width, height } = this.getElement();
    return objectsIn({ left: 0, top: 0, right: width, bottom: height }, objects, this.view());
  }

  /** A hand takes a moment until it moves what it holds, or types the next letter. */
  private prepareDrag(objects: FabricObject[]): void {
    this.layers = this.layersOf(objects);
    const { below, above, carried } = this.layers;
    this.drawAhead(carried ? [below, above, carried.layer] : [below, above]);
  }

  private drawDragged(objects: FabricObject[], context: CanvasRenderingContext2D): void {
    this.layers ??= this.layersOf(objects);
    this.layers.hasMoved = true;
    const { below, above, changing, carried } = this.layers;
    below.copyTo(context);
    if (carried) this.carry(this.layers, context);
    else super._renderObjects(context, changing);
    above.copyTo(context);
  }

  private layersOf(objects: FabricObject[]): Layers {
    const held = new Set(this.getActiveObjects());
    const first = objects.findIndex((object) => held.has(object));
    const end = objects.findLastIndex((object) => held.has(object)) + 1;
    const changing = end > 0 ? objects.slice(first, end) : objects;
    const { target, action } = this._currentTransform ?? {};
    const isCarried = target && action === 'drag' && changing.length === held.size;
    return {
      below: this.layerOf(end > 0 ? this.inSight(objects.slice(0, first)) : []),
      above: this.layerOf(end > 0 ? this.inSight(objects.slice(end)) : []),
      changing,
      target,
      carried: isCarried && changing.length > FEW ? this.pickUp(changing, target) : null,
      hasMoved: false,
    };
  }

  private layerOf(objects: FabricObject[], margin = 0): Layer {
    return new Layer(objects, this.getContext(), this.view(), margin);
  }

  /** Maps objects onto the canvas. */
  private view(): DOMMatrix {
    return new DOMMatrix().scale(this.getRetinaScaling()).multiply(new DOMMatrix(this.viewportTransform));
  }

  private pickUp(objects: FabricObject[], target: FabricObject) {
    return {
      layer: this.layerOf(objects, this.getElement().width >> 1),
      from: target.getCenterPoint(),
    };
  }

  private carry(layers: Layers, context: CanvasRenderingContext2D): void {
    const place = layers.target!.getCenterPoint();
    const { a: scale } = context.getTransform();
    const way = () => place.subtract(layers.carried!.from).scalarMultiply(scale);
    if (Math.max(Math.abs(way().x), Math.abs(way().y)) > layers.carried!.layer.margin)
      layers.carried = this.pickUp(layers.changing, layers.target!);
    layers.carried!.layer.copyTo(context, Math.round(way().x), Math.round(way().y));
  }

  /** Draws layers in the frames to come, until something else is shown. */
  private drawAhead(layers: readonly Layer[], then?: () => void): void {
    const drawNext = () => {
      const next = layers.find(({ isDone }) => !isDone);
      if (!next) return then?.();
      next.drawOn();
      this.ahead = requestAnimationFrame(drawNext);
    };
    cancelAnimationFrame(this.ahead);
    this.ahead = requestAnimationFrame(drawNext);
  }
}

const isEditing = (object: FabricObject | undefined): boolean => object instanceof IText && object.isEditing;

const { onInput } = IText.prototype;
IText.prototype.onInput = function (event) {
  const take = () => onInput.call(this as Parameters<typeof onInput>[0] & typeof this, event);
  if (this.canvas instanceof DesignCanvas) this.canvas.type(take);
  else take();
};

const drawDots = ({ picture, left, top, scale }: PrintedDots, context: CanvasRenderingContext2D): void => {
  context.save();
  context.scale(scale, scale);
  // Dots that are hardly larger than the screen's would be of uneven size with sharp edges.
  context.imageSmoothingEnabled = context.getTransform().a < 2;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, left, top);
  context.restore();
};
