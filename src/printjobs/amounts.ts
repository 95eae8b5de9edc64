import { lostColumns } from '../actions/data/shownColumns';
import { stateForRow } from '../actions/variables/variableValues';
import { convertTruthyShowHideStringToBoolean } from '../lib/booleanWords';
import { wait } from '../lib/promises';
import { clearNumbersOf, readCount } from '../lib/readNumber';
import type { AppStateRecord } from '../model/records';
import { oneVariableFromString, variableMeantBy, variableRecordToCompoundName } from '../model/references';
import { localeOfCell } from '../variables/columnNumbers';
import { multipassVariableValueMap } from '../variables/valueMap';
import { valuesLocale } from '../variables/valuesLocale';
import { rawVariableValue, withClearNumbers } from '../variables/variableValue';
import { NotPrintable, SHOWN_ROW } from './plan';

// How often labels print. Copies and sets are numbers, or texts such as "3" or "{QTY}".

/** How often the whole selection prints: at least once. */
export const resolveSets = (sets: unknown, state: AppStateRecord): number => {
  const locale = valuesLocale(state);
  const written = countIn(sets, locale);
  if (written !== null && written >= 1) return written;
  const name = oneVariableFromString(sets);
  if (name === null) return 1;
  return Math.max(1, countIn(shownValue(state, name), locale) ?? 1);
};

/** Why nobody knows how many copies: the list has lost their column. Null where that is known. */
export const missingCopies = (copies: unknown, state: AppStateRecord): string | null => {
  const name = oneVariableFromString(copies);
  return name !== null && lostColumns(state).includes(name) ? `Copies: ${name} is missing` : null;
};

/** How long the window may stand still while copies are worked out. */
const PAUSE_AFTER_MS = 50;

/**
 * Copies of the label of each data row, or why nobody knows them: then only that label is missing. A script may work them
 * out, which takes its time with thousands of rows.
 */
export const copiesForRows = async (
  copies: unknown,
  rows: readonly number[],
  state: AppStateRecord,
): Promise<ReadonlyMap<number, number | NotPrintable>> => {
  const missing = missingCopies(copies, state);
  if (missing) throw new NotPrintable(missing);
  const amounts = new Map<number, number | NotPrintable>();
  let paused = performance.now();
  for (const row of new Set(rows)) {
    try {
      amounts.set(row, copiesForRow(copies, row, state));
    } catch (error) {
      if (rows.length === 1 || !(error instanceof NotPrintable)) throw error;
      amounts.set(row, error);
    }
    if (performance.now() - paused < PAUSE_AFTER_MS) continue;
    await wait(0);
    paused = performance.now();
  }
  return amounts;
};

const copiesForRow = (copies: unknown, row: number, state: AppStateRecord): number =>
  copiesFrom(copies, valuesLocale(state), (name) =>
    row === SHOWN_ROW
      ? shownValue(state, name)
      : (cellOf(state, row, name) ?? variableValue(stateForRow(state, row), name)),
  );

/** The shown row fills the variables, but the user may have typed another number since. */
const shownValue = (state: AppStateRecord, name: string): string | null =>
  variableValue(state, name) || cellOf(state, state.dataImport.selectedRow, name);

/** Copies of the label whose values the state's variables hold. */
export const copiesForValues = (copies: unknown, state: AppStateRecord): number =>
  copiesFrom(copies, valuesLocale(state), (name) => variableValue(state, name));

const copiesFrom = (copies: unknown, locale: string, read: (name: string) => string | null): number => {
  const written = countIn(copies, locale);
  if (written !== null && written >= 1) return written;
  const name = oneVariableFromString(copies);
  if (name === null) return 0;
  const value = read(name);
  return countIn(value, locale) ?? Number(convertTruthyShowHideStringToBoolean(value));
};

const countIn = (value: unknown, locale: string): number | null => {
  const { value: count, refused } = readCount(value, locale);
  if (refused !== undefined) throw new NotPrintable(refused);
  return count;
};

const cellOf = (state: AppStateRecord, row: number, column: string): string | null => {
  const { dataImport } = state;
  const cells = dataImport.data[row];
  const text = cells && Object.hasOwn(cells, column) ? (cells[column] ?? null) : null;
  const locale = text && localeOfCell(text, column, dataImport, valuesLocale(state));
  return locale ? clearNumbersOf(text, locale) : text;
};

const variableValue = (state: AppStateRecord, name: string): string | null => {
  const variable = variableMeantBy(name, state.canvasRecord.present.variables);
  if (!variable) return null;
  const text = multipassVariableValueMap(state)[variableRecordToCompoundName(variable)] ?? null;
  return text === rawVariableValue(variable) ? withClearNumbers(text, variable, state) : text;
};
