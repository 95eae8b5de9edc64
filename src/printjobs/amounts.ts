import { resolveVariableStateForRow } from '../actions/variableValues';
import { convertTruthyShowHideStringToBoolean } from '../lib/booleanWords';
import { appStateWithCanvas } from '../model/designFile';
import type { AppStateRecord } from '../model/records';
import { oneVariableFromString, variableRecordToCompoundName } from '../model/references';
import { multipassVariableValueMap } from '../variables/valueMap';

// How often labels print. Copies and sets are numbers, or texts such as "3" or "{QTY}".

/** How often the whole selection prints: at least once. */
export const resolveSets = (sets: unknown, state: AppStateRecord): number => {
  if (typeof sets === 'number') return Math.max(1, Math.floor(sets) || 1);
  const written = wholeNumber(sets);
  if (written !== null && written >= 1) return written;
  const name = oneVariableFromString(sets);
  if (name === null) return 1;
  const row = state.dataImport.selectedRow;
  const column = wholeNumber(cellOf(state, row, name));
  const found = column !== null && column >= 1 ? column : wholeNumber(variableValue(state, name));
  return found !== null && found >= 1 ? found : 1;
};

/** Copies of the label of one data row, -1 being the data as the window shows it. */
export const copiesForRow = (copies: unknown, row: number, state: AppStateRecord): number => {
  if (typeof copies === 'number') return copies;
  const written = wholeNumber(copies);
  if (written !== null && written >= 1) return written;
  const name = oneVariableFromString(copies);
  if (name === null) return 0;
  const shown = row < 0 ? state.dataImport.selectedRow : row;
  const value = cellOf(state, shown, name) ?? variableValue(stateForRow(state, row), name);
  const count = wholeNumber(value);
  return count !== null && count >= 0 ? count : Number(convertTruthyShowHideStringToBoolean(value));
};

/** The whole number that a text begins with, as "12 pieces" does. */
export const wholeNumber = (text: unknown): number | null => {
  const number = Number.parseInt(String(text ?? ''), 10);
  return Number.isNaN(number) ? null : number;
};

const cellOf = ({ dataImport }: AppStateRecord, row: number, column: string): string | null => {
  const cells = dataImport.data[row];
  return cells && Object.hasOwn(cells, column) ? (cells[column] ?? null) : null;
};

const stateForRow = (state: AppStateRecord, row: number): AppStateRecord =>
  row < 0 ? state : appStateWithCanvas(state, resolveVariableStateForRow(state, row));

const variableValue = (state: AppStateRecord, reference: string): string | null => {
  const variable = state.canvasRecord.present.variables.find(
    (candidate) => candidate.name === reference || variableRecordToCompoundName(candidate) === reference,
  );
  return variable ? (multipassVariableValueMap(state)[variableRecordToCompoundName(variable)] ?? null) : null;
};
