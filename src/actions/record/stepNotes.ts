import type { CanvasHistory, CanvasRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';

/** Of a counter. */
export interface NextNumber {
  readonly value: string;
  /** The beginning that it goes on from; none before somebody has typed one. */
  readonly begun?: string;
}

/** Only the canvas record has a history. What undo and redo need of a step beside its record is noted here. */
interface StepNotes {
  readonly companion?: Companion;
  /** By counter, the next number: a printed one can't be undone. */
  readonly nextNumbers?: ReadonlyMap<string, NextNumber>;
  /** Its variables hold a row that has changed since. */
  readonly isOutdated?: boolean;
}

/** Takes back, and does again, what a step has changed beside the record, such as the label's size. */
export interface Companion {
  readonly undo: AppThunk;
  readonly redo: AppThunk;
}

const notes = new WeakMap<CanvasRecord, StepNotes>();

export const notesOf = (step: CanvasRecord | undefined): StepNotes => (step && notes.get(step)) ?? {};

export const noteOfStep = (step: CanvasRecord, more: StepNotes): void => {
  notes.set(step, { ...notesOf(step), ...more });
};

/** All to which undo and redo may return. */
export const stepsOf = ({ past, marker, future }: CanvasHistory): readonly CanvasRecord[] => [
  ...past,
  marker,
  ...future,
];

/** Runs what stores a canvas record, and ties the companion to the step that this makes, if it makes one. */
export const withCompanion =
  <Result>(companion: Companion, store: AppThunk<Promise<Result>>): AppThunk<Promise<Result>> =>
  (dispatch, getState) => {
    const { marker } = getState().canvasRecord;
    const stored = dispatch(store);
    const step = getState().canvasRecord.marker;
    if (step !== marker)
      noteOfStep(step, { companion: joined([notesOf(step).companion ?? [], companion].flat()) });
    return stored;
  };

/** Ties what belongs to several steps to the one that they have become. */
export const joinCompanions = (steps: readonly CanvasRecord[], whole: CanvasRecord): void =>
  noteOfStep(whole, { companion: joined(steps.flatMap((step) => notesOf(step).companion ?? [])) });

const joined = (parts: readonly Companion[]): Companion => {
  const all =
    (way: keyof Companion, order: readonly Companion[]): AppThunk =>
    (dispatch) => {
      for (const companion of order) dispatch(companion[way]);
    };
  return { undo: all('undo', parts.toReversed()), redo: all('redo', parts) };
};
