import { type FabricObject, util } from 'fabric';
import type { Values } from '../lib/values';
import { ELEMENT_BARCODE, ELEMENT_IMAGE_CATALOG, ELEMENT_IMAGE_DYNAMIC } from '../model/constants';
import type { CanvasRecord } from '../model/records';
import { refuseHarmfulPictures } from './images/harmlessPictures';
import { badImageSvg } from './images/placeholder';
import { newStandIn } from './images/StandIn';
import './images/Picture';
import './text/CurvedText';
import './text/TextBox';

/** Their pictures are made from their settings and the data; the stored ones are only the last that showed. */
const DRAWN_ANEW = [ELEMENT_BARCODE, ELEMENT_IMAGE_CATALOG, ELEMENT_IMAGE_DYNAMIC];

/** The objects of a canvas record's serialised canvas, bottom first. What can't be built has a stand-in. */
export const reviveObjects = async ({
  fabricRep,
  lockMovement,
  objects,
}: CanvasRecord): Promise<FabricObject[]> => {
  const serialized: readonly (Values | null)[] = fabricRep.objects ?? [];
  const drawnAnew = new Set(objects.filter(({ type }) => DRAWN_ANEW.includes(type)).map(({ id }) => id));
  return Promise.all(
    serialized
      .filter((object) => object !== null)
      .map((object) => reviveObject({ ...object, selectable: !lockMovement }, drawnAnew.has(object.uuid))),
  );
};

const reviveObject = async (serialized: Values, isDrawnAnew: boolean): Promise<FabricObject> => {
  // How far the user was in selecting or editing it says nothing about the new object.
  const { isEditing: _, selected: __, ...object } = serialized;
  try {
    refuseHarmfulPictures(object);
    return await enliven(object);
  } catch (error) {
    console.warn('could not revive object', object.uuid, object.type, error);
  }
  if (isDrawnAnew)
    try {
      return await enliven({ ...object, src: badImageSvg, renderedText: undefined });
    } catch {
      // It is more than its picture that is wrong.
    }
  return newStandIn(object);
};

const enliven = async (object: Values): Promise<FabricObject> => {
  const failures: unknown[] = [];
  const [revived] = await util.enlivenObjects<FabricObject>([object], {
    reviver: (_object, _instance, error) => void (error && failures.push(error)),
  });
  if (!revived) throw failures[0];
  return revived;
};
