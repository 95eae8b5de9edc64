import type { FabricObject, StaticCanvas } from 'fabric';
import type { Values } from '../lib/values';
import { isPicture } from '../model/objectKinds';
import type { CanvasObjectRecord, CanvasRecord } from '../model/records';
import { type DesignColors, recoloredConfig } from './colors';
import { kindOf } from './kinds/kinds';

export const ReplaceCustomColorWithCanvasRecord = (
  { fill, ink, objects }: CanvasRecord,
  canvas: StaticCanvas,
): Promise<CanvasObjectRecord[]> => ReplaceCustomColor({ fill, ink }, canvas, objects);

/** Gives every object the colours of its keys and resolves, when all is drawn again, with the changed records. */
export const ReplaceCustomColor = async (
  colors: DesignColors,
  canvas: StaticCanvas,
  records: readonly CanvasObjectRecord[],
): Promise<CanvasObjectRecord[]> => {
  const drawings: Promise<unknown>[] = [];
  const recolored = records.map((record) => {
    const object = canvas.getObjectByUUID(record.id);
    if (!object) return record;
    const changes = recoloredConfig(record.config, colors);
    if (!changes) return record;
    const config = { ...record.config, ...changes };
    if ('fill' in changes) {
      drawings.push(drawAgain(object, record.type, config));
      if (object.fill) object.set('fill', changes.fill);
    }
    if ('stroke' in changes && object.stroke) object.set('stroke', changes.stroke);
    return { ...record, config };
  });
  await Promise.all(drawings);
  return recolored;
};

/** Draws the pictures in full colour or as dots, where they are not drawn so already. */
export const withColoredPictures = (
  canvas: StaticCanvas,
  records: readonly CanvasObjectRecord[],
  fullColor: boolean,
): Promise<CanvasObjectRecord[]> =>
  Promise.all(
    records.map(async (record) => {
      if (!isPicture(record.type) || record.config.fullColor === fullColor) return record;
      const config = { ...record.config, fullColor };
      const object = canvas.getObjectByUUID(record.id);
      const changed = object && (await kindOf(record.type).draw?.(object, config));
      return { ...record, config: { ...config, ...changed } };
    }),
  );

/** Draws what is drawn from its settings: images and barcodes. */
export const drawAgain = async (object: FabricObject, type: string, config: Values): Promise<void> => {
  try {
    await kindOf(type).draw?.(object, config);
  } catch (error) {
    console.error('ReplaceCustomColor', type, error);
  }
};
