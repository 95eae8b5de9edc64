/**
 * Rounds to decimals the way people do it by hand: halves away from zero, and 1.005 to two decimals is 1.01
 * although its binary form lies just below.
 */
export const roundToPrecision = (value: number, precision: number): number => {
  if (!Number.isInteger(precision)) throw new Error(`Not a number of decimals: ${precision}`);
  if (precision >= 0 && Number.isInteger(value)) return value;
  const scaled = Number((Math.abs(value) * 10 ** precision).toPrecision(15));
  return Math.sign(value) * shiftDecimalPoint(Math.round(scaled), -precision);
};

/** Without what binary fractions add when they are multiplied: 1218.0000000000002 is 1218. */
export const withoutNoise = (value: number): number => Number(value.toFixed(6));

/** Rounds up to decimals; what binary fractions add makes nothing larger. */
export const roundUp = (value: number, precision = 0): number =>
  Math.ceil(withoutNoise(value * 10 ** precision)) / 10 ** precision;

/** Exactly that many decimals, filled up with zeros; the number itself is already rounded. */
export const toFixedText = (value: number | bigint, precision: number): string => {
  const text = String(value);
  if (!/^-?\d+(\.\d+)?$/.test(text)) return Number(value).toFixed(precision);
  const [whole, decimals = ''] = text.split('.');
  return precision > 0 ? `${whole}.${decimals.padEnd(precision, '0')}` : whole!;
};

/** The number that a text begins with ("12 kg" is 12); NaN when it begins with none. */
export const leadingNumber = (text: string): number => {
  const value = Number.parseFloat(text);
  return Number.isFinite(value) ? value : Number.NaN;
};

const shiftDecimalPoint = (value: number, places: number): number => {
  const [digits, exponent = '0'] = String(value).split('e');
  return Number(`${digits}e${Number(exponent) + places}`);
};
