/*
 * Rewrites the measures of a label, its shape and its sheet in inches or millimetres. `metric`
 * must already hold the new unit, as it decides the direction; a second call would convert once
 * more.
 */
import { roundToPrecision } from '../../lib/numbers';
import {
  MM_IN_INCHES,
  SHEET_MARGIN_BOTTOM,
  SHEET_MARGIN_LEFT,
  SHEET_MARGIN_RIGHT,
  SHEET_MARGIN_TOP,
  SHEET_SIZE_HEIGHT,
  SHEET_SIZE_WIDTH,
  SHEET_SPACING_H,
  SHEET_SPACING_V,
} from '../../model/constants';
import type { LabelConfigRecord } from '../../model/records';

const LABEL_MEASURES = ['heightMeasure', 'widthMeasure', 'marginBottomMeasure'];
const SHAPE_MEASURES = ['barWidth', 'barHeight', 'tWidth'];
const SHEET_MEASURES = [
  SHEET_SIZE_HEIGHT,
  SHEET_SIZE_WIDTH,
  SHEET_MARGIN_LEFT,
  SHEET_MARGIN_TOP,
  SHEET_MARGIN_RIGHT,
  SHEET_MARGIN_BOTTOM,
  SHEET_SPACING_V,
  SHEET_SPACING_H,
];

/** The label with its measures written in the unit that it has just changed to. Pure. */
export const convertMeasures = (label: LabelConfigRecord): LabelConfigRecord => {
  const convert = <T extends object>(values: T, keys: readonly string[]): T => {
    // Measures that are null stay null, and keys outside the list pass through `...values`
    // untouched.
    const measures = Object.entries(values).filter(([key, value]) => keys.includes(key) && value !== null);
    return {
      ...values,
      ...Object.fromEntries(measures.map(([key, value]) => [key, inOtherUnit(value, label.metric)])),
    };
  };
  return {
    ...convert(label, LABEL_MEASURES),
    shape: convert(label.shape, SHAPE_MEASURES),
    printerConfig: convert(label.printerConfig, SHEET_MEASURES),
  };
};

const inOtherUnit = (measure: unknown, toMetric: boolean): string | null => {
  // `parseFloat` reads the number a text begins with: "2.5 in" counts as 2.5, while "tall" becomes
  // null.
  const length = Number.parseFloat(String(measure));
  if (Number.isNaN(length)) return null;
  // 2.625 inches become "66.675". Rounding can show after a round trip: 1 mm becomes 0.039 inches,
  // and those 0.991 mm.
  return String(roundToPrecision(toMetric ? length * MM_IN_INCHES : length / MM_IN_INCHES, 3));
};
