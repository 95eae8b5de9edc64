/*
 * Gives inline SVG pictures among a record's serialised canvas objects a mended source and, where
 * needed, a new scale, and returns a new record. The record's own objects only tell by id which
 * entries are pictures.
 */
import type { Values } from '../../lib/values';
import { isPicture } from '../../model/objectKinds';
import type { CanvasRecord } from '../../model/records';
import { fixInlineSVGDimensions, isInlineSVG, scaleInlineSVGDimensions } from '../../render/images/inlineSvg';

/** Gives SVG pictures that would vanish on the canvas a size that shows. */
export const withMendedPictures = (record: CanvasRecord): CanvasRecord => {
  const pictures = new Set(record.objects.filter(({ type }) => isPicture(type)).map(({ id }) => id));
  // Without serialised objects the result holds an empty list; null entries keep their place.
  const serialised: readonly (Values | null)[] = record.fabricRep.objects ?? [];
  const objects = serialised.map((object) =>
    object && pictures.has(object.uuid) && isInlineSVG(object.src) ? mended(object) : object,
  );
  return { ...record, fabricRep: { ...record.fabricRep, objects } };
};

const mended = (picture: Values): Values => {
  const { src, scaleX = 1, scaleY = 1 } = picture;
  const sized = { ...picture, src: fixInlineSVGDimensions(src) };
  // The smaller factor decides: 0.001 by 2 is tested at 0.001, and a missing one counts as 1.
  if (!scaleInlineSVGDimensions(src, Math.min(scaleX, scaleY))?.subpixelWarning) return sized;
  console.warn(
    `Warning: SVG image object ${picture.uuid} has very small scaling, using temporary scale of 1.0`,
  );
  return { ...sized, scaleX: 1, scaleY: 1 };
};
