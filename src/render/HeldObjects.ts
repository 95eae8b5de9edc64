import type { FabricObject, Point } from 'fabric';
import { type Area, EVERYWHERE, objectsIn, objectsInSight } from './areas';
import { Layer } from './Layer';

/** So many objects are drawn within a frame. */
export const FEW = 50;

/** Objects that are dragged or typed in among many others: all that stays as it is was drawn once. */
export class HeldObjects {
  private readonly below: Layer;
  private readonly above: Layer;
  /** The held objects, and what lies between them. */
  private readonly changing: readonly FabricObject[];
  /** Very many objects that are dragged together, and where they were. */
  private carried: { readonly layer: Layer; readonly from: Point } | null = null;

  /** `view` maps the objects onto the canvas. They are dragged by the grip, if only their place changes. */
  constructor(
    objects: readonly FabricObject[],
    private readonly held: ReadonlySet<FabricObject>,
    private readonly grip: FabricObject | null,
    private readonly canvas: HTMLCanvasElement,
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

  get areCarried(): boolean {
    return this.carried !== null;
  }

  /** The objects, each of which may show anywhere. */
  get everywhere(): ReadonlyMap<FabricObject, Area> {
    return new Map([...this.held].map((object) => [object, EVERYWHERE]));
  }

  isIn(canvas: HTMLCanvasElement, view: DOMMatrix): boolean {
    return this.below.isIn(canvas, view);
  }

  /** Whether it serves for these objects, as it is. */
  isFor(objects: readonly FabricObject[]): boolean {
    return objects.length <= FEW && objects.length === this.held.size && this.hold(objects);
  }

  /** Whether these are among them. */
  hold(objects: Iterable<FabricObject>): boolean {
    return [...objects].every((object) => this.held.has(object));
  }

  /** Draws all objects where they show in a part of the canvas. */
  draw(context: CanvasRenderingContext2D, part: Area): void {
    this.below.copyTo(context, part);
    if (this.grip && this.carried) this.carry(context, part, this.grip, this.carried);
    else for (const object of objectsIn(part, this.changing, this.view)) object.render(context);
    this.above.copyTo(context, part);
  }

  private layerOf(objects: readonly FabricObject[]): Layer {
    const { canvas, view } = this;
    return new Layer(objectsInSight(canvas, objects, view), canvas, view);
  }

  private pickUp(grip: FabricObject) {
    const { changing, canvas, view } = this;
    return { layer: new Layer(changing, canvas, view, canvas.width >> 1), from: grip.getCenterPoint() };
  }

  private carry(
    context: CanvasRenderingContext2D,
    part: Area,
    grip: FabricObject,
    carried: NonNullable<typeof this.carried>,
  ): void {
    const { x, y } = grip.getCenterPoint().subtract(carried.from).scalarMultiply(this.view.a);
    const isFar = Math.max(Math.abs(x), Math.abs(y)) > carried.layer.margin;
    // What isn't drawn yet has moved meanwhile.
    if (isFar || !carried.layer.isDone) {
      this.carried = this.pickUp(grip);
      this.carried.layer.copyTo(context, part);
    } else carried.layer.copyTo(context, part, Math.round(x), Math.round(y));
  }
}
