import type { Values } from '../../lib/values';
import type { CanvasObjectRecord } from '../records';

/** Brings the objects of a serialised canvas up to what the canvas draws today, older versions' circles included. */
export const mendSerialisedObjects = (fabricRep: Values, records: readonly CanvasObjectRecord[]): Values => {
  if (!Array.isArray(fabricRep.objects)) return fabricRep;
  const objects = fabricRep.objects
    .filter((object) => object !== null && object !== undefined)
    .map((object: Values) => (isOldCircle(object) ? mendCircle(object, records) : mendObject(object)));
  return { ...fabricRep, objects };
};

/** A full circle used to end at 2π; today its angles are degrees. */
const isOldCircle = ({ type, version, endAngle }: Values): boolean =>
  type === 'circle' && (/^[34]\./.test(version) || (endAngle > 6 && endAngle < 7));

const mendCircle = (circle: Values, records: readonly CanvasObjectRecord[]): Values => {
  const whole = { ...circle, endAngle: 360 };
  const record = records.find(({ id }) => id === circle.uuid);
  if (circle.strokeDashArray || !record) return whole;
  const dash = record.config.strokeDash ?? 0;
  return { ...whole, strokeDashArray: [dash, dash] };
};

const mendObject = (object: Values): Values => {
  if (object.strokeWidth === null || object.strokeWidth === undefined) return object;
  const mended = { ...object, strokeUniform: true };
  return object.type === 'image' ? { ...mended, minimumScaleTrigger: 1 } : mended;
};
