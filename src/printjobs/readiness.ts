import type { AppThunk } from '../model/store';
import { storePendingChanges } from '../widgets/form/forms';

const pendingOperations = new Set<Promise<unknown>>();

/** Prints wait until the operation has settled, whatever its outcome. */
export const registerPendingOperation = (operation: Promise<unknown>): void => {
  const settled = () => void pendingOperations.delete(operation);
  pendingOperations.add(operation);
  operation.then(settled, settled);
};

/**
 * A print uses what is stored: stores what was typed, and waits for all that a print must wait for. Answers false
 * when something typed could not be stored.
 */
export const awaitPrintReadiness = (): AppThunk<Promise<boolean>> => async (dispatch) => {
  const isStored = await dispatch(storePendingChanges());
  await Promise.allSettled(pendingOperations);
  return isStored;
};
