import { leadingNumber, roundToPrecision } from '../lib/numbers';

// What texts typed into number fields mean. Undefined refuses the edit.

/** The whole number that a text begins with; null for an empty text. */
export const integerFromText = (text: string, maxInt: number): number | null | undefined => {
  if (text === '') return null;
  const number = Number.parseInt(text, 10);
  return number >= 0 && number <= maxInt ? number : undefined;
};

/** A typed percentage as the text of its fraction: 7 is "0.07". */
export const fractionFromText = (text: string): string | undefined => {
  const percent = leadingNumber(text);
  if (Number.isNaN(percent)) return '';
  return /^\d{1,3}(\.\d)?$/.test(String(percent)) ? String(roundToPrecision(percent / 100, 3)) : undefined;
};

export const percentText = (fraction: unknown): string => {
  const number = leadingNumber(String(fraction ?? ''));
  return Number.isNaN(number) ? '' : String(roundToPrecision(number * 100, 6));
};

/** Whether a measure may be typed so: millimetres have one digit more than inches. */
export const isDimensionText = (text: string, isMetric: boolean): boolean =>
  (isMetric ? /^\d{0,3}(\.\d{0,3})?$/ : /^\d{0,2}(\.\d{0,3})?$/).test(text);

/** The shortest text of the number that was typed; null for an empty text. */
export const settledDimension = (text: string | null): string | null =>
  text ? String(leadingNumber(text) || 0) : null;
