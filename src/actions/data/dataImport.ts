import { isFileSource, isSameList, RESOURCE_FILENAME_INTEGRATION } from '../../import/dataSource';
import { spreadsheetPage } from '../../import/onlineServices';
import { SUPPORT_EMAIL } from '../../lib/identity';
import { isEqual } from '../../lib/values';
import { request } from '../../messages/window/messages';
import { PRINTER_ROWS, PRINTER_ROWS_CHOSEN } from '../../model/constants';
import {
  type AppStateRecord,
  type CanvasRecord,
  ImportRecord,
  type LabelConfigRecord,
} from '../../model/records';
import { type AppThunk, DATA_IMPORT_UPDATE } from '../../model/store';
import { movedRows } from '../../variables/movedRows';
import { storePendingChanges } from '../../widgets/form/forms';
import { updateLabelConfig } from '../label/label';
import { withoutCounting } from '../record/baseline';
import { updateCanvasRecord } from '../record/canvasRecord';
import { noteOfStep, stepsOf, withCompanion } from '../record/stepNotes';
import { inBurst } from '../undo';
import { showErrorBox } from '../window/windowDialogs';
import { updatedSavedWindowState } from '../window/windowMeta';
import { chosenRowsNow, isForAnyList, noteGoneRows } from './chosenRows';
import { recordForChangedRows, recordForRows, withTypedValues } from './recordForRows';
import { columnsLostBy } from './shownColumns';

export const updateDataImport = (dataImport: ImportRecord) => DATA_IMPORT_UPDATE({ dataImport });

/** Changes some fields of the import record. */
export const changeDataImport =
  (changes: Partial<ImportRecord>): AppThunk =>
  (dispatch, getState) => {
    dispatch(updateDataImport({ ...getState().dataImport, ...changes }));
  };

/** The same for what the user sets up for the design. */
const chooseDataImport =
  (changes: Partial<ImportRecord>): AppThunk<Promise<void>> =>
  (dispatch) => {
    dispatch(changeDataImport(changes));
    return dispatch(updatedSavedWindowState());
  };

export const setAutoImport = (autoImport: boolean) => chooseDataImport({ autoImport });
export const setBatchPath = (batchPath: string | null) => chooseDataImport({ batchPath });
export const setMatchFromStart = (matchFromStart: boolean) => changeDataImport({ matchFromStart });
export const setCaseSensitive = (caseSensitive: boolean) => changeDataImport({ caseSensitive });
export const setSort = (sortField: string | null, sortDir: 'asc' | 'desc' | null) =>
  changeDataImport({ sortField, sortDir });
/** Opens or closes the row selector. */
export const selectImportData = (selecting: boolean) => changeDataImport({ selecting });

/** Opens or closes the table editor. The rows of an integration are edited where they come from. */
export const editImportData =
  (editing: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { dataImport, integrations } = getState();
    const { resource, config } = dataImport.dataSource ?? {};
    const client = config?.integrationClient;
    if (editing && resource === RESOURCE_FILENAME_INTEGRATION && client?.id in integrations) {
      const { spreadsheetId } = client.reference ?? {};
      if (spreadsheetId) await request('openLink', spreadsheetPage(spreadsheetId));
      return;
    }
    dispatch(changeDataImport({ editing }));
  };

/** Changes the rows, and with them what the variables hold, as one step for undo, which returns to `before`. */
export const storeRows =
  (
    changed: Partial<ImportRecord>,
    recordFor: (state: AppStateRecord, stateBefore: AppStateRecord) => CanvasRecord = recordForRows,
    before?: ImportRecord,
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const state = getState();
    const changes = withLostColumns(changed, state);
    const dataImport = { ...state.dataImport, ...changes };
    const record = recordFor({ ...state, dataImport }, state);
    const labelConfig = labelForRows(state, changes);
    const companion = {
      undo: restoreRows(before ?? state.dataImport, changes, state.labelConfig),
      redo: restoreRows(dataImport, changes, labelConfig),
    };
    dispatch(updateDataImport(dataImport));
    if (labelConfig !== state.labelConfig) dispatch(updateLabelConfig(labelConfig));
    await dispatch(withCompanion(companion, updateCanvasRecord(record)));
  };

/** Rows that changed by themselves are no work of the user's: there is nothing to undo, and nothing to save. */
export const storeChangedRows =
  (changed: Partial<ImportRecord>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const state = getState();
    const changes = withLostColumns(changed, state);
    const dataImport = { ...state.dataImport, ...changes };
    const record = withTypedValues(recordForChangedRows({ ...state, dataImport }), state, dataImport);
    const labelConfig = labelForRows(state, changes);
    for (const step of stepsOf(state.canvasRecord)) noteOfStep(step, { isOutdated: true });
    await dispatch(
      withoutCounting(() => {
        dispatch(updateDataImport(dataImport));
        if (labelConfig !== state.labelConfig) dispatch(updateLabelConfig(labelConfig));
        return dispatch(updateCanvasRecord(record, 'minor'));
      }),
    );
  };

const withLostColumns = (changes: Partial<ImportRecord>, state: AppStateRecord): Partial<ImportRecord> => {
  const { dataSource } = { ...state.dataImport, ...changes };
  if (!changes.header) return changes;
  return { ...changes, lostColumns: isFileSource(dataSource) ? columnsLostBy(state, changes.header) : [] };
};

/** Rows that take other places take the choice of those to print along. */
const labelForRows = (
  { dataImport: before, labelConfig }: AppStateRecord,
  changes: Partial<ImportRecord>,
): LabelConfigRecord => {
  if (!changes.data || changes.selectedRow === undefined) return labelConfig;
  const after = { ...before, ...changes };
  const { label, gone } = chosenRowsNow(labelConfig, before, after);
  // Whoever takes another list, or deletes rows, knows it.
  if (isFileSource(after.dataSource) && isSameList(before.dataSource, after.dataSource))
    noteGoneRows(before, gone);
  return label;
};

/** What undo takes back. Open dialogs, watched folders and options stay as they are. */
const CONTENT = [
  'header',
  'data',
  'corrections',
  'lostColumns',
  'dataSource',
  'selectedRow',
  'timestamp',
  'renderUid',
] as const;

const restoreRows =
  (record: ImportRecord, changes: Partial<ImportRecord>, label: LabelConfigRecord): AppThunk =>
  (dispatch, getState) => {
    const { dataImport, labelConfig } = getState();
    if (changes.data && changes.selectedRow !== undefined && !isForAnyList(labelConfig)) {
      const printerConfig = { ...labelConfig.printerConfig };
      for (const key of [PRINTER_ROWS, PRINTER_ROWS_CHOSEN]) printerConfig[key] = label.printerConfig[key];
      if (!isEqual(printerConfig, labelConfig.printerConfig))
        dispatch(updateLabelConfig({ ...labelConfig, printerConfig }));
    }
    const changed = CONTENT.filter((field) => field in changes).map((field) => [field, record[field]]);
    // Edits end with the import that they were made in.
    const isOver = !('dataSource' in changes) && dataImport.dataSource !== record.dataSource;
    const restored: ImportRecord = { ...dataImport, ...(isOver ? {} : Object.fromEntries(changed)) };
    // The list may have been read anew since.
    const meant = 'selectedRow' in changes ? record : dataImport;
    const place = movedRows(meant, restored)[meant.selectedRow] ?? -1;
    const selectedRow = place === -1 ? meant.selectedRow : place;
    dispatch(
      updateDataImport({
        ...restored,
        selectedRow: Math.min(selectedRow, restored.data.length - 1),
        // There is nothing left to edit where the table itself was taken back.
        editing: restored.editing && restored.dataSource !== null,
      }),
    );
  };

/** What undo of the newest step returns to, which may have gone through many rows. */
let rowsBefore: ImportRecord;

/** Whoever looks through the rows takes one step: ten would push all work out of the history. */
const storeChosenRow = (selectedRow: number): AppThunk<Promise<void>> =>
  inBurst(
    'choose rows',
    (isFirst) => (dispatch, getState) => {
      if (isFirst) rowsBefore = getState().dataImport;
      return dispatch(storeRows({ selectedRow }, recordForRows, rowsBefore));
    },
    Number.POSITIVE_INFINITY,
  );

/** Makes a data row the selected one and gives the variables its values. */
export const loadImportedVariableRow =
  (selectedRow: number): AppThunk<Promise<void>> =>
  async (dispatch) => {
    try {
      // What was typed a moment ago belongs to the row that was shown then.
      await dispatch(storePendingChanges());
      await dispatch(storeChosenRow(selectedRow));
    } catch (error) {
      await showErrorBox(`Oops! Please report this error to ${SUPPORT_EMAIL}`, (error as Error).message);
    }
  };

/** Forgets the rows and where they came from, the row on the label included. */
export const clearImportData = (): AppThunk<Promise<void>> => (dispatch, getState) =>
  dispatch(storeRows(ImportRecord({ batchPath: getState().dataImport.batchPath }), recordForChangedRows));
