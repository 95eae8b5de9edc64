import { clearNumbers } from '../lib/readNumber';
import { UI_TAB_DESIGN } from '../model/constants';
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

let shown: { readonly source: readonly unknown[]; readonly values: PrintedValues } | null = null;

/** The same without waiting. The values are worked out anew when the design, its row or the day is another. */
export const shownValues = (state: AppStateRecord): PrintedValues => {
  const { canvasRecord, dataImport, saved, ui } = state;
  const { variables, stateUuid } = canvasRecord.present;
  const { data, selectedRow } = dataImport;
  const today = new Date().toDateString();
  // Between the Design tab and the others the label is drawn anew, and says what time it is by then.
  const isDesign = ui.tabIndex === UI_TAB_DESIGN;
  const source = [variables, stateUuid, data, selectedRow, valuesLocale(state), saved?.path, today, isDesign];
  if (!shown?.source.every((part, i) => part === source[i]))
    shown = { source, values: multipassVariableValueMap(state) };
  return shown.values;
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
