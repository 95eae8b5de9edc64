import { leadingNumber, roundToPrecision } from '../../lib/numbers';
import { MM_IN_INCHES } from '../../model/constants';
import { MAX_LABEL_EDGE_LENGTH_INCHES, MIN_LABEL_EDGE_LENGTH_INCHES } from '../../render/labelDimensions';
import { settledDimension } from '../../widgets/numberTexts';

interface MeasureContext {
  readonly isMetric: boolean;
  /** What the field held when it was entered. */
  readonly before: string | null;
}

/** What a measure becomes when its field is left. */
export type Settle = (text: string, context: MeasureContext) => string | number | null;

const clamped = (text: string, isMetric: boolean, least: number): string => {
  const unit = isMetric ? MM_IN_INCHES : 1;
  const [low, high] = [least, MAX_LABEL_EDGE_LENGTH_INCHES].map((inches) =>
    roundToPrecision(inches * unit, 3),
  );
  return String(Math.min(Math.max(leadingNumber(text) || 0, low!), high!));
};

/** A label has always a size: an empty field takes the one from before. */
export const settleEdge: Settle = (text, { isMetric, before }) =>
  text === '' ? before : clamped(text, isMetric, MIN_LABEL_EDGE_LENGTH_INCHES);

export const settleMargin: Settle = (text, { isMetric }) => (text === '' ? 0 : clamped(text, isMetric, 0));

export const settleOutline: Settle = (text) => settledDimension(text);
