import { resolveVariableStateForRow } from '../actions/variables/variableValues';
import { convertTruthyShowHideStringToBoolean } from '../lib/booleanWords';
import { wait } from '../lib/promises';
import { appStateWithCanvas } from '../model/designFile';
import type { AppStateRecord } from '../model/records';
import { oneVariableFromString, variableRecordToCompoundName } from '../model/references';
import { multipassVariableValueMap } from '../variables/valueMap';
import { NotPrintable } from './plan';

// How often labels print. Copies and sets are numbers, or texts such as "3" or "{QTY}".

/** How often the whole selection prints: at least once. */
export const resolveSets = (sets: unknown, state: AppStateRecord): number => {
  if (typeof sets === 'number') return Math.max(1, Math.floor(sets) || 1);
  const written = wholeNumber(sets);
  if (written !== null && written >= 1) return written;
  const name = oneVariableFromString(sets);
  if (name === null) return 1;
  return Math.max(1, wholeNumber(shownValue(state, name)) ?? 1);
};

/** How long the window may stand still while copies are worked out. */
const PAUSE_AFTER_MS = 50;

/** Copies of the label of each data row. A script may work them out, which takes its time with thousands of rows. */
export const copiesForRows = async (
  copies: unknown,
  rows: readonly number[],
  state: AppStateRecord,
): Promise<ReadonlyMap<number, number>> => {
  const amounts = new Map<number, number>();
  let paused = performance.now();
  for (const row of new Set(rows)) {
    amounts.set(row, copiesForRow(copies, row, state));
    if (performance.now() - paused < PAUSE_AFTER_MS) continue;
    await wait(0);
    paused = performance.now();
  }
  return amounts;
};

/** -1 is the data as the window shows it. */
const copiesForRow = (copies: unknown, row: number, state: AppStateRecord): number =>
  copiesFrom(copies, (name) =>
    row < 0
      ? shownValue(state, name)
      : (cellOf(state, row, name) ?? variableValue(stateForRow(state, row), name)),
  );

/** The shown row fills the variables, but the user may have typed another number since. */
const shownValue = (state: AppStateRecord, name: string): string | null =>
  variableValue(state, name) || cellOf(state, state.dataImport.selectedRow, name);

/** Copies of the label whose values the state's variables hold. */
export const copiesForValues = (copies: unknown, state: AppStateRecord): number =>
  copiesFrom(copies, (name) => variableValue(state, name));

const copiesFrom = (copies: unknown, read: (name: string) => string | null): number => {
  if (typeof copies === 'number') return copies;
  const written = wholeNumber(copies);
  if (written !== null && written >= 1) return written;
  const name = oneVariableFromString(copies);
  if (name === null) return 0;
  const value = read(name);
  const count = wholeNumber(value);
  return count !== null && count >= 0 ? count : Number(convertTruthyShowHideStringToBoolean(value));
};

/** The state with a data row selected and its values in the variables. */
export const stateForRow = (state: AppStateRecord, row: number): AppStateRecord => {
  const selected = { ...state, dataImport: { ...state.dataImport, selectedRow: row } };
  return appStateWithCanvas(selected, resolveVariableStateForRow(selected, row));
};

/** The whole number that a text begins with, as "12 pieces" does. */
const wholeNumber = (text: unknown): number | null => {
  // Two labels for the one, two thousand for the other.
  const [unclear] = /^\s*\d{1,3}(,\d{3})+(?!\d)/.exec(String(text ?? '')) ?? [];
  if (unclear)
    throw new NotPrintable(
      `"${unclear.trim()}" is no clear number of labels. Please write it without a comma.`,
    );
  const number = Number.parseInt(String(text ?? ''), 10);
  return Number.isNaN(number) ? null : number;
};

const cellOf = ({ dataImport }: AppStateRecord, row: number, column: string): string | null => {
  const cells = dataImport.data[row];
  return cells && Object.hasOwn(cells, column) ? (cells[column] ?? null) : null;
};

export const variableValue = (state: AppStateRecord, reference: string): string | null => {
  const variable = state.canvasRecord.present.variables.find(
    (candidate) => candidate.name === reference || variableRecordToCompoundName(candidate) === reference,
  );
  return variable ? (multipassVariableValueMap(state)[variableRecordToCompoundName(variable)] ?? null) : null;
};
