import { type FabricObject, IText, type StaticCanvas } from 'fabric';
import type { CanvasObjectRecord } from '../model/records';
import { pixelAlignImageObject } from './images/pixelAlignment';
import { kindOf } from './kinds/kinds';
import { drawAgain } from './recolor';
import { CurvedText } from './text/CurvedText';

// A design for another resolution: everything keeps its true size and place on the label.

export interface Redrawn {
  readonly objects: readonly CanvasObjectRecord[];
  /** Ids of barcodes that would need modules smaller than a dot. */
  readonly tooFine: ReadonlySet<string>;
}

/** Fits all objects of a canvas to `ratio` times as many dots an inch; resolves when they are drawn again. */
export const redrawAtResolution = async (
  canvas: StaticCanvas,
  records: readonly CanvasObjectRecord[],
  ratio: number,
): Promise<Redrawn> => {
  const tooFine = new Set<string>();
  const objects = records.map((record) => {
    const { atResolution = (settings) => settings } = kindOf(record.type);
    const config = atResolution(record.config, ratio);
    if (!config) tooFine.add(record.id);
    return { ...record, config: config ?? record.config };
  });
  const drawings = objects.map(async ({ id, type, config }) => {
    const object = canvas.getObjectByUUID(id);
    if (!object) return;
    scaleObject(object, ratio);
    await drawAgain(object, type, config);
  });
  await Promise.all(drawings);
  return { objects, tooFine };
};

const scaleObject = (object: FabricObject, ratio: number): void => {
  const { left, top, scaleX, scaleY, offsetX = 0, offsetY = 0 } = object;
  object.minScaleLimit = 0;
  object.set({
    left: left * ratio,
    top: top * ratio,
    scaleX: scaleX * ratio,
    scaleY: scaleY * ratio,
    offsetX: offsetX * ratio,
    offsetY: offsetY * ratio,
  });
  if (object.scaleMax) object.scaleMax *= ratio;
  if (object instanceof CurvedText && object.scaleXTarget) object.scaleXTarget *= ratio;
  if (!(object instanceof IText) && object.strokeUniform) scaleOutline(object, ratio);
  object.setCoords();
};

/** On whole dots: thin lines would be lost between two. */
const scaleOutline = (object: FabricObject, ratio: number): void => {
  const { stroke, strokeWidth, strokeDashArray, width, height, scaleX, scaleY } = object;
  if (!stroke || !strokeWidth) return;
  object.set({
    scaleX: scaleToWhole(width, scaleX),
    scaleY: scaleToWhole(height, scaleY),
    strokeWidth: Math.max(1, Math.round(strokeWidth * ratio)),
    strokeDashArray: strokeDashArray?.map((length) => length * ratio) ?? null,
  });
  pixelAlignImageObject(object);
};

const scaleToWhole = (length: number, scale: number): number =>
  length * scale >= 1 ? Math.round(length * scale) / length : scale;
