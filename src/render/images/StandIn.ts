import { type FabricObject, util } from 'fabric';
import type { Values } from '../../lib/values';
import { Picture } from './Picture';
import { crossedBox } from './placeholder';

/** What the user may change of an object that doesn't show. */
const ownPlace = ['left', 'top', 'angle', 'scaleX', 'scaleY'] as const;

/** A crossed box in the place of an object that can't be shown. What is stored is still that object. */
export class StandIn extends Picture {
  /** The serialised object; none once another picture has taken its place. */
  stored?: Values;

  override setElement(...given: Parameters<Picture['setElement']>): void {
    this.stored = undefined;
    super.setElement(...given);
  }

  // biome-ignore lint/suspicious/noExplicitAny: the library's types name each property of each kind of object
  override toObject(properties: any[] = []): any {
    if (!this.stored) return super.toObject(properties);
    return { ...this.stored, ...Object.fromEntries(ownPlace.map((name) => [name, this[name]])) };
  }
}

export const newStandIn = async (stored: Values): Promise<StandIn> => {
  const { uuid, width, height, originX, originY, selectable, hideOnPrint } = stored;
  const size = [width, height].map((side) => (side > 4 ? Math.round(side) : undefined));
  const box = new StandIn(await util.loadImage(crossedBox(...size)));
  const place = Object.fromEntries(
    ownPlace.flatMap((name) => (name in stored ? [[name, stored[name]]] : [])),
  );
  box.set({ ...place, uuid, originX, originY, selectable, hideOnPrint });
  box.stored = stored;
  return box;
};

export const isStandIn = (object: FabricObject | undefined): boolean =>
  object instanceof StandIn && object.stored !== undefined;
