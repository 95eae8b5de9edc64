import { SUPPORT_EMAIL } from '../../lib/identity';
import type { CanvasRecord, ImportRecord } from '../../model/records';
import { type AppThunk, DATA_IMPORT_UPDATE } from '../../model/store';
import { updateCanvasRecord } from '../record/canvasRecord';
import { resolveVariableStateForRow } from '../variables/variableValues';
import { showErrorBox } from '../window/windowDialogs';

export const updateDataImport = (dataImport: ImportRecord) => DATA_IMPORT_UPDATE({ dataImport });

/** Makes a data row the selected one and gives the variables its values. */
export const loadImportedVariableRow =
  (row: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    let record: CanvasRecord;
    try {
      record = resolveVariableStateForRow(getState(), row);
    } catch (error) {
      await showErrorBox(`Oops! Please report this error to ${SUPPORT_EMAIL}`, (error as Error).message);
      return;
    }
    dispatch(updateDataImport({ ...getState().dataImport, selectedRow: row }));
    await dispatch(updateCanvasRecord(record));
  };
