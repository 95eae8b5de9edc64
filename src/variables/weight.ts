/*
 * Turns weight text from people or scales into a number with a unit, takes off a tare and formats
 * the rest for printing. A tare is read first with tareFromText, then netWeight subtracts it, and
 * printedWeight converts and rounds last. Between these steps a Weight is still to be worked on,
 * while a string is a finished outcome that printedWeight returns unchanged. The table of mass
 * units decides both which units are accepted and how they convert.
 */
import { leadingNumber, roundToPrecision, toFixedText } from '../lib/numbers';
import { PLAIN, readNumber, withPlainSigns } from '../lib/readNumber';
import type { Values } from '../lib/values';
import {
  DEFAULT_WEIGHT_UNIT,
  PRECISION_KEY,
  TRAILING_PAD_KEY,
  WEIGHT_ALLOW_NEGATIVE,
  WEIGHT_FROM_UNIT_KEY,
  WEIGHT_SHOW_UNIT_KEY,
  WEIGHT_TO_UNIT_KEY,
} from '../model/variableKinds';

export const INVALID_WEIGHT = 'Invalid Weight';
export const NEGATIVE_WEIGHT = 'Negative Weight';

const POUNDS_AND_OUNCES = 'lb/oz';
/**
 * The one bridge between the metric and the pound units in convertMass.
 */
const GRAMS_PER_POUND = 453.592;

interface MassUnit {
  readonly isMetric: boolean;
  /** In grams or in pounds. */
  readonly factor: number;
}

/**
 * The keys are lower case and go unescaped into GLUED, so a new one must hold no regex signs.
 * "lb/oz" is no key: parseWeightParts turns such a pair into ounces, and weightText splits it
 * again.
 */
const massUnits: ReadonlyMap<string, MassUnit> = new Map([
  ['mcg', { isMetric: true, factor: 1 / 1_000_000 }],
  ['mg', { isMetric: true, factor: 1 / 1000 }],
  ['g', { isMetric: true, factor: 1 }],
  ['kg', { isMetric: true, factor: 1000 }],
  ['mt', { isMetric: true, factor: 1_000_000 }],
  ['oz', { isMetric: false, factor: 1 / 16 }],
  ['lb', { isMetric: false, factor: 1 }],
  ['t', { isMetric: false, factor: 2000 }],
]);

export interface Weight {
  readonly weight: number;
  readonly unit: string;
}

/**
 * Both fields are null together, so checking the unit alone is enough to know that there is a
 * weight.
 */
export type WeightParts = Weight | { readonly weight: null; readonly unit: null };

const noWeight: WeightParts = { weight: null, unit: null };

/** "35g" has two parts, too. */
const GLUED = new RegExp(`(?<=\\d)(${[...massUnits.keys()].join('|')})s?(?!\\p{L})`, 'giu');

/**
 * Reads "12.5", "35 g", "12.5 kg net", "3/4.5 lb/oz" and "3 lb 4.5 oz"; the last two are ounces. The locale is the one in
 * which the weight was typed; scales write plainly.
 */
export const parseWeightParts = (
  text: string | null | undefined,
  fallbackUnit: string,
  locale = PLAIN,
): WeightParts => {
  // "1 500 kg" is one number.
  const plain = withPlainSigns(text ?? '').replace(/(?<=\d) (?=\d{3}(?!\d))/g, "'");
  // A glued unit gets a space before it. Its capitals are kept unless it is the fallback unit:
  // with lb as fallback "5LB" reads as lb, while "12OZ" keeps OZ, which readWeight rejects.
  const parts = plain
    // "5LB" can be nothing else where pounds are asked for.
    .replace(GLUED, (written, unit: string) =>
      unit.toLowerCase() === fallbackUnit ? ` ${fallbackUnit}` : ` ${written}`,
    )
    .split(' ')
    .filter(Boolean);
  const [first = '', second = '', ounces = '', ounceUnit] = parts;
  // The second of two words counts as the unit even if unknown, so "1.25 lbs" is rejected later
  // instead of taking the fallback. Among three words it must be a known unit, as in "12.5 kg
  // net".
  const hasUnit = parts.length === 2 || massUnits.has(second);
  const unit = parts.length === 4 ? `${second}/${ounceUnit}` : hasUnit ? second : fallbackUnit;
  // Four words always make a pair; otherwise both number and unit need a slash. "1 kg 500 g"
  // becomes a pair in kg/g, which matches neither return below and gives no weight.
  const isPair = parts.length === 4 || (first.includes('/') && unit.includes('/'));
  const numbers = isPair && parts.length < 4 ? first.split('/') : [first, ounces];
  // An empty side of a pair counts as 0, so "/8" in lb/oz is 8 oz.
  const [weight, rest] = numbers.map((number) => (isPair && !number ? 0 : leadingWeight(number, locale)));
  // "3/4.5 lb/oz" gives 3 * 16 + 4.5 = 52.5 oz.
  if (isPair && unit === POUNDS_AND_OUNCES && weight !== undefined && rest !== undefined)
    return { weight: weight * 16 + rest, unit: 'oz' };
  if (!isPair && weight !== undefined) return { weight, unit };
  console.warn(`parseWeightParts: no clear weight: ${text}`);
  return noWeight;
};

const leadingWeight = (text: string, locale: string): number | undefined =>
  /^[-−+]?[.,٫]?\d/.test(text) ? readNumber(text, locale).value : undefined;

/** A weight with its units as they are read: "1.25 lb" for "1.25 LBS"; null where that is no weight either. */
export const plainWeight = (text: string): string | null => {
  const plain = text.trim().replace(/(\d)\s*(\p{L}+)\.?/gu, (_, digit: string, unit: string) => {
    const known = unit.toLowerCase().replace(/s$/, '');
    return `${digit} ${massUnits.has(known) ? known : unit}`;
  });
  // Null also means that the text was plain already. The empty fallback makes a number without a
  // unit fail here.
  return plain !== text.trim() && readWeight(plain, '', PLAIN) ? plain : null;
};

const readWeight = (text: string | null | undefined, fallbackUnit: string, locale: string): Weight | null => {
  const parts = parseWeightParts(text, fallbackUnit, locale);
  return parts.unit !== null && massUnits.has(parts.unit) ? parts : null;
};

/**
 * Accepts a precision stored as text; null or unreadable text counts as 0.
 */
const wholeNumber = (precision: number | string | null | undefined): number =>
  Number.parseInt(String(precision), 10) || 0;

const weightText = (
  { weight, unit }: Weight,
  target: string,
  precision: number,
  trailingPad: boolean,
): string => {
  const rounded = (value: number) => {
    const result = roundToPrecision(value, precision);
    // Ends in the catch of printedWeight, so nothing is printed instead of "NaN".
    if (Number.isNaN(result)) throw new Error('NaN');
    return trailingPad ? toFixedText(result, precision) : String(result);
  };
  if (target !== POUNDS_AND_OUNCES) return rounded(convertMass(weight, unit, target));
  // Whole pounds come off first and only the ounces are rounded: 1.7 lb gives 1 and 27.2 - 16, so
  // "1/11.20" with padding at precision 2.
  const pounds = Math.floor(convertMass(weight, unit, 'lb'));
  return `${pounds}/${rounded(convertMass(weight, unit, 'oz') - 16 * pounds)}`;
};

const convertMass = (value: number, from: string, to: string): number => {
  // Equal units skip the arithmetic, which keeps the value exact.
  if (from === to) return value;
  const source = massUnits.get(from);
  const target = massUnits.get(to);
  if (!source || !target) throw new Error(`Unknown unit of weight: ${source ? to : from}`);
  // The base is in grams or pounds, depending on the source: 35 g is 35 / 453.592, about 0.077 lb.
  const base = value * source.factor;
  if (source.isMetric === target.isMetric) return base / target.factor;
  return (target.isMetric ? base * GRAMS_PER_POUND : base * (1 / GRAMS_PER_POUND)) / target.factor;
};

/** "0.08" in pounds becomes "0.08 lb", "1/11.20" becomes "1 lb 11.20 oz". */
export const expandShortValueUnit = <T extends string | null | undefined>(
  text: T,
  unit: string | null | undefined,
  trailingPad: boolean,
): T | string => {
  if (!text || !unit) return text;
  if (!text.includes('/') || !unit.includes('/')) return `${text} ${unit}`;
  const [pounds, ounces] = text.split('/');
  const [poundUnit, ounceUnit] = unit.split('/');
  // Without padding "0/8" becomes "8 oz"; with it, "0/8.00" stays "0 lb 8.00 oz".
  const isOuncesOnly = pounds === '' || (pounds === '0' && !trailingPad);
  return isOuncesOnly ? `${ounces} ${ounceUnit}` : `${pounds} ${poundUnit} ${ounces} ${ounceUnit}`;
};

/** What a variable weighs without its tare, not yet rounded; or what prints where there is no weight. */
export const netWeight = (
  raw: string | null,
  config: Values,
  tare: Weight | string,
  locale: string,
): Weight | string => {
  if (!raw) return '';
  const gross = readWeight(raw, config[WEIGHT_FROM_UNIT_KEY] ?? '', locale);
  if (!gross) return INVALID_WEIGHT;
  // An empty string means no tare, so this must come before the check that treats other strings as
  // an unreadable tare.
  if (!tare) return gross;
  // The gross weight must not pass for the net one.
  if (typeof tare === 'string') return INVALID_WEIGHT;
  const { weight, unit } = gross;
  // The result keeps the unit of the gross weight: 10 lb less 24 oz is 8.5 lb.
  return { weight: weight - convertMass(tare.weight, tare.unit, unit), unit };
};

/** Reads "1.5 lb (box)", whatever kind of variable wrote it. */
export const tareFromText = (text: string, config: Values, locale: string): Weight | string =>
  text.trim() &&
  (readWeight(text.replace(/\(.*\)/g, ''), config[WEIGHT_FROM_UNIT_KEY] ?? '', locale) ?? INVALID_WEIGHT);

/** What a weight variable prints. */
export const printedWeight = (net: Weight | string, config: Values): string => {
  if (typeof net === 'string') return net;
  if (!config[WEIGHT_TO_UNIT_KEY]) console.warn('variableValueForMeta missing toUnit, using default');
  const unit: string = config[WEIGHT_TO_UNIT_KEY] || DEFAULT_WEIGHT_UNIT;
  const trailingPad = Boolean(config[TRAILING_PAD_KEY]);
  try {
    const text = weightText(net, unit, wholeNumber(config[PRECISION_KEY]), trailingPad);
    // The sign is judged on the rounded text, so -0.001 lb at two decimals is not reported as
    // negative.
    if (leadingNumber(text) < 0 && !config[WEIGHT_ALLOW_NEGATIVE]) return NEGATIVE_WEIGHT;
    return config[WEIGHT_SHOW_UNIT_KEY] ? expandShortValueUnit(text, unit, trailingPad) : text;
  } catch (error) {
    // A target unit that convertMass doesn't know, such as "stone", ends here and prints nothing.
    console.warn('converterError:', error);
    return '';
  }
};
