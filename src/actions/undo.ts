import { SerialQueue } from '../lib/serialQueue';
import type { CanvasHistory, CanvasRecord } from '../model/records';
import {
  type AppThunk,
  CANVAS_CLEAR_HISTORY,
  CANVAS_JOIN_STEPS,
  CANVAS_REDO,
  CANVAS_UNDO,
  type Dispatch,
} from '../model/store';
import { CanvasManager } from '../render/CanvasManager';
import { withPictureColors } from '../render/changes/changeLabel';
import { storePendingChanges } from '../widgets/form/forms';
import { recordAfterUndo } from './data/recordForRows';
import { UNDO_RENDER_COUNT, updateCanvasRecord } from './record/canvasRecord';
import { withReachedNumbers } from './record/reachedNumbers';
import { type Companion, companionOf, joinCompanions } from './record/stepCompanions';
import { beginWalk, countInterruptions, endWalk, ownDispatch } from './record/walk';
import { showScaleReadings } from './variables/scaleReadings';
import { setDrawing } from './window/drawing';
import { incrementRendering } from './window/ui';
import { updatedSavedWindowState } from './window/windowMeta';

const queue = new SerialQueue();

export const undo = () => inTurn('undo');
export const redo = () => inTurn('redo');

type Way = keyof Companion;

/** One that still waits when the user changes something was meant for what was there before: it is given up. */
const inTurn =
  (way: Way): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // What has just been typed is the step that the user means.
    await dispatch(storePendingChanges());
    const asked = countInterruptions();
    await queue.add(async () => {
      const { past, future } = getState().canvasRecord;
      const isLeft = (way === 'undo' ? past : future).length > 0;
      if (isLeft && asked === countInterruptions()) await dispatch(step(way));
    });
  };

export const clearHistory = CANVAS_CLEAR_HISTORY;

/** What the action under way dispatches with, and all that it calls. */
let inStep: Dispatch | null = null;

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
      const within = ownDispatch(dispatch, getState);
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
  <Result>(of: string, store: (isFirst: boolean) => AppThunk<Promise<Result>>): AppThunk<Promise<Result>> =>
  (dispatch, getState) => {
    const before = getState().canvasRecord;
    const now = performance.now();
    const goesOn = burst?.of === of && burst.last === before.marker && now - burst.at < LONGEST_PAUSE_MS;
    const begun = goesOn && burst ? burst.before : before;
    const stored = dispatch(store(!goesOn));
    if (goesOn) dispatch(CANVAS_JOIN_STEPS({ before: begun }));
    burst = { of, before: begun, at: now, last: getState().canvasRecord.marker };
    return stored;
  };

/** What this stores stays out of the history that is being walked. */
const step =
  (way: Way): AppThunk<Promise<void>> =>
  async (outerDispatch, getState) => {
    // It may end what is drawn, which is a step.
    await outerDispatch(setDrawing(false));
    const dispatch = ownDispatch(outerDispatch, getState);
    beginWalk(dispatch);
    dispatch(incrementRendering(UNDO_RENDER_COUNT));
    try {
      const { marker, future } = getState().canvasRecord;
      const companion = companionOf(way === 'undo' ? marker : future[0])?.[way];
      if (companion) dispatch(companion);
      dispatch(way === 'undo' ? CANVAS_UNDO() : CANVAS_REDO());
      const record = withReachedNumbers(recordAfterUndo(getState()), getState().canvasRecord);
      await dispatch(updateCanvasRecord(withoutTyping(record)));
      await dispatch(colorPictures());
      await dispatch(showScaleReadings());
    } finally {
      endWalk();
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
  await dispatch(updateCanvasRecord(CanvasManager.getUserInstance().bumpCanvasRecordUuid(record)));
};

/** Nobody types any more in the text that was typed in that step. */
const withoutTyping = (record: CanvasRecord): CanvasRecord =>
  record.objects.some(({ editing }) => editing)
    ? { ...record, objects: record.objects.map((object) => ({ ...object, editing: false })) }
    : record;
