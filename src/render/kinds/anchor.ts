import type { Transform } from 'fabric';

/** Changes the object while the point opposite the dragged handle stays where it is. */
export const holdAnchor = <Result>(
  { target, originX, originY }: Pick<Transform, 'target' | 'originX' | 'originY'>,
  change: () => Result,
): Result => {
  const place = target.getPositionByOrigin(originX, originY);
  const result = change();
  target.setPositionByOrigin(place, originX, originY);
  return result;
};
