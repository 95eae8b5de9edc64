import { FabricObject, type TMat2D } from 'fabric';
import { type Area, areaAround, reachOf } from './areas';
import { Picture } from './images/Picture';

declare module 'fabric' {
  interface FabricObject {
    /** Grows with each change of what the object shows. */
    changes?: number;
    isChanged?: boolean;
  }
}

// The library marks what has changed, but takes the mark away with each drawing, wherever that is.
Object.defineProperty(FabricObject.prototype, 'dirty', {
  get(this: FabricObject) {
    return this.isChanged;
  },
  set(this: FabricObject, isChanged: boolean) {
    this.isChanged = isChanged;
    if (isChanged) this.changes = (this.changes ?? 0) + 1;
  },
});

interface Look {
  readonly appearance: readonly unknown[];
  readonly coordinates: readonly unknown[];
  /** Where those are on the label. */
  readonly matrix: TMat2D;
  readonly reach: Area;
}

/** How the objects of a canvas looked when they were last drawn. */
export class Looks {
  private readonly known = new Map<FabricObject, Look>();
  private order: readonly FabricObject[] = [];

  /**
   * The suspects that look other than before, came or went, each with the part of the label where that shows. Null
   * when objects lie above one another in another order.
   */
  changes(objects: readonly FabricObject[], suspects = objects): Map<FabricObject, Area> | null {
    const changes = new Map<FabricObject, Area>();
    if (suspects === objects && !this.takeOrder(objects, changes)) return null;
    for (const object of suspects) {
      const before = this.known.get(object);
      if (before && isSame(before, object)) continue;
      const look = lookOf(object);
      this.known.set(object, look);
      changes.set(object, before ? areaAround([before.reach, look.reach]) : look.reach);
    }
    return changes;
  }

  /** Where the object shows, as it was drawn last. */
  readonly reachOf = (object: FabricObject): Area => this.known.get(object)?.reach ?? reachOf(object);

  /** Notes what went. Answers whether the others lie above one another as before. */
  private takeOrder(objects: readonly FabricObject[], changes: Map<FabricObject, Area>): boolean {
    const { order } = this;
    if (objects.length === order.length && objects.every((object, index) => object === order[index]))
      return true;
    this.order = [...objects];
    const present = new Set(objects);
    const before = order.filter((object) => present.has(object));
    const now = objects.filter((object) => this.known.has(object));
    for (const [object, { reach }] of this.known) {
      if (present.has(object)) continue;
      changes.set(object, reach);
      this.known.delete(object);
    }
    return now.every((object, index) => object === before[index]);
  }
}

const lookOf = (object: FabricObject): Look => ({
  coordinates: coordinatesOf(object),
  appearance: appearanceOf(object),
  matrix: object.calcTransformMatrix(),
  reach: reachOf(object),
});

const coordinatesOf = (object: FabricObject): unknown[] => {
  const { left, top, angle, originX, originY, scaleX, scaleY, skewX, skewY, flipX, flipY } = object;
  return [left, top, angle, originX, originY, scaleX, scaleY, skewX, skewY, flipX, flipY];
};

/** The library marks no change of what its caches need not know, nor other dots of a picture. */
const appearanceOf = (object: FabricObject): unknown[] => {
  const { changes, opacity, visible, shadow, globalCompositeOperation } = object;
  const all = [changes, opacity, visible, shadow, globalCompositeOperation];
  return object instanceof Picture ? [...all, object._element, object.isLookedAt] : all;
};

const isSame = (look: Look, object: FabricObject): boolean => {
  if (!areSame(appearanceOf(object), look.appearance)) return false;
  if (!object.group && areSame(coordinatesOf(object), look.coordinates)) return true;
  // A selected object has other coordinates for the same place, which is the same but for the last digits.
  const matrix = object.calcTransformMatrix();
  return matrix.every((value, index) => Math.abs(value - look.matrix[index]!) < 1e-6);
};

const areSame = (some: readonly unknown[], others: readonly unknown[]): boolean =>
  some.every((value, index) => value === others[index]);
