import type { FabricObject } from 'fabric';
import { nearestDot } from '../placement';

/**
 * Puts the object's top left corner on whole pixels, so that a picture drawn at its own size stays sharp.
 * A centred object remembers the shift, and the next alignment takes it back first: shifts never add up.
 */
export const pixelAlignImageObject = (object: FabricObject): void => {
  const centredX = object.originX === 'center';
  const centredY = object.originY === 'center';
  if (centredX && object.offsetX) object.set({ left: object.left - object.offsetX, offsetX: 0 });
  if (centredY && object.offsetY) object.set({ top: object.top - object.offsetY, offsetY: 0 });
  const corner = object.getPointByOrigin('left', 'top');
  const whole = nearestDot(object, corner);
  const shift = whole.subtract(corner);
  if (centredX && shift.x !== 0) object.set({ offsetX: shift.x });
  if (centredY && shift.y !== 0) object.set({ offsetY: shift.y });
  object.setPositionByOrigin(whole, 'left', 'top');
  object.setCoords();
};
