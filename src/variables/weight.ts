import { leadingNumber, roundToPrecision, toFixedText } from '../lib/numbers';
import type { Values } from '../lib/values';
import type { VariableValues } from '../model/references';
import {
  DEFAULT_WEIGHT_UNIT,
  PRECISION_KEY,
  TRAILING_PAD_KEY,
  WEIGHT_ALLOW_NEGATIVE,
  WEIGHT_FROM_UNIT_KEY,
  WEIGHT_SHOW_UNIT_KEY,
  WEIGHT_TARE_KEY,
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

export interface WeightParts {
  readonly weight: number | null;
  readonly unit: string | null;
}

const noWeight: WeightParts = { weight: null, unit: null };

/** Reads "12.5", "35 g", "3/4.5 lb/oz" and "3 lb 4.5 oz"; the last two are ounces. */
export const parseWeightParts = (text: string | null | undefined, fallbackUnit: string): WeightParts => {
  if (text === null || text === undefined) {
    console.warn('parseWeightParts input null');
    return noWeight;
  }
  const parts = text.split(' ').filter((part) => part !== '');
  if (parts.length === 0) {
    console.warn('parseWeightParts too short');
    return noWeight;
  }
  const weightText = parts[0]!;
  const unit = parts.length === 2 ? parts[1]! : fallbackUnit;
  if (parts.length === 4) {
    return poundsAndOunces(weightText, parts[2]!, `${parts[1]}/${parts[3]}`);
  }
  if (weightText.includes('/') && unit.includes('/')) {
    const [pounds, ounces] = weightText.split('/');
    return poundsAndOunces(pounds!, ounces!, unit);
  }
  const weight = leadingNumber(weightText);
  if (Number.isNaN(weight)) {
    console.warn(`parseWeightParts NaN weightParts:${JSON.stringify(parts)} weightString:${weightText} `);
    return noWeight;
  }
  return { weight, unit };
};

const poundsAndOunces = (pounds: string, ounces: string, unit: string): WeightParts => {
  if (unit !== POUNDS_AND_OUNCES) {
    console.warn(`parseWeightParts unknown unit ${unit}`);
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
  const { weight, unit } = parseWeightParts(text, fallbackUnit);
  if (weight === null || unit === null || !massUnits.has(unit)) return null;
  return { to: (target) => weightText(weight, unit, target, wholeNumber(precision), trailingPad) };
};

const wholeNumber = (precision: number | string | null | undefined): number =>
  Number.parseInt(String(precision), 10) || 0;

const weightText = (
  weight: number,
  unit: string,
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

/** What a weight variable prints. Its tare is what another variable prints. */
export const printedWeight = (raw: string | null, config: Values, values: VariableValues): string => {
  if (!raw) return '';
  const trailingPad = Boolean(config[TRAILING_PAD_KEY]);
  const read = (text: string, fallbackUnit: string) =>
    parseToWeightConverter(text, config[PRECISION_KEY], fallbackUnit, trailingPad);

  const fromUnit = config[WEIGHT_FROM_UNIT_KEY] ?? '';
  const gross = read(raw, fromUnit);
  if (!gross) return INVALID_WEIGHT;
  if (!config[WEIGHT_TO_UNIT_KEY]) console.warn('variableValueForMeta missing toUnit, using default');
  const unit: string = config[WEIGHT_TO_UNIT_KEY] || DEFAULT_WEIGHT_UNIT;

  let text: string;
  try {
    text = gross.to(unit);
  } catch (error) {
    console.warn('converterError:', error);
    return '';
  }
  const tareText = config[WEIGHT_TARE_KEY] && values[config[WEIGHT_TARE_KEY]];
  if (tareText) {
    try {
      const tare = read(String(tareText).replace(/\(.*\)/g, ''), fromUnit);
      // Pounds and ounces are two numbers, so the difference is taken in ounces.
      const oneUnit = unit === POUNDS_AND_OUNCES ? 'oz' : unit;
      const net = tare && leadingNumber(gross.to(oneUnit)) - leadingNumber(tare.to(oneUnit));
      if (net !== null) text = read(String(net), oneUnit)?.to(unit) ?? text;
    } catch (error) {
      console.warn('converterError tare: ', error);
      return text;
    }
  }
  if (leadingNumber(text) < 0 && !config[WEIGHT_ALLOW_NEGATIVE]) return NEGATIVE_WEIGHT;
  return config[WEIGHT_SHOW_UNIT_KEY] ? expandShortValueUnit(text, unit, trailingPad) : text;
};
