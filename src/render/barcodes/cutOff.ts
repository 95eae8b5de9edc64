import type { FabricObject, StaticCanvas } from 'fabric';
import type { Values } from '../../lib/values';

/** How many modules may lie beyond the edge: a linear code has digits or nothing at its ends. */
const TOLERANCE = { linear: 12, twoDimensional: 2 };

/** Whether a barcode runs over the edge of the label that the canvas shows, so that no scanner reads it. */
export const isCutOff = (
  object: FabricObject,
  { bcid, maintainRatio, rotate, scale }: Values,
  canvas: StaticCanvas,
): boolean => {
  if (!bcid) return false;
  const { tl, tr, br, bl } = object.calcACoords();
  const isUpright = rotate === 'R' || rotate === 'L';
  // What a linear code loses of its height doesn't matter.
  const ends = isUpright
    ? [tl.midPointFrom(tr), bl.midPointFrom(br)]
    : [tl.midPointFrom(bl), tr.midPointFrom(br)];
  const modules = maintainRatio ? TOLERANCE.twoDimensional : TOLERANCE.linear;
  const margin = modules * (Number(scale) || 1);
  const [, , , , x, y] = canvas.viewportTransform;
  const isOutside = (place: number, length: number) => place < -margin || place > length + margin;
  return (maintainRatio ? [tl, tr, br, bl] : ends).some(
    (point) => isOutside(point.x + x, canvas.width) || isOutside(point.y + y, canvas.height),
  );
};
