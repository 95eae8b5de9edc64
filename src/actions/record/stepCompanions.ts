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

/** For the first step of a history: nothing leads behind it. */
export const forgetCompanion = (step: CanvasRecord): void => {
  companions.delete(step);
};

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

/** Ties what belongs to several steps to the one that they have become. */
export const joinCompanions = (steps: readonly CanvasRecord[], joined: CanvasRecord): void => {
  const parts = steps.map(companionOf).filter((companion) => companion !== undefined);
  if (parts.length === 0) return;
  const all =
    (way: keyof Companion, order: readonly Companion[]): AppThunk =>
    (dispatch) => {
      for (const companion of order) dispatch(companion[way]);
    };
  companions.set(joined, { undo: all('undo', parts.toReversed()), redo: all('redo', parts) });
};
