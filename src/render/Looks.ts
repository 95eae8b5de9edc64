import type { FabricObject, TMat2D } from 'fabric';
import { type Area, areaAround, reachOf } from './reach';

interface Look {
  readonly matrix: TMat2D;
  readonly values: readonly unknown[];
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
      if (before && !object.dirty && isSame(before, object)) continue;
      // One with a cache of its own needs to know itself.
      if (!object.needsItsOwnCache()) object.dirty = false;
      const look = lookOf(object);
      this.known.set(object, look);
      changes.set(object, before ? areaAround([before.reach, look.reach]) : look.reach);
    }
    return changes;
  }

  private takeOrder(objects: readonly FabricObject[], changes: Map<FabricObject, Area>): boolean {
    if (
      objects.length === this.order.length &&
      objects.every((object, index) => object === this.order[index])
    )
      return true;
    const present = new Set(objects);
    const stayed = this.order.filter((object) => present.has(object));
    const isInOrder = objects
      .filter((object) => this.known.has(object))
      .every((object, index) => object === stayed[index]);
    this.order = [...objects];
    for (const [object, { reach }] of this.known) {
      if (present.has(object)) continue;
      changes.set(object, reach);
      this.known.delete(object);
    }
    return isInOrder;
  }
}

const lookOf = (object: FabricObject): Look => ({
  matrix: object.calcTransformMatrix(),
  values: propertiesOf(object).map((property) => object[property]),
  reach: reachOf(object),
});

/** A selected object has other coordinates, which place it where it was, but for the last digits. */
const isSame = ({ matrix, values }: Look, object: FabricObject): boolean =>
  object.calcTransformMatrix().every((value, index) => Math.abs(value - matrix[index]!) < 1e-6) &&
  propertiesOf(object).every((property, index) => object[property] === values[index]);

type Property = keyof FabricObject;

const propertiesOf = (object: FabricObject): readonly Property[] => {
  const kind = object.constructor as typeof FabricObject;
  let properties = byKind.get(kind);
  if (!properties) {
    properties = [...kind.cacheProperties, ...beside] as Property[];
    byKind.set(kind, properties);
  }
  return properties;
};

const byKind = new Map<typeof FabricObject, readonly Property[]>();

/** What the library doesn't list because its caches need not know it, and what pictures show. */
const beside = ['opacity', 'visible', 'shadow', 'globalCompositeOperation', '_element', 'isLookedAt'];
