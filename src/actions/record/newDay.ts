import { isBusy } from '../../model/busy';
import type { Store } from '../../model/store';
import { updateCanvasRecord } from './canvasRecord';

const LOOK_MS = 5000;

/** A design that stays open over midnight shows the dates that it prints from then on. */
export const followDay = ({ dispatch, getState }: Store): void => {
  let shown = new Date().toDateString();
  setInterval(() => {
    const today = new Date().toDateString();
    if (today === shown || isBusy(getState())) return;
    shown = today;
    // Whoever shows values follows the record.
    void dispatch(updateCanvasRecord({ ...getState().canvasRecord.present }, 'minor'));
  }, LOOK_MS);
};
