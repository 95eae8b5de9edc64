import { type FabricObject, util } from 'fabric';
import type { Values } from '../lib/values';
import type { CanvasRecord } from '../model/records';
import { badImageSvg } from './images/placeholder';
import './images/Picture';
import './text/CurvedText';
import './text/TextBox';

/** The objects of a canvas record's serialised canvas, bottom first. One that can't be built is left out. */
export const reviveObjects = async ({ fabricRep, lockMovement }: CanvasRecord): Promise<FabricObject[]> => {
  const serialized: readonly (Values | null)[] = fabricRep.objects ?? [];
  const revived = await Promise.all(
    serialized.map((object) => object && reviveObject({ ...object, selectable: !lockMovement })),
  );
  return revived.filter((object) => object !== null);
};

const reviveObject = async (serialized: Values): Promise<FabricObject | null> => {
  // How far the user was in selecting or editing it says nothing about the new object.
  const { isEditing: _, selected: __, ...object } = serialized;
  // Only pictures inside the design are loaded, none from the network or from where a design once lay.
  const isOutside = typeof object.src === 'string' && !object.src.startsWith('data:');
  try {
    return await enliven(isOutside ? { ...object, src: badImageSvg } : object);
  } catch (error) {
    console.warn('could not revive object', object.uuid, object.type, error);
    return 'src' in object ? enliven({ ...object, src: badImageSvg }) : null;
  }
};

const enliven = async (object: Values): Promise<FabricObject> => {
  const failures: unknown[] = [];
  const [revived] = await util.enlivenObjects<FabricObject>([object], {
    reviver: (_object, _instance, error) => void (error && failures.push(error)),
  });
  if (!revived) throw failures[0];
  return revived;
};
