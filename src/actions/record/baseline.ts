import { layoutInFile } from '../../model/designPrinter';
import { type AppThunk, SAVED_UPDATE } from '../../model/store';
import { updatedSavedWindowState } from '../window/windowMeta';
import { isDesignChanged } from './unsavedChanges';

/** Has the window compare with what it holds now. */
export const takeAsBaseline =
  ({ isOfChosenPrinter = false }: Circumstances = {}): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const { saved, labelConfig, canvasRecord, printLog, dataImport } = getState();
    if (saved) {
      const inFile = isOfChosenPrinter ? layoutInFile(saved) : saved.inFile;
      // What its variables hold is of these rows.
      const { data, corrections, selectedRow } = dataImport;
      const rows = { ...saved.dataImport, data, corrections, selectedRow };
      const design = { labelConfig, canvasRecord: canvasRecord.present, dataImport: rows, printLog };
      dispatch(SAVED_UPDATE({ record: { ...saved, ...design, inFile } }));
    }
    return dispatch(updatedSavedWindowState());
  };

interface Circumstances {
  /** The label has adapted to a printer that the user tries: the design's file still has the other one. */
  readonly isOfChosenPrinter?: boolean;
}

/**
 * Runs what stores something that is no work of the user's, such as a size that the printer reports: a design
 * that counted as unchanged still does. What it stores must be stored before it first waits.
 */
export const withoutCounting =
  <Result>(store: AppThunk<Result>, circumstances?: Circumstances): AppThunk<Result> =>
  (dispatch, getState) => {
    const wasUnchanged = !isDesignChanged(getState());
    const result = dispatch(store);
    if (wasUnchanged && isDesignChanged(getState())) void dispatch(takeAsBaseline(circumstances));
    return result;
  };
