import { request } from '../../messages/window/messages';
import { isLoading } from '../../model/busy';
import type { AppThunk, Store } from '../../model/store';
import { hasUnsavedData, isDesignChanged, windowTitle } from '../record/unsavedChanges';

let saves = 0;

/** A window that is closed meanwhile waits: a design that was saved for the first time is to be found at Home. */
export const keepOpenWhile =
  <Result>(save: AppThunk<Promise<Result>>): AppThunk<Promise<Result>> =>
  async (dispatch) => {
    saves++;
    try {
      return await dispatch(save);
    } finally {
      saves--;
      await dispatch(updatedSavedWindowState());
    }
  };

/** Tells the main process the window's title and whether closing it would lose work. */
export const updatedSavedWindowState = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const state = getState();
  try {
    // While its design loads, the window has the title that it opened with.
    const title = isLoading(state) ? undefined : windowTitle(state);
    const isMereCopy = state.saved?.path === '' && !isDesignChanged(state);
    await request('windowMeta', { unsaved: saves > 0 || hasUnsavedData(state), isMereCopy, title });
  } catch (error) {
    console.error('updatedSavedWindowState:', error);
  }
};

/** What is being typed counts as a change at once: the window may be closed before it is stored. */
export const tellOfTyping = ({ dispatch, getState, subscribe }: Store): void => {
  let wasTyping = false;
  subscribe(() => {
    const isTyping = Object.keys(getState().form).length > 0;
    if (isTyping === wasTyping) return;
    wasTyping = isTyping;
    void dispatch(updatedSavedWindowState());
  });
};
