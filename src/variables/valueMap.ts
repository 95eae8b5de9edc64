import { clearNumbers } from '../lib/readNumber';
import type { AppStateRecord, VariableRecord } from '../model/records';
import { variableRecordToCompoundName } from '../model/references';
import {
  ALIAS_INPUT_1_KEY,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_CALC,
  KIND_PREFIX_FORMAT,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_SYS,
  KIND_PREFIX_WEIGHT,
  SETTINGS_NAMING_VARIABLES,
} from '../model/variableKinds';
import { withoutStyles } from './format';
import { prepareVariables } from './libraries';
import { valuesLocale } from './valuesLocale';
import { rawVariableValue, resolveVariableValue, withClearNumbers } from './variableValue';

/** Printed values by compound name; most kinds also give their raw value under the bare name. */
export type PrintedValues = Record<string, string | null>;

/** What a label says: whoever draws, checks or logs it, the same. */
export interface LabelContent {
  /** The design with the label's own values. */
  readonly state: AppStateRecord;
  /** What its variables print. */
  readonly values: PrintedValues;
}

/**
 * Works out the values of a label to print, once: a script with a random number or the time would say something else each
 * time.
 */
export const labelContent = async (state: AppStateRecord): Promise<LabelContent> => {
  await prepareVariables(state);
  return { state, values: multipassVariableValueMap(state) };
};

/** What the label of the window says, for whoever shows it there. */
export const shownContent = async (state: AppStateRecord): Promise<LabelContent> => {
  await prepareVariables(state);
  return { state, values: shownValues(state) };
};

interface ShownValues {
  /** What they were worked out from. */
  readonly source: readonly unknown[];
  readonly values: PrintedValues;
}

/** The canvas may still draw the design from before the last change. */
let shown: readonly ShownValues[] = [];

/** The same without waiting. They are worked out anew when the design, its row or the day is another. */
export const shownValues = (state: AppStateRecord): PrintedValues => {
  const { canvasRecord, dataImport, saved } = state;
  const { variables, stateUuid } = canvasRecord.present;
  const { data, selectedRow } = dataImport;
  const today = new Date().toDateString();
  const source = [variables, stateUuid, data, selectedRow, valuesLocale(state), saved?.path, today];
  const known = shown.find((one) => one.source.every((part, i) => part === source[i]));
  if (known) return known.values;
  const values = multipassVariableValueMap(state);
  shown = [{ source, values }, ...shown.slice(0, 1)];
  return values;
};

/** What every variable of the design prints; the variables already hold the values of the row to print. */
export const multipassVariableValueMap = (state: AppStateRecord): PrintedValues => {
  const values: PrintedValues = {};
  /** The same as calculations and weights read them. */
  const numbers: PrintedValues = {};
  for (const variable of inReadingOrder(state.canvasRecord.present.variables)) {
    const { name: bareName, kind } = variable;
    if (!withoutBareValue.includes(kind ?? '')) {
      const bare = bareValue(variable);
      values[bareName] = bare;
      numbers[bareName] = withClearNumbers(bare, variable, state);
    }
    if (!kind) continue;
    const name = variableRecordToCompoundName(variable);
    values[name] = resolveVariableValue(variable, state, readsTexts.includes(kind) ? values : numbers);
    numbers[name] = numberValue(variable, values[name], state, numbers);
  }
  return values;
};

/** Each variable after those that it names, whatever order they stand in. In a circle, the first one finds nothing. */
const inReadingOrder = (variables: readonly VariableRecord[]): Iterable<VariableRecord> => {
  const byName = new Map(
    variables.flatMap((variable) => [
      [variable.name, variable],
      [variableRecordToCompoundName(variable), variable],
    ]),
  );
  const seen = new Set<VariableRecord>();
  const ordered: VariableRecord[] = [];
  const add = (variable: VariableRecord | undefined): void => {
    if (!variable || seen.has(variable)) return;
    seen.add(variable);
    for (const key of SETTINGS_NAMING_VARIABLES) add(byName.get(variable.config[key]));
    ordered.push(variable);
  };
  variables.forEach(add);
  return ordered;
};

/** Texts that name such a variable without its kind show nothing. */
export const withoutBareValue: readonly string[] = [
  KIND_PREFIX_SYS,
  KIND_PREFIX_CALC,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_SCRIPT,
];

const bareValue = (variable: VariableRecord): string | null =>
  (variable.kind === KIND_PREFIX_ALIAS && variable.config[ALIAS_INPUT_1_KEY]) || rawVariableValue(variable);

/** The value before it got another decimal mark, raised cents or a prefix, in a form that every locale reads so. */
const numberValue = (
  variable: VariableRecord,
  printed: string | null,
  state: AppStateRecord,
  numbers: PrintedValues,
): string | null => {
  const config = withoutStyles(variable.config);
  const isSame = config === variable.config && variable.kind !== KIND_PREFIX_ALIAS;
  const value = isSame ? printed : resolveVariableValue({ ...variable, config }, state, numbers);
  if (variable.kind === KIND_PREFIX_FORMAT && value === rawVariableValue(variable))
    return withClearNumbers(value, variable, state);
  const isWritten = variable.kind === KIND_PREFIX_FORMAT || writesNumbers.includes(variable.kind ?? '');
  return value && isWritten ? clearNumbers(value) : value;
};

const writesNumbers: readonly string[] = [
  KIND_PREFIX_SYS,
  KIND_PREFIX_CALC,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_WEIGHT,
];

const readsTexts: readonly string[] = [KIND_PREFIX_ALIAS, KIND_PREFIX_LOOKUP];
