import { wait } from '../../lib/promises';
import { isBusy, isLoading } from '../../model/busy';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { storePendingChanges } from '../../widgets/form/forms';
import { labelChangesEnded } from '../label/label';
import { pendingOperationsEnded } from '../window/pendingOperations';

/** What is left undone: something typed can't be stored, or the window works on. */
export type Unfinished = 'unstored' | 'busy';

interface Need {
  /** Nobody at the window asks for it: who is typing there has not finished. */
  readonly isUnattended?: boolean;
  /** For what must go on: rows that never come hold it up no longer. */
  readonly isUrgent?: boolean;
}

const LOAD_LOOK_MS = 50;
const LOOK_MS = 250;
const LOOKS = 9;
const URGENT_MS = 5000;

/**
 * The one way to learn whether the design is what was asked for until now: stores what was typed, waits for all that is
 * under way, and answers null once all of it is stored and drawn.
 */
export const finishChanges =
  ({ isUnattended = false, isUrgent = false }: Need = {}): AppThunk<Promise<Unfinished | null>> =>
  async (dispatch, getState) => {
    // A load takes the time that it takes, and ends.
    while (isLoading(getState())) await wait(LOAD_LOOK_MS);
    const finish = async (): Promise<Unfinished | null> => {
      for (let left = LOOKS - 1; ; left--) {
        if (!(await dispatch(storeTyped(isUnattended)))) return 'unstored';
        await labelChangesEnded();
        await pendingOperationsEnded();
        await CanvasManager.getUserInstance().built();
        if (!isBusy(getState())) return null;
        if (left === 0) return 'busy';
        await wait(LOOK_MS);
      }
    };
    const late = async (): Promise<Unfinished> => {
      await wait(URGENT_MS);
      return 'busy';
    };
    return isUrgent ? Promise.race([finish(), late()]) : finish();
  };

const storeTyped =
  (isUnattended: boolean): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    try {
      return await dispatch(storePendingChanges({ isUnattended }));
    } catch (error) {
      console.error('finishChanges:', error);
      return false;
    }
  };
