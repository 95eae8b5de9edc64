import { Point, util } from 'fabric';
import type { HandleDrag } from './kind';

/** The directions that a line takes, in degrees, unless it is free. */
const ANGLE_STEP = 15;

/** The dragged end follows the pointer; the other one stays. */
export const dragLineEnd = ({ transform, point, isFree, scale }: HandleDrag): boolean => {
  const { target, corner } = transform;
  // Some old designs have lines that run from corner to corner of their box.
  if (target.height > 0) return scale();
  const side = corner === 'mr' ? 1 : -1;
  const along = new Point(target.width * target.scaleX, 0).rotate(util.degreesToRadians(target.angle));
  const fixed = target.getCenterPoint().subtract(along.scalarMultiply(side / 2));
  const way = point.subtract(fixed).scalarMultiply(side);
  const pointed = util.radiansToDegrees(Math.atan2(way.y, way.x));
  const angle = isFree ? pointed : Math.round(pointed / ANGLE_STEP) * ANGLE_STEP;
  const direction = new Point(1, 0).rotate(util.degreesToRadians(angle));
  const length = Math.max(1, Math.round(way.x * direction.x + way.y * direction.y));
  const before = [target.angle, target.scaleX];
  target.set({ angle: (angle + 360) % 360, scaleX: length / target.width });
  target.setPositionByOrigin(fixed.add(direction.scalarMultiply((side * length) / 2)), 'center', 'center');
  return target.angle !== before[0] || target.scaleX !== before[1];
};
