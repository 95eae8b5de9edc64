import { loadImportedVariableRow } from '../../actions/data/dataImport';
import { registerPendingOperation } from '../../actions/window/pendingOperations';
import type { AppThunk } from '../../model/store';

let loading: number | null = null;

/** Shows a data row on the label. A print that follows at once, as after a barcode scan, waits for it. */
export const chooseRow =
  (index: number): AppThunk =>
  (dispatch) => {
    loading = index;
    const load = dispatch(loadImportedVariableRow(index)).finally(() => {
      if (loading === index) loading = null;
    });
    void registerPendingOperation(load);
  };

/** The row that was chosen, while it is not on the label yet. */
export const rowOnItsWay = (): number | null => loading;
