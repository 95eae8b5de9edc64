import type { AppThunk } from '../model/store';
import { request } from '../shell/messages/window/messages';
import { hasUnsavedData, windowTitle } from './unsavedChanges';

/** Tells the main process the window's title and whether closing it would lose work. */
export const updatedSavedWindowState = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const state = getState();
  try {
    await request('windowMeta', { unsaved: hasUnsavedData(state), title: windowTitle(state) });
  } catch (error) {
    console.error('updatedSavedWindowState:', error);
  }
};
