import { request } from '../../messages/window/messages';
import type { AppThunk } from '../../model/store';
import { showErrorBox } from '../window/windowDialogs';
import { finishChanges } from './finishChanges';
import { savePath } from './openSave';

/** Opens a copy of the window's design, by way of the given new file. */
export const duplicateDesign =
  (path: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    try {
      await dispatch(finishChanges({ isUrgent: true }));
      if (await dispatch(savePath(path, false))) await request('openTemporaryCopy', path);
    } catch (error) {
      await showErrorBox('Design can not be duplicated', (error as Error).message);
    }
  };
