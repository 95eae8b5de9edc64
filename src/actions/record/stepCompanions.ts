import type { CanvasRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';

// Only the canvas record has a history. What a step has changed beside it, such as the label's size, is kept
// here with that step, so that undo and redo take both along.

export interface Companion {
  readonly undo: AppThunk;
  readonly redo: AppThunk;
}

const companions = new WeakMap<CanvasRecord, Companion>();

export const companionOf = (step: CanvasRecord | undefined): Companion | undefined =>
  step && companions.get(step);

/** Runs what stores a canvas record, and ties the companion to the step that this makes, if it makes one. */
export const withCompanion =
  <Result>(companion: Companion, store: AppThunk<Promise<Result>>): AppThunk<Promise<Result>> =>
  (dispatch, getState) => {
    const { marker } = getState().canvasRecord;
    const stored = dispatch(store);
    const step = getState().canvasRecord.marker;
    if (step !== marker) companions.set(step, companion);
    return stored;
  };
