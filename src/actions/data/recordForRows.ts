import { PRINTER_COPIES, PRINTER_SETS } from '../../model/constants';
import { appStateWithCanvas } from '../../model/designFile';
import {
  type AppStateRecord,
  type CanvasRecord,
  type ImportRecord,
  VariableRecord,
} from '../../model/records';
import { variableMetaForCompoundName } from '../../model/references';
import { isSetUp, resolveObjectsToVariables } from '../../model/variableUpkeep';
import { movedRows } from '../../variables/movedRows';
import { notesOf } from '../record/stepNotes';
import { resolveVariableStateForRow } from '../variables/variableValues';

/** The canvas record that fits the imported rows: each column is a variable, and they hold the selected row. */
export const recordForRows = (state: AppStateRecord): CanvasRecord => {
  const { header, selectedRow } = state.dataImport;
  const { printerConfig } = state.labelConfig;
  const columns = columnsOf(state);
  const record = withColumns(state.canvasRecord.present, header);
  const resolved = resolveObjectsToVariables(
    record,
    header,
    printerConfig[PRINTER_COPIES],
    printerConfig[PRINTER_SETS],
  );
  // A column takes its variable along, unless the label shows it or somebody has set it up.
  const variables = resolved.variables.filter(
    (variable) => variable.dataBacked || variable.inUse || !columns.has(variable.name) || isSetUp(variable),
  );
  return resolveVariableStateForRow(appStateWithCanvas(state, { ...resolved, variables }), selectedRow);
};

/** The present record. After undo its variables may have to take the row as it is now. */
export const recordAfterUndo = (state: AppStateRecord): CanvasRecord => {
  const { marker, present } = state.canvasRecord;
  return notesOf(marker).isOutdated ? recordForChangedRows(state) : present;
};

const withColumns = (record: CanvasRecord, header: readonly string[]): CanvasRecord => {
  const variables = new Map(record.variables.map((variable) => [variable.name, variable]));
  for (const column of header) {
    const meta = variableMetaForCompoundName(column);
    if (!meta || variables.has(meta.displayName)) continue;
    const { displayName: name, kind, defaultConfig: config } = meta;
    variables.set(name, VariableRecord({ name, kind, config, value: '' }));
  }
  return { ...record, variables: [...variables.values()] };
};

/**
 * The same for other rows. A variable of the label whose column is gone holds nothing: the value of an earlier row would
 * print on all labels.
 */
export const recordForChangedRows = (state: AppStateRecord): CanvasRecord => {
  const columns = columnsOf(state);
  const record = recordForRows(state);
  const variables = record.variables.map((variable) =>
    variable.dataBacked || !columns.has(variable.name) ? variable : { ...variable, value: '' },
  );
  return { ...record, variables };
};

const columnsOf = ({ canvasRecord }: AppStateRecord): ReadonlySet<string> =>
  new Set(canvasRecord.present.variables.filter(({ dataBacked }) => dataBacked).map(({ name }) => name));

/**
 * The record of rows that were read anew, with what was typed over the shown row: it stays until the source says something
 * else there, and while the label shows the same row.
 */
export const withTypedValues = (
  record: CanvasRecord,
  before: AppStateRecord,
  dataImport: ImportRecord,
): CanvasRecord => {
  const { selectedRow } = before.dataImport;
  const isSameRow = movedRows(before.dataImport, dataImport)[selectedRow] === dataImport.selectedRow;
  return isSameRow ? withTypedInRow(record, before) : record;
};

/** The same where the shown row is known to be the one before. */
export const withTypedInRow = (record: CanvasRecord, before: AppStateRecord): CanvasRecord => {
  const { selectedRow } = before.dataImport;
  const ofRow = new Map(
    resolveVariableStateForRow(before, selectedRow).variables.map((entry) => [entry.name, entry.value]),
  );
  const typed = new Map(
    before.canvasRecord.present.variables
      .filter(({ name, value, dataBacked }) => dataBacked && value !== ofRow.get(name))
      .map(({ name, value }) => [name, value]),
  );
  if (typed.size === 0) return record;
  const variables = record.variables.map((variable) => {
    const { name, value, dataBacked } = variable;
    const stays = dataBacked && typed.has(name) && value === ofRow.get(name);
    return stays ? { ...variable, value: typed.get(name) } : variable;
  });
  return { ...record, variables };
};
