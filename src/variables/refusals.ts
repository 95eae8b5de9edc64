/*
 * Puts into words why a variable prints nothing usable, or why a weight prints as zero. Both
 * functions start from values that are computed already: what is printed tells that something went
 * wrong, and the raw text is then read again to find the reason.
 */
import { westernDigits } from '../lib/digits';
import type { AppStateRecord, VariableRecord } from '../model/records';
import { type VariableValues, variableRecordToCompoundName } from '../model/references';
import {
  ALIAS_INPUT_1_KEY,
  CALC_INPUT_1_KEY,
  CALC_INPUT_2_KEY,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_CALC,
  KIND_PREFIX_DATE,
  KIND_PREFIX_WEIGHT,
  WEIGHT_FROM_UNIT_KEY,
  WEIGHT_TARE_KEY,
} from '../model/variableKinds';
import { readOperand } from './calculation';
import { dateOfRow } from './columnDates';
import { INVALID_DATE, readDate } from './dates';
import { typedLocale } from './typedElsewhere';
import { valuesLocale } from './valuesLocale';
import { findVariable, rawVariableValue } from './variableValue';
import { INVALID_WEIGHT, NEGATIVE_WEIGHT, plainWeight } from './weight';

/**
 * Why a variable has nothing that could print, for whoever typed its value or sent it; null when it has. `values` are what
 * all variables print.
 */
export const refusalOf = (
  compoundName: string,
  state: AppStateRecord,
  values: VariableValues,
): string | null => {
  // Null also for a name that belongs to no variable; a calculation then reads the value under
  // that name itself.
  const variable = findVariable(state, compoundName);
  if (!variable) return null;
  const { kind, config } = variable;
  const printed = values[compoundName];
  const raw = rawVariableValue(variable) ?? '';
  // The raw text is tried first, then what dateOfRow makes of it; the first refusal counts.
  if (kind === KIND_PREFIX_DATE && printed === INVALID_DATE)
    return (
      [raw, dateOfRow(raw, compoundName, state) ?? raw]
        .map((text) => readDate(text, typedLocale(variable) ?? valuesLocale(state)).refused)
        .find(Boolean) ?? null
    );
  if (kind === KIND_PREFIX_WEIGHT && printed === NEGATIVE_WEIGHT) return `"${raw}" is less than nothing.`;
  if (kind === KIND_PREFIX_WEIGHT && printed === INVALID_WEIGHT) {
    const written = plainWeight(raw);
    return `"${raw}" is no clear weight.${written ? ` Please write ${written}.` : ''}`;
  }
  // An alias has no text of its own to blame, so the reason is that of its input.
  if (kind === KIND_PREFIX_ALIAS) return refusalOf(config[ALIAS_INPUT_1_KEY], state, values);
  if (kind !== KIND_PREFIX_CALC) return null;
  const inputs: readonly string[] = [config[CALC_INPUT_1_KEY], config[CALC_INPUT_2_KEY]];
  // A missing value is tested as "undefined" and so gives no refusal.
  if (!/NaN/.test(printed)) return null;
  // The first input with a reason wins, and its name goes before it: WEIGHT:NET: "5 stone" is no
  // clear weight.
  for (const input of inputs) {
    const why =
      refusalOf(input, state, values) ??
      readOperand(String(values[input] ?? ''), valuesLocale(state)).refused;
    if (why) return `${input}: ${why}`;
  }
  // Reached when each input can be read but the result still has NaN in it.
  return 'The result is no number.';
};

/** What somebody may not expect of a typed weight that prints: "1.52 g is 0.00 lb". */
export const noteOf = (variable: VariableRecord, values: VariableValues): string | null => {
  const { kind, config } = variable;
  const printed = values[variableRecordToCompoundName(variable)];
  const raw = rawVariableValue(variable)?.trim();
  if (kind !== KIND_PREFIX_WEIGHT || !raw || !printed || config[WEIGHT_TARE_KEY]) return null;
  // A number typed without letters gets the unit it is read in: "1.52" becomes "1.52 g".
  const typed = /\p{L}/u.test(raw) ? raw : `${raw} ${config[WEIGHT_FROM_UNIT_KEY] ?? ''}`.trim();
  // Something other than zero was typed, but only zeros and a unit are printed: "0.00 lb" passes,
  // "0.003 lb" does not.
  return /[1-9]/.test(westernDigits(raw)) && /^[0. /a-z]+$/.test(printed) ? `${typed} is ${printed}` : null;
};
