import { leadingNumber, roundToPrecision, toFixedText } from '../lib/numbers';
import type { Values } from '../lib/values';
import {
  DEFAULT_WEIGHT_UNIT,
  PRECISION_KEY,
  TRAILING_PAD_KEY,
  WEIGHT_ALLOW_NEGATIVE,
  WEIGHT_FROM_UNIT_KEY,
  WEIGHT_SHOW_UNIT_KEY,
  WEIGHT_TO_UNIT_KEY,
  WEIGHT_UNITS,
} from '../model/variableKinds';

export const INVALID_WEIGHT = 'Invalid Weight';
export const NEGATIVE_WEIGHT = 'Negative Weight';

const POUNDS_AND_OUNCES = 'lb/oz';
const GRAMS_PER_POUND = 453.592;

interface MassUnit {
  readonly isMetric: boolean;
  /** In grams or in pounds. */
  readonly factor: number;
}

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

export type WeightParts = Weight | { readonly weight: null; readonly unit: null };

const noWeight: WeightParts = { weight: null, unit: null };

/** Reads "12.5", "35 g", "35g", "3/4.5 lb/oz" and "3 lb 4.5 oz"; the last two are ounces. */
export const parseWeightParts = (text: string | null | undefined, fallbackUnit: string): WeightParts => {
  if (text === null || text === undefined) {
    console.warn('parseWeightParts input null');
    return noWeight;
  }
  const parts = text
    .replace(/(\d)(?!e[+-]?\d)(?=\p{L})/giu, '$1 ')
    .split(/\s+/)
    .filter((part) => part !== '');
  if (parts.length === 0) {
    console.warn('parseWeightParts too short');
    return noWeight;
  }
  const weightText = parts[0]!;
  const second = parts[1] ?? '';
  const unit = parts.length === 2 || massUnits.has(second) ? second : fallbackUnit;
  // One reader takes "1,5" for one and a half, another for fifteen; "1 500" may be one number or two.
  if (text.includes(',') || /^\d/.test(second)) {
    console.warn(`parseWeightParts unclear number ${text}`);
    return noWeight;
  }
  if (parts.length === 4) {
    return poundsAndOunces(weightText, parts[2]!, `${parts[1]}/${parts[3]}`);
  }
  if (weightText.includes('/') && unit.includes('/')) {
    const [pounds, ounces] = weightText.split('/');
    return poundsAndOunces(pounds!, ounces!, unit);
  }
  const weight = leadingNumber(weightText);
  if (Number.isNaN(weight)) {
    console.warn('parseWeightParts: the weight does not begin with a number');
    return noWeight;
  }
  return { weight, unit };
};

const poundsAndOunces = (pounds: string, ounces: string, unit: string): WeightParts => {
  if (unit !== POUNDS_AND_OUNCES) {
    console.warn('parseWeightParts: unknown unit');
    return noWeight;
  }
  return { weight: (leadingNumber(pounds) || 0) * 16 + (leadingNumber(ounces) || 0), unit: 'oz' };
};

export interface WeightConverter {
  /** The weight in a printed unit ("1/11.20" in pounds and ounces); fails for an unknown unit. */
  to(unit: string): string;
}

export const parseToWeightConverter = (
  text: string | null | undefined,
  precision: number | string | null | undefined,
  fallbackUnit: string,
  trailingPad: boolean,
): WeightConverter | null => {
  const weight = readWeight(text, fallbackUnit);
  return weight && { to: (target) => weightText(weight, target, wholeNumber(precision), trailingPad) };
};

const readWeight = (text: string | null | undefined, fallbackUnit: string): Weight | null => {
  const parts = parseWeightParts(text, fallbackUnit);
  return parts.unit !== null && massUnits.has(parts.unit) ? parts : null;
};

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
    if (Number.isNaN(result)) throw new Error('NaN');
    return trailingPad ? toFixedText(result, precision) : String(result);
  };
  if (target !== POUNDS_AND_OUNCES) return rounded(convertMass(weight, unit, target));
  const pounds = Math.floor(convertMass(weight, unit, 'lb'));
  return `${pounds}/${rounded(convertMass(weight, unit, 'oz') - 16 * pounds)}`;
};

const convertMass = (value: number, from: string, to: string): number => {
  if (from === to) return value;
  const source = massUnits.get(from);
  const target = massUnits.get(to);
  if (!source || !target) throw new Error(`Unknown unit of weight: ${source ? to : from}`);
  const base = value * source.factor;
  if (source.isMetric === target.isMetric) return base / target.factor;
  return (target.isMetric ? base * GRAMS_PER_POUND : base * (1 / GRAMS_PER_POUND)) / target.factor;
};

/** The weight in every unit that can be printed, for a menu. */
export const variableUnitsForWeight = (
  text: string | null | undefined,
  trailingPad: boolean,
  precision = 2,
): { key: string; value: string }[] => {
  const converter = parseToWeightConverter(text, precision, '', trailingPad);
  if (!converter) return [];
  return WEIGHT_UNITS.flatMap((key) => {
    try {
      return [{ key, value: converter.to(key) }];
    } catch (error) {
      console.warn('variableUnitsForWeightError: ', error);
      return [];
    }
  });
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
  const isOuncesOnly = pounds === '' || (pounds === '0' && !trailingPad);
  return isOuncesOnly ? `${ounces} ${ounceUnit}` : `${pounds} ${poundUnit} ${ounces} ${ounceUnit}`;
};

/** What a variable weighs without its tare, not yet rounded; or what prints where there is no weight. */
export const netWeight = (raw: string | null, config: Values, tare: Weight | string): Weight | string => {
  if (!raw) return '';
  const gross = readWeight(raw, config[WEIGHT_FROM_UNIT_KEY] ?? '');
  if (!gross) return INVALID_WEIGHT;
  if (!tare) return gross;
  // The gross weight must not pass for the net one.
  if (typeof tare === 'string') return INVALID_WEIGHT;
  const { weight, unit } = gross;
  return { weight: weight - convertMass(tare.weight, tare.unit, unit), unit };
};

/** Reads "1.5 lb (box)", whatever kind of variable wrote it. */
export const tareFromText = (text: string, config: Values): Weight | string =>
  text.trim() &&
  (readWeight(text.replace(/\(.*\)/g, ''), config[WEIGHT_FROM_UNIT_KEY] ?? '') ?? INVALID_WEIGHT);

/** What a weight variable prints. */
export const printedWeight = (net: Weight | string, config: Values): string => {
  if (typeof net === 'string') return net;
  if (!config[WEIGHT_TO_UNIT_KEY]) console.warn('variableValueForMeta missing toUnit, using default');
  const unit: string = config[WEIGHT_TO_UNIT_KEY] || DEFAULT_WEIGHT_UNIT;
  const trailingPad = Boolean(config[TRAILING_PAD_KEY]);
  try {
    const text = weightText(net, unit, wholeNumber(config[PRECISION_KEY]), trailingPad);
    if (leadingNumber(text) < 0 && !config[WEIGHT_ALLOW_NEGATIVE]) return NEGATIVE_WEIGHT;
    return config[WEIGHT_SHOW_UNIT_KEY] ? expandShortValueUnit(text, unit, trailingPad) : text;
  } catch (error) {
    console.warn('converterError:', error);
    return '';
  }
};
