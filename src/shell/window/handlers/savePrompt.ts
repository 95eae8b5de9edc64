import { finishChanges } from '../../../actions/document/finishChanges';
import { runningSave } from '../../../actions/document/save';
import { showUnsavedChangesDialog } from '../../../actions/document/unsavedDialog';
import { hasUnsavedData } from '../../../actions/record/unsavedChanges';
import { forceCloseWindow } from '../../../actions/window/windowDialogs';
import { notify } from '../../../messages/window/messages';
import type { AppThunk, Store } from '../../../model/store';
import { endPrinting } from '../../../printjobs/closing';

/** What the close button does: the window closes once its prints and its unsaved changes are settled. */
export const savePrompt = ({ dispatch }: Store): (() => Promise<unknown>) => {
  let isAsking = false;
  return async () => {
    // The close button may be pressed again while the question is open.
    if (isAsking) return;
    isAsking = true;
    try {
      if ((await dispatch(endPrinting())) && (await dispatch(endChanges()))) await forceCloseWindow();
      else notify('quitCancelled');
    } catch (error) {
      notify('quitCancelled');
      throw error;
    } finally {
      isAsking = false;
    }
  };
};

/** Asks about unsaved changes. Answers whether the window may close. */
const endChanges = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  // Who saves and closes in one go isn't asked.
  await runningSave();
  await dispatch(finishChanges({ isUrgent: true }));
  return !hasUnsavedData(getState()) || (await dispatch(showUnsavedChangesDialog())) !== 'kept';
};
