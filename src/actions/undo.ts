import { SerialQueue } from '../lib/serialQueue';
import { UNDO_RENDER_COUNT } from '../model/constants';
import type { CanvasHistory, CanvasRecord } from '../model/records';
import {
  type AppAction,
  type AppThunk,
  CANVAS_CLEAR_HISTORY,
  CANVAS_JOIN_STEPS,
  CANVAS_REDO,
  CANVAS_UNDO,
  type Dispatch,
  type GetState,
} from '../model/store';
import { withPictureColors } from '../render/changes/changeLabel';
import { storePendingChanges } from '../widgets/form/forms';
import { recordAfterUndo } from './data/recordForRows';
import { storeFromCanvas, updateCanvasRecord } from './record/canvasRecord';
import { withReachedNumbers } from './record/reachedNumbers';
import { type Companion, joinCompanions, notesOf } from './record/stepNotes';
import { showScaleReadings } from './variables/scaleReadings';
import { setDrawing } from './window/drawing';
import { incrementRendering } from './window/ui';
import { updatedSavedWindowState } from './window/windowMeta';

const queue = new SerialQueue();

export const undo = () => walkHistory('undo');
export const redo = () => walkHistory('redo');

type Way = keyof Companion;

/** How often something was changed while a step was taken back: that is a step of its own. */
let interruptions = 0;

/** One that still waits when the user changes something was meant for what was there before: it is given up. */
const walkHistory =
  (way: Way): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // What has just been typed is the step that the user means.
    await dispatch(storePendingChanges());
    const before = interruptions;
    await queue.add(async () => {
      const { past, future } = getState().canvasRecord;
      const isLeft = (way === 'undo' ? past : future).length > 0;
      if (isLeft && interruptions === before) await dispatch(takeStep(way));
    });
  };

export const clearHistory = CANVAS_CLEAR_HISTORY;

/** What the action under way dispatches with, and all that it calls. */
let inStep: Dispatch | null = null;

/** Dispatches the same, and tells an action and all that it calls from others that run at the same time. */
const markedDispatch = (dispatch: Dispatch, getState: GetState): Dispatch => {
  const marked = ((action: unknown) =>
    typeof action === 'function' ? action(marked, getState) : dispatch(action as AppAction)) as Dispatch;
  return marked;
};

/**
 * Runs what stores several steps, and makes one of them. Undo waits until it has ended. An action that is one step
 * already joins the one that it is a part of.
 */
export const asOneStep =
  <Result>(action: AppThunk<Promise<Result>>): AppThunk<Promise<Result>> =>
  (dispatch, getState) => {
    if (dispatch === inStep) return dispatch(action);
    return queue.add(async () => {
      const before = getState().canvasRecord;
      const within = markedDispatch(dispatch, getState);
      inStep = within;
      try {
        return await within(action);
      } finally {
        inStep = null;
        const { past, marker } = getState().canvasRecord;
        const steps = [...past.slice(past.lastIndexOf(before.marker) + 1), marker];
        if (marker !== before.marker) joinCompanions(steps, marker);
        dispatch(CANVAS_JOIN_STEPS({ before }));
      }
    });
  };

/** Longer pauses begin a new burst. */
const LONGEST_PAUSE_MS = 1000;

let burst: { readonly of: string; readonly before: CanvasHistory; at: number; last: CanvasRecord } | null =
  null;

/**
 * Stores one of many small steps that quickly follow each other, such as letters that are typed or the moves of a held
 * arrow key: together they are one step. `store` must take its step before it first waits.
 */
export const inBurst =
  <Result>(
    of: string,
    store: (isFirst: boolean) => AppThunk<Promise<Result>>,
    longestPause = LONGEST_PAUSE_MS,
  ): AppThunk<Promise<Result>> =>
  (dispatch, getState) => {
    const before = getState().canvasRecord;
    const now = performance.now();
    const isLast = burst?.last === before.marker && burst.before.marker === before.past.at(-1);
    const goesOn = isLast && burst?.of === of && now - burst.at < longestPause;
    const begun = goesOn && burst ? burst.before : before;
    const stored = dispatch(store(!goesOn));
    if (goesOn) dispatch(CANVAS_JOIN_STEPS({ before: begun }));
    burst = { of, before: begun, at: now, last: getState().canvasRecord.marker };
    return stored;
  };

const takeStep =
  (way: Way): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    await dispatch(setDrawing(false));
    const { marker, future } = getState().canvasRecord;
    const companion = notesOf(way === 'undo' ? marker : future[0]).companion?.[way];
    if (companion) dispatch(companion);
    dispatch(way === 'undo' ? CANVAS_UNDO() : CANVAS_REDO());
    const reached = getState().canvasRecord;
    dispatch(incrementRendering(UNDO_RENDER_COUNT));
    try {
      const record = withReachedNumbers(recordAfterUndo(getState()), reached);
      await dispatch(updateCanvasRecord(withoutTyping(record), 'minor'));
      await dispatch(colorPictures());
      await dispatch(showScaleReadings());
    } finally {
      if (getState().canvasRecord.marker !== reached.marker) interruptions++;
      dispatch(incrementRendering(-UNDO_RENDER_COUNT));
    }
    await dispatch(updatedSavedWindowState());
  };

/** The pictures of an earlier step may have been drawn in other colours. */
const colorPictures = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const before = getState();
  const { present } = (await withPictureColors(before)).canvasRecord;
  if (present === before.canvasRecord.present) return;
  if (getState().canvasRecord.present.objects !== before.canvasRecord.present.objects)
    return dispatch(colorPictures());
  const record = { ...getState().canvasRecord.present, objects: present.objects };
  await dispatch(storeFromCanvas(record, 'minor'));
};

/** Nobody types any more in the text that was typed in that step. */
const withoutTyping = (record: CanvasRecord): CanvasRecord =>
  record.objects.some(({ editing }) => editing)
    ? { ...record, objects: record.objects.map((object) => ({ ...object, editing: false })) }
    : record;
