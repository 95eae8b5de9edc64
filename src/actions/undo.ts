import { SerialQueue } from '../lib/serialQueue';
import {
  type AppThunk,
  CANVAS_CLEAR_HISTORY,
  CANVAS_JOIN_STEPS,
  CANVAS_REDO,
  CANVAS_UNDO,
} from '../model/store';
import { reapplyLabelChanges } from './label/label';
import { fitToPrinter } from './label/printerLabel';
import { isFollowed } from './printers/followedPrinter';
import { refreshCanvas, UNDO_RENDER_COUNT } from './record/canvasRecord';
import { companionOf, joinCompanions } from './record/stepCompanions';
import { setDrawing } from './window/drawing';
import { incrementRendering } from './window/ui';
import { updatedSavedWindowState } from './window/windowMeta';

const queue = new SerialQueue();

export const undo = (): AppThunk<Promise<void>> => (dispatch, getState) =>
  queue.add(async () => {
    const { past, marker } = getState().canvasRecord;
    if (past.length > 0) await dispatch(step(CANVAS_UNDO(), companionOf(marker)?.undo));
  });

export const redo = (): AppThunk<Promise<void>> => (dispatch, getState) =>
  queue.add(async () => {
    const [next] = getState().canvasRecord.future;
    if (next) await dispatch(step(CANVAS_REDO(), companionOf(next)?.redo));
  });

export const clearHistory = CANVAS_CLEAR_HISTORY;

/**
 * Runs what stores several steps, and makes one of them. Undo waits until it has ended. An action that is one step
 * already is never a part of another.
 */
export const asOneStep =
  <Result>(action: AppThunk<Promise<Result>>): AppThunk<Promise<Result>> =>
  (dispatch, getState) =>
    queue.add(async () => {
      const before = getState().canvasRecord;
      try {
        return await dispatch(action);
      } finally {
        const { past, marker } = getState().canvasRecord;
        const steps = [...past.slice(past.lastIndexOf(before.marker) + 1), marker];
        if (marker !== before.marker) joinCompanions(steps, marker);
        dispatch(CANVAS_JOIN_STEPS({ before }));
      }
    });

/** Everything stored meanwhile stays out of the history that is being walked. */
const step =
  (
    walk: ReturnType<typeof CANVAS_UNDO | typeof CANVAS_REDO>,
    companion?: AppThunk,
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(incrementRendering(UNDO_RENDER_COUNT));
    try {
      await dispatch(setDrawing(false));
      if (companion) dispatch(companion);
      dispatch(walk);
      await dispatch(refreshCanvas());
      // The label keeps following the printer, which may be another one than in that step.
      const { selectedPrinter } = getState();
      if (selectedPrinter && isFollowed(selectedPrinter))
        await dispatch(reapplyLabelChanges((state) => fitToPrinter(state, selectedPrinter, false).changes));
    } finally {
      dispatch(incrementRendering(-UNDO_RENDER_COUNT));
    }
    await dispatch(updatedSavedWindowState());
  };
