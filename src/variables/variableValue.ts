import type { Values } from '../lib/values';
import type { AppStateRecord, VariableRecord } from '../model/records';
import { type VariableValues, variableMetaForCompoundName, variableRecordToMeta } from '../model/references';
import {
  ALIAS_INPUT_1_KEY,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_CALC,
  KIND_PREFIX_DATE,
  KIND_PREFIX_FORMAT,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_STRESS,
  KIND_PREFIX_SYS,
  KIND_PREFIX_WEIGHT,
  KV_DATA_KEY,
  KV_DATA_KEY_LC,
  LOOKUP_INPUT_1_CASE_SENSITIVE,
  LOOKUP_INPUT_1_KEY,
  LOOKUP_INPUT_1_SUBSTRING,
  LOOKUP_KV_KEY,
  SYS_ROW,
  SYS_ROWS,
  systemDefaults,
  WEIGHT_TARE_KEY,
} from '../model/variableKinds';
import { printedCalculation } from './calculation';
import { dateInColumn } from './columnDates';
import { printedDate } from './dates';
import { multipartSubstring, valueForFormat } from './format';
import { printedScript } from './scripts';
import { valueForStress } from './stress';
import { valuesLocale } from './valuesLocale';
import {
  INVALID_WEIGHT,
  NEGATIVE_WEIGHT,
  netWeight,
  printedWeight,
  tareFromText,
  type Weight,
} from './weight';

/**
 * What one variable prints, or null when it holds nothing. `values` are the variables resolved before it, by
 * compound name.
 */
export const resolveVariableValue = (
  variable: VariableRecord,
  state: AppStateRecord,
  values: VariableValues = {},
): string | null => {
  const raw = rawVariableValue(variable);
  const resolve = resolvers[variableRecordToMeta(variable)?.kind ?? ''];
  return resolve ? resolve({ raw, name: variable.name, config: variable.config, state, values }) : raw;
};

/** The text that the user typed, a scale reported or a data row supplied. */
export const rawVariableValue = ({ value }: VariableRecord): string | null =>
  value === null || value === undefined ? null : String(value);

interface Resolving {
  readonly raw: string | null;
  readonly name: string;
  readonly config: Values;
  readonly state: AppStateRecord;
  readonly values: VariableValues;
}

/** Kinds without an entry print their raw value. */
const resolvers: Readonly<Record<string, (variable: Resolving) => string | null>> = {
  [KIND_PREFIX_DATE]: ({ raw, name, config, state }) =>
    printedDate(dateInColumn(raw, `${KIND_PREFIX_DATE}:${name}`, state) ?? raw, config, valuesLocale(state)),
  [KIND_PREFIX_WEIGHT]: (variable) =>
    printedWeight(netWeight(variable.raw, variable.config, tareOf(variable)), variable.config),
  [KIND_PREFIX_CALC]: ({ raw, config, values }) => printedCalculation(config, values) ?? raw,
  [KIND_PREFIX_LOOKUP]: (variable) => lookedUpValue(variable),
  [KIND_PREFIX_ALIAS]: (variable) => aliasedValue(variable),
  [KIND_PREFIX_FORMAT]: ({ raw, config }) => valueForFormat(raw, config),
  [KIND_PREFIX_SYS]: ({ raw, name, config, state }) =>
    valueForFormat(raw ?? uncountedValue(name, state), config),
  [KIND_PREFIX_SCRIPT]: ({ raw, config, state }) => printedScript(raw, config, state),
  [KIND_PREFIX_STRESS]: ({ raw, config }) => valueForStress(raw, config),
};

/** What a counter shows that has just been typed into a text: no row was chosen and no label printed since. */
const uncountedValue = (
  name: string,
  { dataImport: { data, selectedRow } }: AppStateRecord,
): string | null => {
  if (name === SYS_ROW && selectedRow >= 0) return String(selectedRow + 1);
  if (name === SYS_ROWS && data.length > 0) return String(data.length);
  return systemDefaults[name] ?? null;
};

const findVariable = (state: AppStateRecord, compoundName: string): VariableRecord | undefined => {
  const meta = variableMetaForCompoundName(compoundName);
  return state.canvasRecord.present.variables.find(
    ({ name, kind }) => name === meta?.displayName && (kind || null) === meta.kind,
  );
};

/** A weight is taken as it was entered, before it was rounded or changed its unit. */
const tareOf = ({ config, state, values }: Resolving, outer: readonly string[] = []): Weight | string => {
  const named = config[WEIGHT_TARE_KEY] && findVariable(state, config[WEIGHT_TARE_KEY]);
  // Through an alias, too.
  const name = named?.kind === KIND_PREFIX_ALIAS ? named.config[ALIAS_INPUT_1_KEY] : config[WEIGHT_TARE_KEY];
  if (!name || outer.includes(name) || values[name] === undefined) return '';
  const variable = findVariable(state, name);
  if (variable?.kind !== KIND_PREFIX_WEIGHT) return tareFromText(String(values[name] ?? ''), config);
  const { config: settings } = variable;
  const own = { raw: rawVariableValue(variable), name: variable.name, config: settings, state, values };
  const weight = netWeight(own.raw, own.config, tareOf(own, [...outer, name]));
  return printedWeight(weight, own.config) === NEGATIVE_WEIGHT ? INVALID_WEIGHT : weight;
};

const lookedUpValue = ({ config, state, values }: Resolving): string => {
  const table = config[LOOKUP_KV_KEY] && findVariable(state, config[LOOKUP_KV_KEY]);
  const input = config[LOOKUP_INPUT_1_KEY];
  if (!table || !input) return '';
  const key = multipartSubstring(values[input], config[LOOKUP_INPUT_1_SUBSTRING]);
  const exact = table.config[KV_DATA_KEY]?.get(key);
  if (config[LOOKUP_INPUT_1_CASE_SENSITIVE]) return exact ?? '';
  return exact ?? table.config[KV_DATA_KEY_LC]?.get(key.toLowerCase()) ?? '';
};

const aliasedValue = ({ config, state, values }: Resolving): string => {
  const input = config[ALIAS_INPUT_1_KEY];
  return input && findVariable(state, input) ? (values[input] ?? '') : '';
};
