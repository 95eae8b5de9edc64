import { Canvas, type FabricObject, IText, type TMat2D, type TPointerEvent } from 'fabric';
import { FEW, HeldObjects } from './HeldObjects';
import { Layer } from './Layer';
import { objectsInSight } from './reach';
import { ViewPicture } from './ViewPicture';

/** The label as a printer's dots. */
export interface PrintedDots {
  readonly picture: OffscreenCanvas;
  /** Its upper left corner, in the printer's dots from the label's middle. */
  readonly left: number;
  readonly top: number;
  /** Dots of the design for each of the printer's. */
  readonly scale: number;
}

/** What changes with a frame: objects that are dragged or typed in, or only the view of all. */
type Step = 'held' | 'view';

/** Zooming has ended when there was none for so long. */
const REST_MS = 60;

/**
 * The canvas that the user works on. A label may have hundreds of objects: a drag draws only what it changes, and the
 * others once; scrolling draws what comes into sight; zooming draws them when the hand rests.
 */
export class DesignCanvas extends Canvas {
  /** The library goes by an object's box, beyond which letters and shadows reach. */
  override skipOffscreen = false;
  private held: HeldObjects | null = null;
  private readonly viewPicture = new ViewPicture();
  /** Whether the objects look as the picture shows them. */
  private isPictured = false;
  /** Why a frame is asked for, when no object has changed but those that the user holds. */
  private step: Step | null = null;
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
    this.inStep('held', () => super._transformObject(event));
  }

  override _setupCurrentTransform(event: TPointerEvent, target: FabricObject, isSelected: boolean): void {
    super._setupCurrentTransform(event, target, isSelected);
    this.hold(this._objectsToRender ?? this._objects);
  }

  override __onMouseUp(event: TPointerEvent): void {
    // What was dragged stays where it is. It is stored in a moment, and then drawn with all others.
    if (this._currentTransform?.actionPerformed) this.inStep('held', () => super.__onMouseUp(event));
    else super.__onMouseUp(event);
  }

  /** Has a text take what was typed, which changes nothing else. */
  type(take: () => void): void {
    this.inStep('held', take);
    if (this.held && this._objects.length > FEW) this.held.haveChanged = true;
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
    else if (this._currentTransform?.actionPerformed || this.held?.haveChanged) {
      this.held ??= this.heldAmong(objects);
      this.held.draw();
    } else {
      if (objects.length > FEW) this.drawMany(objects, context);
      else super._renderObjects(context, objects);
      const isTyping = objects.length > FEW && isEditing(this.getActiveObject());
      if (this._currentTransform || isTyping) this.hold(objects);
    }
  }

  private inStep(step: Step, act: () => void): void {
    const outer = this.step;
    this.step = step;
    try {
      act();
    } finally {
      this.step = outer;
    }
  }

  /** Whoever asks for a frame without a reason has changed something. */
  private forget(step: Step | null): void {
    if (step !== 'view') this.isPictured = false;
    if (step === 'held') return;
    this.held = null;
    clearTimeout(this.rest);
    cancelAnimationFrame(this.ahead);
  }

  private drawMany(objects: FabricObject[], context: CanvasRenderingContext2D): void {
    if (!this.isPictured) {
      super._renderObjects(context, objectsInSight(context.canvas, objects, context.getTransform()));
      this.viewPicture.keep(context);
      this.isPictured = true;
      return;
    }
    if (this.viewPicture.show(context, objects)) return;
    const view = context.getTransform();
    this.rest = setTimeout(() => {
      const layer = new Layer(objectsInSight(context.canvas, objects, view), context, view);
      this.drawAhead([layer], () => {
        this.viewPicture.keep(layer.context);
        this.inStep('view', () => this.requestRenderAll());
      });
    }, REST_MS);
  }

  /** A hand takes a moment until it moves what it holds, or types the next letter. */
  private hold(objects: FabricObject[]): void {
    this.held = this.heldAmong(objects);
    this.drawAhead(this.held.layers);
  }

  private heldAmong(objects: FabricObject[]): HeldObjects {
    const { target = null, action } = this._currentTransform ?? {};
    const view = new DOMMatrix()
      .scale(this.getRetinaScaling())
      .multiply(new DOMMatrix(this.viewportTransform));
    const grip = action === 'drag' ? target : null;
    return new HeldObjects(objects, new Set(this.getActiveObjects()), grip, this.getContext(), view);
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
