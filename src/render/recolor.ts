import type { FabricImage, FabricObject, StaticCanvas } from 'fabric';
import type { Values } from '../lib/values';
import { ELEMENT_BARCODE } from '../model/constants';
import type { CanvasObjectRecord, CanvasRecord } from '../model/records';
import { BarcodeHandler } from './barcodes/BarcodeHandler';
import { drawImage, isImage } from './changes/drawImage';
import { type DesignColors, recoloredConfig } from './colors';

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

/** Draws what is drawn from its settings: images and barcodes. */
export const drawAgain = async (object: FabricObject, type: string, config: Values): Promise<void> => {
  try {
    if (isImage(type)) await drawImage(object, type, config);
    if (type === ELEMENT_BARCODE) {
      const { renderedText } = object;
      const barcode = object as FabricImage;
      await BarcodeHandler.getInstance().handleBarcodeConfig(barcode, { ...config, renderedText }, false);
    }
  } catch (error) {
    console.error('ReplaceCustomColor', type, error);
  }
};
