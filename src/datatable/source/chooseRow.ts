import { loadImportedVariableRow } from '../../actions/data/dataImport';
import type { AppThunk } from '../../model/store';
import { registerPendingOperation } from '../../printjobs/readiness';

/** Shows a data row on the label. A print that follows at once, as after a barcode scan, waits for it. */
export const chooseRow =
  (index: number): AppThunk =>
  (dispatch) =>
    registerPendingOperation(dispatch(loadImportedVariableRow(index)));
