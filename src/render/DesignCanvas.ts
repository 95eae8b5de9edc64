import { Canvas, type FabricObject, IText } from 'fabric';
import type { Strips } from '../model/misfit';
import { areaAround, objectsIn } from './areas';
import { Looks } from './Looks';
import { drawArea, ViewPicture } from './ViewPicture';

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

/** How the label prints that the window shows. */
export interface PrintedView {
  /** Null where its colours print as they are. */
  readonly dots: PrintedDots | null;
  /** What it has lost, such as a line that another text covers. It prints so for whoever sees it. */
  readonly loss: string | null;
}

/** So many objects are drawn within a frame. */
const FEW = 50;

/** The hand rests when nothing has changed for so long. */
const REST_MS = 60;

/**
 * The canvas that the user works on. A label may have hundreds of objects, which take longer than a frame to draw. So
 * each frame is made of the last one: only what has changed is drawn again, and all of them when the hand rests.
 */
export class DesignCanvas extends Canvas {
  /** The library goes by an object's box, beyond which letters and shadows reach. */
  override skipOffscreen = false;
  private readonly looks = new Looks();
  /** What the canvas showed last, without frames and handles. */
  private readonly picture = new ViewPicture();
  private rest: ReturnType<typeof setTimeout> | undefined;
  private hasRested = false;
  printed: PrintedView | null = null;
  /** Told when the label prints in another way. */
  onPrinted = () => {};

  /** Shows how the label prints in place of its objects, which null brings back. */
  showPrinted(printed: PrintedView | null): void {
    const isOther = printed?.dots !== this.printed?.dots;
    this.printed = printed;
    this.onPrinted();
    if (isOther) this.requestRenderAll();
  }

  override _renderObjects(context: CanvasRenderingContext2D, all: FabricObject[]): void {
    const objects = all.filter(({ isLeftOut }) => !isLeftOut);
    // Pictures that are taken of the design show its objects.
    if (context !== this.getContext()) super._renderObjects(context, all);
    else if (this.printed?.dots) drawDots(this.printed.dots, context);
    else if (objects.length <= FEW) super._renderObjects(context, objects);
    else this.drawMany(objects, context);
  }

  private drawMany(objects: FabricObject[], context: CanvasRenderingContext2D): void {
    clearTimeout(this.rest);
    const { width: right, height: bottom } = context.canvas;
    const changes = this.looks.changes(objects);
    if (this.hasRested || !changes || changes.length > FEW) {
      const inSight = objectsIn({ left: 0, top: 0, right, bottom }, objects, context.getTransform());
      super._renderObjects(context, inSight);
      this.picture.keep(context);
      this.hasRested = false;
    } else {
      const isSharp = this.picture.show(context, objects);
      if (changes.length > 0) {
        drawArea(areaAround(changes), context, objects);
        this.picture.keep(context, !isSharp);
      }
      if (!isSharp) this.rest = setTimeout(() => this.drawAnew(), REST_MS);
    }
    const text = this.getActiveObject();
    if (text instanceof IText && text.isEditing) text.renderCursorOrSelection();
  }

  private drawAnew(): void {
    if (this._currentTransform?.actionPerformed) return;
    this.hasRested = true;
    this.requestRenderAll();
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
