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
  readonly object: FabricObject;
  readonly appearance: readonly unknown[];
  readonly coordinates: readonly unknown[];
  /** Where those are on the label. */
  readonly matrix: TMat2D;
  readonly reach: Area;
}

/** How the objects of a canvas looked when they were last drawn. */
export class Looks {
  private known: readonly Look[] = [];

  /** Where on the label objects look other than before; null when they are others, or lie in another order. */
  changes(objects: readonly FabricObject[]): readonly Area[] | null {
    const before = this.known;
    this.known = objects.map((object, at) => {
      const look = before[at];
      return look?.object === object && isSame(look) ? look : lookOf(object);
    });
    if (objects.length !== before.length || objects.some((object, at) => object !== before[at]!.object))
      return null;
    return this.known.flatMap((look, at) =>
      look === before[at] ? [] : areaAround([look.reach, before[at]!.reach]),
    );
  }
}

const lookOf = (object: FabricObject): Look => ({
  object,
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

const isSame = (look: Look): boolean => {
  const { object } = look;
  if (!areSame(appearanceOf(object), look.appearance)) return false;
  if (!object.group && areSame(coordinatesOf(object), look.coordinates)) return true;
  // A selected object has other coordinates for the same place, which is the same but for the last digits.
  const matrix = object.calcTransformMatrix();
  return matrix.every((value, index) => Math.abs(value - look.matrix[index]!) < 1e-6);
};

const areSame = (some: readonly unknown[], others: readonly unknown[]): boolean =>
  some.every((value, index) => value === others[index]);
