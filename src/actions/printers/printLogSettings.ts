import { PrintLogFormatJS } from '../../model/constants';
import type { PrintLogRecord } from '../../model/records';
import { type AppThunk, PRINT_LOG_UPDATE } from '../../model/store';
import { pathToStore } from '../data/dataFilePath';
import { registerPendingOperation } from '../window/pendingOperations';
import { updatedSavedWindowState } from '../window/windowMeta';

export const updatePrintLog =
  (printLog: PrintLogRecord): AppThunk<Promise<void>> =>
  (dispatch) => {
    dispatch(PRINT_LOG_UPDATE({ printLog }));
    return dispatch(updatedSavedWindowState());
  };

const change =
  (fields: Partial<PrintLogRecord>): AppThunk<Promise<void>> =>
  (dispatch, getState) =>
    dispatch(updatePrintLog({ ...getState().printLog, ...fields }));

export const enablePrintLog = (enabled: boolean) => change({ enabled });
export const setEditPrintLog = (editing: boolean) => change({ editing });
/** A folder that the design reaches from its own is the same on each computer that shares both. */
export const setPrintLogPath =
  (path: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stored = await registerPendingOperation(pathToStore(path, getState().saved?.path));
    return dispatch(change({ path: stored }));
  };
export const setPrintLogFilename = (filename: string) => change({ filename });
export const setPrintLogJS = (js: string) => change({ js: js || null });

// biome-ignore lint/suspicious/noTemplateCurlyInString: the script evaluates it
const DefaultPrintLogScript = 'context.result = `Printed on ${context.date}...`;';

/** A script of the user's own begins with one that works, and outlives a look at the fixed format. */
export const setPrintLogFormat =
  (format: string): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const js = getState().printLog.js ?? (format === PrintLogFormatJS ? DefaultPrintLogScript : null);
    return dispatch(change({ format, js }));
  };
