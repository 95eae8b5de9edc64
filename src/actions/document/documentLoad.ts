import { request } from '../../messages/window/messages';
import { isLoading } from '../../model/busy';
import type { AppThunk, Store } from '../../model/store';
import { openPath } from './openSave';

// A window opens one design in its life. Remote commands wait until that has ended.

/** null: nothing has been opened; false: a design is opening; true: that ended, well or badly. */
let settled: boolean | null = null;

export const hasSettledDocumentLoad = (): boolean | null => settled;

export const settleDocumentLoad = (): void => {
  settled = true;
};

/** Opens the window's design, or an untitled copy of the file, and reports its progress to the main process. */
export const openWindowDesign =
  (path: string, isUserFile = true): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (settled !== null) {
      console.warn(`openWindowDesign ignores ${path}: this window has its design`);
      return;
    }
    settled = false;
    const report = (lifecycle: 'DESIGN_LOAD' | 'DESIGN_SETTLE') =>
      request('lifecycleStatus', { lifecycle, message: path }).catch((error) =>
        console.error(`openWindowDesign ${lifecycle}:`, error),
      );
    void report('DESIGN_LOAD');
    try {
      await dispatch(openPath(path, isUserFile));
    } finally {
      settled = true;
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
