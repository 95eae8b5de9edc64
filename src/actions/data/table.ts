import { dataSourceRecordForTable, isFileSource, RESOURCE_TABLE } from '../../import/dataSource';
import type { AppStateRecord, ImportRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import {
  isCounter,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_KV,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_SYS,
} from '../../model/variableKinds';
import { correctionsAfter, emptyRow } from '../../variables/corrections';
import { shownRowNow } from './chosenRows';
import { storeRows } from './dataImport';
import { recordForRows, withTypedInRow, withTypedValues } from './recordForRows';

// The table in the design itself, and edits of the design's copy of imported rows. Each action is one step for undo.

type Row = ImportRecord['data'][number];

const KINDS_WITHOUT_COLUMN: readonly (string | null)[] = [
  KIND_PREFIX_SYS,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_KV,
];

/** Begins a table with the design's variables as columns and their values as its row, and opens it. */
export const setupNewTable = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { dataImport, canvasRecord } = getState();
  if (dataImport.dataSource) {
    console.warn('not setting up new table because dataSource in use');
    return;
  }
  const variables = canvasRecord.present.variablesCached.filter(
    // A row would give its labels the same serial number each time.
    (variable) => !KINDS_WITHOUT_COLUMN.includes(variable.kind) && !isCounter(variable),
  );
  const row = Object.fromEntries(variables.map(({ name, value }) => [name, String(value ?? '')]));
  await dispatch(
    storeRows({
      dataSource: dataSourceRecordForTable(),
      editing: true,
      header: Object.keys(row),
      data: variables.length > 0 ? [row] : [],
      // The label shows what is typed there from the first letter on.
      selectedRow: variables.length > 0 ? 0 : -1,
    }),
  );
};

export const addColumnToTable = (name: string) =>
  changeTable(({ header, data }) => {
    if (header.includes(name)) {
      console.warn('header already exists');
      return null;
    }
    return { header: [...header, name], data: data.map((row) => ({ ...row, [name]: '' })) };
  });

export const addRowToTable = () => changeTable(({ header, data }) => ({ data: [...data, emptyRow(header)] }));

export const deleteRowInTable = (index: number) =>
  changeTable(({ data }) => ({ data: data.toSpliced(index, 1) }));

export const removeEmptyRows = () =>
  changeTable(({ data }) => ({ data: data.filter((row) => Object.values(row).some(Boolean)) }));

export const deleteColumnInTable = (name: string) =>
  changeTable(({ header, data }) => {
    const left = header.filter((column) => column !== name);
    return { header: left, data: data.map((row) => withColumns(row, left)) };
  });

// Who edits the table changes what it says, and nothing that was typed over the shown row.

const recordForTable = (state: AppStateRecord, before: AppStateRecord) =>
  withTypedValues(recordForRows(state), before, state.dataImport);

/** Each row stays in its place, whatever its cells say. */
const recordForCells = (state: AppStateRecord, before: AppStateRecord) =>
  withTypedInRow(recordForRows(state), before);

interface TableChange {
  readonly header?: readonly string[];
  readonly data: readonly Row[];
}

/** A table with columns always has a row to type in. */
const changeTable =
  (change: (table: ImportRecord) => TableChange | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { dataImport } = getState();
    if (dataImport.dataSource?.resource !== RESOURCE_TABLE) {
      console.warn('dataSource not a table');
      return;
    }
    const changed = change(dataImport);
    if (!changed) return;
    const { header = dataImport.header } = changed;
    const rows = changed.data.length > 0 ? changed.data : [emptyRow(header)];
    const data = header.length > 0 ? rows : [];
    const shown = shownRowNow(dataImport, { header, data });
    const selectedRow = Math.min(Math.max(shown, 0), data.length - 1);
    await dispatch(storeRows({ header, data, renderUid: crypto.randomUUID(), selectedRow }, recordForTable));
  };

export interface CellChange {
  /** Of the row, from 0. Rows that are missing up to there are added. */
  readonly index: number;
  readonly header: string;
  readonly value: string;
}

/** Changes one cell of any rows, imported ones too. */
export const updateImportedData = (change: CellChange) => updateImportedCells([change]);

/** Changes many cells at once, as a pasted block does. */
export const updateImportedCells =
  (changes: readonly CellChange[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { dataImport } = getState();
    const { header, data, dataSource } = dataImport;
    const corrections = isFileSource(dataSource) ? correctionsAfter(dataImport, changes) : [];
    const rows = [...data];
    for (const { index, header: column, value } of changes) {
      while (rows.length <= index) rows.push(emptyRow(header));
      rows[index] = { ...emptyRow(header), ...rows[index], [column]: value };
    }
    await dispatch(storeRows({ data: rows, renderUid: crypto.randomUUID(), corrections }, recordForCells));
  };

export const reorderColumns =
  (header: readonly string[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { data } = getState().dataImport;
    await dispatch(storeRows({ header, data: data.map((row) => withColumns(row, header)) }, recordForCells));
  };

const withColumns = (row: Row, header: readonly string[]): Row =>
  Object.fromEntries(header.flatMap((name) => (Object.hasOwn(row, name) ? [[name, row[name]!]] : [])));
