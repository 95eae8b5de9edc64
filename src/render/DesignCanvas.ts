import { Canvas, type FabricObject, IText, type TPointerEvent } from 'fabric';
import type { Strips } from '../model/misfit';
import { areaAround, objectsIn, objectsInSight, reachOf, viewOf } from './areas';
import { FEW, HeldObjects } from './HeldObjects';
import { Layer } from './Layer';
import { Looks } from './Looks';
import { ViewPicture } from './ViewPicture';

/** The label as a printer's dots. */
export interface PrintedDots {
  readonly picture: OffscreenCanvas;
  /** Its upper left corner, in the printer's dots from the label's middle. */
  readonly left: number;
  readonly top: number;
  /** Dots of the design for each of the printer's. */
  readonly scale: number;
  /** How far its ink stays off the label's edges. */
  readonly blank: Strips;
}

/** The hand rests when nothing has changed for so long. */
const REST_MS = 60;

/**
 * The canvas that the user works on. A label may have hundreds of objects, which take longer than a frame to draw. So
 * each frame is made of the last one: only what has changed is drawn again. When the hand rests, all objects are drawn
 * anew, a few in each frame.
 */
export class DesignCanvas extends Canvas {
  /** The library goes by an object's box, beyond which letters and shadows reach. */
  override skipOffscreen = false;
  private readonly looks = new Looks();
  /** What the canvas showed last, without frames and handles. */
  private readonly picture = new ViewPicture();
  private held: HeldObjects | null = null;
  /** The objects in sight, being drawn anew. */
  private fresh: Layer | null = null;
  /** All objects, for views that show more of them than this one. */
  private whole: Layer | null = null;
  private rest: ReturnType<typeof setTimeout> | undefined;
  private ahead = 0;
  dots: PrintedDots | null = null;
  /** Told when other dots show. */
  onDots = () => {};

  /** Shows how the label prints in place of its objects, which null brings back. */
  showDots(dots: PrintedDots | null): void {
    if (this.dots === dots) return;
    this.dots = dots;
    this.onDots();
    this.requestRenderAll();
  }

  override _setupCurrentTransform(event: TPointerEvent, target: FabricObject, isSelected: boolean): void {
    super._setupCurrentTransform(event, target, isSelected);
    // A hand takes a moment until it moves what it holds.
    if (this._objects.length > FEW) this.hold();
  }

  override _renderObjects(context: CanvasRenderingContext2D, objects: FabricObject[]): void {
    // Pictures that are taken of the design show its objects.
    if (context !== this.getContext()) super._renderObjects(context, objects);
    else if (this.dots) drawDots(this.dots, context);
    else if (objects.length <= FEW) super._renderObjects(context, objects);
    else this.drawMany(objects, context);
  }

  private drawMany(objects: FabricObject[], context: CanvasRenderingContext2D): void {
    const { canvas } = context;
    const view = context.getTransform();
    if (!this.held?.isIn(canvas, view)) this.held = null;
    if (!this.fresh?.isIn(canvas, view)) this.fresh = null;
    if (this.mend(objects, context)) {
      const isSharp = this.picture.show(context, objects, this.whole);
      this.settleLater(objects, view, isSharp);
    } else {
      super._renderObjects(context, objectsInSight(canvas, objects, view));
      this.picture.keep(canvas, view);
      this.settleLater(objects, view, true);
    }
    const { editedText } = this;
    editedText?.renderCursorOrSelection();
    if (!this.held && (this._currentTransform || editedText)) this.hold();
  }

  private get editedText(): IText | null {
    const text = this.getActiveObject();
    return text instanceof IText && text.isEditing ? text : null;
  }

  /** Draws what has changed onto the last picture. Answers no when that is nearly everything. */
  private mend(objects: readonly FabricObject[], context: CanvasRenderingContext2D): boolean {
    const isDragged = this._currentTransform?.actionPerformed;
    const isCarried = isDragged && this.held?.areCarried;
    const changes = isCarried
      ? this.held!.everywhere
      : this.looks.changes(objects, isDragged ? this.getActiveObjects() : objects);
    if (changes?.size === 0) return true;
    const { whole } = this;
    this.fresh = null;
    this.whole = null;
    if (!changes || !this.held?.hold(changes.keys())) this.held = null;
    if (!changes || (changes.size > FEW && !this.held)) return false;
    this.picture.moveTo(context, objects, whole);
    const part = this.picture.partOf(areaAround([...changes.values()]));
    const { held } = this;
    const near = isCarried ? objects : objectsIn(part, objects, context.getTransform(), this.looks.reachOf);
    if (held && near.length > FEW) this.picture.mend(part, (paper) => held.draw(paper, part), true);
    else
      this.picture.mend(part, (paper) => {
        for (const object of near) object.render(paper);
      });
    return true;
  }

  /** Once the hand rests, draws anew what is rough, and what a wider view will need. */
  private settleLater(objects: readonly FabricObject[], view: DOMMatrix, isSharp: boolean): void {
    clearTimeout(this.rest);
    if ((isSharp || this.fresh) && this.whole) return;
    const canvas = this.getElement();
    this.rest = setTimeout(() => {
      if (this._currentTransform?.actionPerformed) return;
      if (!isSharp) this.fresh ??= new Layer(objectsInSight(canvas, objects, view), canvas, view);
      const widest = viewOf(areaAround(objects.map(reachOf)), canvas);
      // A text that is edited would show its cursor there.
      if (widest.a < view.a && !this.editedText) this.whole ??= new Layer(objects, canvas, widest);
      this.drawAhead();
    }, REST_MS);
  }

  /** Prepares for changes of the selected objects. */
  private hold(): void {
    const objects = this.getActiveObjects();
    if (this.held?.isFor(objects)) return;
    const { target = null, action } = this._currentTransform ?? {};
    const view = new DOMMatrix()
      .scale(this.getRetinaScaling())
      .multiply(new DOMMatrix(this.viewportTransform));
    const grip = action === 'drag' ? target : null;
    this.held = new HeldObjects(this._objects, new Set(objects), grip, this.getElement(), view);
    this.drawAhead();
  }

  /** Draws in the frames to come what will be needed, a little in each. */
  private drawAhead(): void {
    cancelAnimationFrame(this.ahead);
    this.ahead = requestAnimationFrame(() => {
      if (this._currentTransform?.actionPerformed) return;
      const layers = [...(this.held?.layers ?? []), this.fresh, this.whole];
      const layer = layers.find((each) => each && !each.isDone);
      if (!layer) return;
      this.drawOn(layer);
      if (layer === this.fresh && layer.isDone) {
        this.picture.keep(layer.picture, layer.view);
        this.fresh = null;
        this.requestRenderAll();
      }
      this.drawAhead();
    });
  }

  private drawOn(layer: Layer): void {
    const { viewportTransform } = this;
    const { a, b, c, d, e, f } = new DOMMatrix().scale(1 / this.getRetinaScaling()).multiply(layer.view);
    // Shadows are as large as the canvas says, whatever they are drawn on.
    this.viewportTransform = [a, b, c, d, e, f];
    layer.drawOn();
    this.viewportTransform = viewportTransform;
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
