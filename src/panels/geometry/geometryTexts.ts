import { leadingNumber } from '../../lib/numbers';
import type { LabelConfigRecord } from '../../model/records';
import { measurementToPixels, pixelsToMeasurement } from '../../render/label/units';
import type { ObjectGeometry } from '../../render/objectGeometry';

/** A part of an object's geometry as it is shown and typed. */
export interface GeometryField {
  readonly part: keyof ObjectGeometry;
  readonly label: string;
  /** What it is called by those who hear the panel. */
  readonly name: string;
  /** What the arrow up key adds, in dots or degrees; and with a key held. */
  readonly step: number;
  readonly largeStep: number;
}

export const fields = {
  x: { part: 'x', label: 'X', name: 'Left', step: 1, largeStep: 10 },
  // Up on the label.
  y: { part: 'y', label: 'Y', name: 'Top', step: -1, largeStep: -10 },
  angle: { part: 'angle', label: '°', name: 'Angle', step: 1, largeStep: 15 },
  width: { part: 'width', label: 'W', name: 'Width', step: 1, largeStep: 10 },
  height: { part: 'height', label: 'H', name: 'Height', step: 1, largeStep: 10 },
} satisfies Record<string, GeometryField>;

/** Dots as the design's unit, an angle in degrees. */
export const geometryText = ({ part }: GeometryField, value: number, label: LabelConfigRecord): string => {
  if (part === 'angle') return withoutMinusZero(value.toFixed(1));
  return withoutMinusZero(pixelsToMeasurement(label, value).toFixed(label.metric ? 2 : 3));
};

/** What a typed text means in dots or degrees; null when it begins with no number, or is no size. */
export const typedGeometry = (
  { part }: GeometryField,
  text: string,
  label: LabelConfigRecord,
): number | null => {
  const typed = leadingNumber(text);
  const isSize = part === 'width' || part === 'height';
  if (Number.isNaN(typed) || (isSize && typed <= 0)) return null;
  return part === 'angle' ? typed : measurementToPixels(label, typed);
};

const withoutMinusZero = (text: string): string => (Number(text) === 0 ? text.replace('-', '') : text);
