import type { FabricObject, Point } from 'fabric';
import { Layer } from './Layer';
import { objectsInSight } from './reach';

/** So many objects are drawn within a frame. */
export const FEW = 50;

/** What a canvas shows while some of its objects are dragged or typed in: all that stays as it is was drawn once. */
export class HeldObjects {
  /** Whether they look other than before. */
  haveChanged = false;
  private readonly below: Layer;
  private readonly above: Layer;
  /** The held objects, and what lies between them. */
  private readonly changing: readonly FabricObject[];
  /** Very many objects that are dragged together, and where they were. */
  private carried: { readonly layer: Layer; readonly from: Point } | null = null;

  /** `view` maps the objects onto the canvas. They are dragged by the grip, if only their place changes. */
  constructor(
    objects: readonly FabricObject[],
    held: ReadonlySet<FabricObject>,
    private readonly grip: FabricObject | null,
    private readonly context: CanvasRenderingContext2D,
    private readonly view: DOMMatrix,
  ) {
    const first = objects.findIndex((object) => held.has(object));
    const end = objects.findLastIndex((object) => held.has(object)) + 1;
    const isAny = end > 0;
    this.changing = isAny ? objects.slice(first, end) : objects;
    this.below = this.layerOf(isAny ? objects.slice(0, first) : []);
    this.above = this.layerOf(isAny ? objects.slice(end) : []);
    if (grip && this.changing.length === held.size && held.size > FEW) this.carried = this.pickUp(grip);
  }

  /** What can be drawn before they change. */
  get layers(): readonly Layer[] {
    return this.carried ? [this.below, this.above, this.carried.layer] : [this.below, this.above];
  }

  draw(): void {
    this.haveChanged = true;
    this.below.copyTo(this.context);
    if (this.grip && this.carried) this.carry(this.grip, this.carried);
    else for (const object of this.changing) object.render(this.context);
    this.above.copyTo(this.context);
  }

  private layerOf(objects: readonly FabricObject[]): Layer {
    const { context, view } = this;
    return new Layer(objectsInSight(context.canvas, objects, view), context, view);
  }

  private pickUp(grip: FabricObject) {
    const { changing, context, view } = this;
    return {
      layer: new Layer(changing, context, view, context.canvas.width >> 1),
      from: grip.getCenterPoint(),
    };
  }

  private carry(grip: FabricObject, carried: NonNullable<typeof this.carried>): void {
    const { x, y } = grip.getCenterPoint().subtract(carried.from).scalarMultiply(this.view.a);
    const isFar = Math.max(Math.abs(x), Math.abs(y)) > carried.layer.margin;
    if (isFar) {
      this.carried = this.pickUp(grip);
      this.carried.layer.copyTo(this.context);
    } else carried.layer.copyTo(this.context, Math.round(x), Math.round(y));
  }
}
