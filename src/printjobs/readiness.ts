import { pendingOperationsEnded } from '../actions/window/pendingOperations';
import type { AppThunk } from '../model/store';
import { storePendingChanges } from '../widgets/form/forms';

export { registerPendingOperation } from '../actions/window/pendingOperations';

/**
 * A print uses what is stored: stores what was typed, and waits for all that a print must wait for. Answers false
 * when something typed could not be stored.
 */
export const awaitPrintReadiness =
  (isUnattended = false): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const isStored = await dispatch(storePendingChanges({ isUnattended }));
    await pendingOperationsEnded();
    return isStored;
  };
