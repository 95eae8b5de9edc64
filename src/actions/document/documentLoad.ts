import { request } from '../../messages/window/messages';
import { isLoading } from '../../model/busy';
import { changeOpenFile, getOpenFile } from '../../model/openFile';
import type { AppThunk, Store } from '../../model/store';
import { openPath } from './openSave';

// A window opens one design in its life. Remote commands wait until that has ended.

/** Opens the window's design, as `openPath` does, and reports its progress to the main process. */
export const openWindowDesign =
  (path: string, isUserFile = true, folder: string | null = null): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (getOpenFile().isSettled !== null) {
      console.warn(`openWindowDesign ignores ${path}: this window has its design`);
      return;
    }
    changeOpenFile({ isSettled: false });
    const report = (lifecycle: 'DESIGN_LOAD' | 'DESIGN_SETTLE') =>
      request('lifecycleStatus', { lifecycle, message: path }).catch((error) =>
        console.error(`openWindowDesign ${lifecycle}:`, error),
      );
    void report('DESIGN_LOAD');
    try {
      await dispatch(openPath(path, isUserFile, folder));
    } finally {
      changeOpenFile({ isSettled: true });
      void report('DESIGN_SETTLE');
    }
  };

/** Resolves once the window shows what it was opened with. */
export const designLoaded = ({ getState, subscribe }: Store): Promise<void> =>
  new Promise((done) => {
    const check = () => {
      if (isLoading(getState())) return;
      unsubscribe();
      done();
    };
    const unsubscribe = subscribe(check);
    check();
  });
