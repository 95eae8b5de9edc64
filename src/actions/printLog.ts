/*
 * Puts the print log's settings into the store, with the filename passed through safeLogFilename,
 * and then updates the saved window state.
 */
import type { PrintLogRecord } from '../model/records';
import { type AppThunk, PRINT_LOG_UPDATE } from '../model/store';
import { safeLogFilename } from './loadedDesign';
import { updatedSavedWindowState } from './windowMeta';

export const updatePrintLog =
  (printLog: PrintLogRecord): AppThunk<Promise<void>> =>
  (dispatch) => {
    dispatch(PRINT_LOG_UPDATE({ printLog: { ...printLog, filename: safeLogFilename(printLog.filename) } }));
    // The store already holds the new settings here.
    return dispatch(updatedSavedWindowState());
  };
