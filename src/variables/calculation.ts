/*
 * Calculates with variables in two ways. A counter gets its next value from its own stored text
 * and a step, keeping the width of its digits. A sum or product isn't stored but worked out when
 * printed: both inputs are looked up, read as numbers in the locale of their typing, combined,
 * rounded and passed on for formatting.
 */
import { roundToPrecision, toFixedText } from '../lib/numbers';
import { type Reading, refused } from '../lib/reading';
import { readNumber } from '../lib/readNumber';
import type { Values } from '../lib/values';
import { type VariableValues, variableMetaForCompoundName } from '../model/references';
import { readSerialNumber, readStep, writeSerialNumber } from '../model/serialNumbers';
import {
  CALC_INPUT_1_KEY,
  CALC_INPUT_2_KEY,
  CALC_OPERATION_ADD_SELF,
  CALC_OPERATION_ADDITION,
  CALC_OPERATION_KEY,
  CALC_OPERATION_MULTIPLY,
  PRECISION_KEY,
  TRAILING_PAD_KEY,
} from '../model/variableKinds';
import { valueForFormat } from './format';
import { parseWeightParts } from './weight';

const operationNames: Readonly<Record<string, string>> = {
  [CALC_OPERATION_ADD_SELF]: 'Add to Self',
  [CALC_OPERATION_ADDITION]: 'Addition',
  [CALC_OPERATION_MULTIPLY]: 'Multiply',
};

export const calcMetaForOperationKey = (key: string): { readonly name: string } => ({
  name: operationNames[key] ?? 'Unknown',
});

/** A counter's next value; null when it or its step holds no whole number, and the counter then stays. */
export const calcAddTwoNumbersToString = (
  increment: string | number | null | undefined,
  current: string | null | undefined,
  autoPad = true,
): string | null => {
  const step = readStep(increment);
  const value = readSerialNumber(current);
  // The step is compared with null because 0 is a number too and must not count as missing.
  if (step === null || !value) return null;
  // A step typed as "0001" asks for at least four places, even if the value is shorter. A step
  // given as a number has no width of its own.
  const length = Math.max(value.length, typeof increment === 'string' ? increment.length : 0);
  return writeSerialNumber(value, value.number + step, autoPad ? length : 0);
};

/**
 * The printed sum or product of two variables; null for a counter, which prints its stored value. The locale is the one
 * in which the values were typed.
 */
export const printedCalculation = (config: Values, values: VariableValues, locale: string): string | null => {
  const operation = operations[config[CALC_OPERATION_KEY]];
  if (!operation) return null;
  const inputs = [CALC_INPUT_1_KEY, CALC_INPUT_2_KEY].map((key) => variableMetaForCompoundName(config[key]));
  // An input that isn't chosen, or names no variable, leaves the print empty.
  if (inputs.some((input) => !input)) return '';
  try {
    const texts = inputs.map((input) => String(values[input!.compoundName] ?? '').trim());
    // A blank input isn't taken for 0: otherwise a product would print 0 before anything is
    // entered.
    if (texts.includes('')) return '';
    // A refused text becomes NaN, which passes through addition and multiplication and so shows in
    // the result instead of a plausible wrong number.
    const [first, second] = texts.map((text) => readOperand(text, locale).value ?? Number.NaN);
    const result = operation(first!, second!);
    return valueForFormat(resultText(result, config), config);
  } catch (error) {
    console.error('calculation error: ', error);
    return '';
  }
};

/**
 * Adding to self has no entry here, and that is how printedCalculation recognizes a counter and
 * returns null. An entry for it would replace the stored value in print.
 */
const operations: Readonly<Record<string, (a: number, b: number) => number>> = {
  [CALC_OPERATION_ADDITION]: (a, b) => a + b,
  [CALC_OPERATION_MULTIPLY]: (a, b) => a * b,
};

/** Pounds and ounces are pounds. Ten times "<0.5" is not 5. */
export const readOperand = (text: string, locale: string): Reading<number> => {
  // "1 lb 8 oz" comes back as 24 ounces, and 24 / 16 gives 1.5 pounds. Both units need a digit
  // before them, so other texts go on to readNumber.
  const ounces = /\d\s*lb\b.*\d\s*oz\b/.test(text) && parseWeightParts(text, '', locale);
  if (ounces && ounces.unit === 'oz') return { value: ounces.weight / 16 };
  return /^\s*[<>≤≥]/.test(text) ? refused(`"${text}" is no number.`) : readNumber(text, locale);
};

/**
 * Without a usable precision the result is written in full, as 0.30000000000000004 for 0.1 + 0.2.
 * With a precision of 2 it is rounded to 0.3, and the trailing pad makes that "0.30".
 */
const resultText = (result: number, config: Values): string => {
  const precision = config[PRECISION_KEY];
  // A cleared field is stored as null.
  if (typeof precision !== 'number' || !(precision >= 0) || Number.isNaN(result)) return String(result);
  const rounded = roundToPrecision(result, precision);
  return config[TRAILING_PAD_KEY] ? toFixedText(rounded, precision) : String(rounded);
};
