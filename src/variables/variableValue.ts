import { foldedLetters } from '../lib/foldedLetters';
import { clearNumbersOf, DECIMAL_COMMAS, PLAIN } from '../lib/readNumber';
import type { Values } from '../lib/values';
import type { AppStateRecord, VariableRecord } from '../model/records';
import {
  type VariableValues,
  variableMetaForCompoundName,
  variableRecordToCompoundName,
  variableRecordToMeta,
} from '../model/references';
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
  SCALE_DEVICE_KEY,
  SYS_ROW,
  SYS_ROWS,
  systemDefaults,
  WEIGHT_PLAIN_VALUE,
  WEIGHT_TARE_KEY,
} from '../model/variableKinds';
import { printedCalculation } from './calculation';
import { columnOf, dateOfRow } from './columnDates';
import { localeOfCell } from './columnNumbers';
import { printedDate } from './dates';
import { multipartSubstring, valueForFormat } from './format';
import { printedScript } from './scripts';
import { valueForStress } from './stress';
import { typedLocale } from './typedElsewhere';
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
  const resolve = resolvers[variableRecordToMeta(variable)?.kind ?? ''];
  return resolve ? resolve(resolvingOf(variable, state, values)) : rawVariableValue(variable);
};

/** The text that the user typed, a scale reported or a data row supplied. */
export const rawVariableValue = ({ value }: VariableRecord): string | null =>
  value === null || value === undefined ? null : String(value);

const localeOf = (variable: VariableRecord, state: AppStateRecord): string =>
  ownLocale(variable, state) ?? valuesLocale(state);

/** A text of the variable with its numbers in a form that every locale reads so. */
export const withClearNumbers = (
  text: string | null,
  variable: VariableRecord,
  state: AppStateRecord,
): string | null => {
  const locale = text && ownLocale(variable, state);
  return locale ? clearNumbersOf(text, locale) : text;
};

/** In which locale a value's numbers are written where that needn't be the design's; null where it is. */
const ownLocale = (variable: VariableRecord, state: AppStateRecord): string | null => {
  const { dataImport } = state;
  const { value, config } = variable;
  // No scale puts a mark between thousands: "1,250 kg" are five quarters of a kilogram.
  if (config[SCALE_DEVICE_KEY] && /^[^.,]*\d,\d+[^.,]*$/.test(String(value))) return DECIMAL_COMMAS;
  if (isPlainlyWritten(variable)) return PLAIN;
  const typed = typedLocale(variable);
  if (typed) return typed;
  // All others are read alike everywhere, and lists can be long.
  if (typeof value !== 'string' || !/\d[.,]\d{3}(?!\d)/.test(value)) return null;
  const name = variableRecordToCompoundName(variable);
  const column = columnOf(value, name, dataImport.data[dataImport.selectedRow]);
  return column ? localeOfCell(value, column, dataImport, valuesLocale(state)) : null;
};

/** Scales write numbers plainly, and other programs also send them as such. */
const isPlainlyWritten = ({ value, config }: VariableRecord): boolean =>
  typeof value === 'number' ||
  Boolean(config[SCALE_DEVICE_KEY]) ||
  (typeof value === 'string' && value === config[WEIGHT_PLAIN_VALUE]);

interface Resolving {
  readonly raw: string | null;
  /** In which the raw value was written. */
  readonly locale: string;
  readonly name: string;
  readonly config: Values;
  readonly state: AppStateRecord;
  readonly values: VariableValues;
}

const resolvingOf = (variable: VariableRecord, state: AppStateRecord, values: VariableValues): Resolving => ({
  raw: rawVariableValue(variable),
  locale: localeOf(variable, state),
  name: variable.name,
  config: variable.config,
  state,
  values,
});

/** Kinds without an entry print their raw value. */
const resolvers: Readonly<Record<string, (variable: Resolving) => string | null>> = {
  [KIND_PREFIX_DATE]: ({ raw, name, config, state }) =>
    printedDate(
      dateOfRow(raw, `${KIND_PREFIX_DATE}:${name}`, state) ?? raw,
      config,
      typedLocale({ value: raw, config }) ?? valuesLocale(state),
    ),
  [KIND_PREFIX_WEIGHT]: (variable) => printedWeight(netOf(variable), variable.config),
  [KIND_PREFIX_CALC]: ({ raw, config, values, state }) =>
    printedCalculation(config, values, valuesLocale(state)) ?? raw,
  [KIND_PREFIX_LOOKUP]: (variable) => lookedUpValue(variable),
  [KIND_PREFIX_ALIAS]: (variable) => aliasedValue(variable),
  [KIND_PREFIX_FORMAT]: ({ raw, config, locale }) => valueForFormat(raw, config, locale),
  [KIND_PREFIX_SYS]: ({ raw, name, config, state }) =>
    // A label with the values of a program has no row, and zeros before that would look like a number.
    raw === 'NA' ? raw : valueForFormat(raw ?? uncountedValue(name, state), config),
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

export const findVariable = (state: AppStateRecord, compoundName: string): VariableRecord | undefined => {
  const meta = variableMetaForCompoundName(compoundName);
  return state.canvasRecord.present.variables.find(
    ({ name, kind }) => name === meta?.displayName && (kind || null) === meta.kind,
  );
};

/** `outer`: the weights of whose tare it is a part, which a circle would ask for again. */
const netOf = (variable: Resolving, outer: readonly string[] = []): Weight | string =>
  netWeight(variable.raw, variable.config, tareOf(variable, outer), variable.locale);

/** A weight is taken as it was entered, before it was rounded or changed its unit. */
const tareOf = ({ config, state, values }: Resolving, outer: readonly string[]): Weight | string => {
  const named = config[WEIGHT_TARE_KEY] && findVariable(state, config[WEIGHT_TARE_KEY]);
  // Through an alias, too.
  const name = named?.kind === KIND_PREFIX_ALIAS ? named.config[ALIAS_INPUT_1_KEY] : config[WEIGHT_TARE_KEY];
  if (!name || outer.includes(name) || values[name] === undefined) return '';
  const variable = findVariable(state, name);
  if (variable?.kind !== KIND_PREFIX_WEIGHT)
    return tareFromText(String(values[name] ?? ''), config, valuesLocale(state));
  const weight = netOf(resolvingOf(variable, state, values), [...outer, name]);
  return printedWeight(weight, variable.config) === NEGATIVE_WEIGHT ? INVALID_WEIGHT : weight;
};

const lookedUpValue = ({ config, state, values }: Resolving): string => {
  const table = config[LOOKUP_KV_KEY] && findVariable(state, config[LOOKUP_KV_KEY]);
  const input = config[LOOKUP_INPUT_1_KEY];
  if (!table || !input) return '';
  const key = multipartSubstring(values[input], config[LOOKUP_INPUT_1_SUBSTRING]);
  const exact = table.config[KV_DATA_KEY]?.get(key);
  if (config[LOOKUP_INPUT_1_CASE_SENSITIVE]) return exact ?? '';
  const lowerCase = table.config[KV_DATA_KEY_LC] as ReadonlyMap<string, string> | undefined;
  return (
    exact ??
    lowerCase?.get(key.toLowerCase()) ??
    (lowerCase && foldedTable(lowerCase).get(foldedLetters(key))) ??
    ''
  );
};

const foldedTables = new WeakMap<ReadonlyMap<string, string>, ReadonlyMap<string, string>>();

/**
 * The table by folded letters: capitals lose accents in Greek, and the dot of "i" in Turkish. Keys that are one by then,
 * but have other values, are left out.
 */
const foldedTable = (table: ReadonlyMap<string, string>): ReadonlyMap<string, string> => {
  const known = foldedTables.get(table);
  if (known) return known;
  const folded = new Map<string, string | null>();
  for (const [key, value] of table) {
    const name = foldedLetters(key);
    folded.set(name, folded.has(name) && folded.get(name) !== value ? null : value);
  }
  const clear = new Map([...folded].filter((entry): entry is [string, string] => entry[1] !== null));
  foldedTables.set(table, clear);
  return clear;
};

const aliasedValue = ({ config, state, values }: Resolving): string => {
  const input = config[ALIAS_INPUT_1_KEY];
  return input && findVariable(state, input) ? (values[input] ?? '') : '';
};
