import type { Values } from '../../lib/values';
import { appStateWithCanvas } from '../../model/designFile';
import type { AppStateRecord, CanvasRecord } from '../../model/records';
import { variableRecordToCompoundName } from '../../model/references';
import { KIND_PREFIX_SYS, SYS_ROW, SYS_ROWS } from '../../model/variableKinds';

/** The canvas record with these values, by display name; a null leaves a variable's value as it is. */
export const mergeVariables = (record: CanvasRecord, values: Values): CanvasRecord => ({
  ...record,
  variables: record.variables.map((variable) => {
    const value = Object.hasOwn(values, variable.name) ? values[variable.name] : null;
    return (value ?? null) === null ? variable : { ...variable, value };
  }),
});

/** The state with these values in its variables. */
export const withValues = (state: AppStateRecord, values: Values): AppStateRecord =>
  appStateWithCanvas(state, mergeVariables(state.canvasRecord.present, values));

/** The state with a data row selected and its values in the variables. */
export const stateForRow = (state: AppStateRecord, row: number): AppStateRecord => {
  const selected = { ...state, dataImport: { ...state.dataImport, selectedRow: row } };
  return appStateWithCanvas(selected, resolveVariableStateForRow(selected, row));
};

/** The present canvas record with the values of a data row; without a row, as it is. */
export const resolveVariableStateForRow = (
  { canvasRecord: { present }, dataImport }: AppStateRecord,
  row: number | null,
): CanvasRecord => {
  if (row === null || row < 0) return present;
  const cells = dataImport.data[row];
  if (!cells) {
    console.warn(`selectImportedVariableRow can not select row ${row}`);
    throw new Error(`could not select row ${row}`);
  }
  const cell = (name: string): string | null => (Object.hasOwn(cells, name) ? (cells[name] ?? null) : null);
  // The column's title may name another kind than the label does: DATE:DUE also fills {DUE}.
  const ofOtherKind = (name: string): string | null => {
    const column = dataImport.header.find((title) => title.endsWith(`:${name}`));
    return column === undefined ? null : cell(column);
  };
  const counters: Values = { [SYS_ROW]: String(row + 1), [SYS_ROWS]: String(dataImport.data.length) };
  return {
    ...present,
    variables: present.variables.map((variable) => {
      const { name, kind, dataBacked } = variable;
      const counter = kind === KIND_PREFIX_SYS ? counters[name] : undefined;
      const value =
        cell(variableRecordToCompoundName(variable)) ??
        counter ??
        cell(name) ??
        (dataBacked ? (ofOtherKind(name) ?? '') : null);
      return value === null ? variable : { ...variable, value };
    }),
  };
};
