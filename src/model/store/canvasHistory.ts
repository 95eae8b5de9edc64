import { AppStateRecord, type CanvasHistory, type CanvasObjectRecord, type CanvasRecord } from '../records';
import { resolveObjectsToVariables } from '../variableUpkeep';
import type { CanvasChange } from './actions';
import { createReducer } from './createReducer';

/** The present counts as one of the ten states. */
const PAST_LIMIT = 9;

const store = ({ record, header, printerCopies, printerSets }: CanvasChange): CanvasRecord =>
  resolveObjectsToVariables(record, header, printerCopies, printerSets);

/**
 * The step as it was, but for how the user works on it: what is selected, the zoom, and whether the design is locked or
 * drawn on. Whoever changes an object and takes that back goes on with it. It may no longer lie under the pointer.
 */
const returnTo = (step: CanvasRecord, present: CanvasRecord): CanvasRecord => {
  const { zoom, drawing, lockMovement } = present;
  const selected = new Set(present.objects.filter((object) => object.selected).map(({ id }) => id));
  const isMarked = (object: CanvasObjectRecord) =>
    object.selected === selected.has(object.id) && !object.highlighted;
  const isSeenSo = step.zoom === zoom && step.drawing === drawing && step.lockMovement === lockMovement;
  if (isSeenSo && step.objects.every(isMarked)) return step;
  const objects = step.objects.map((object) => ({
    ...object,
    selected: selected.has(object.id),
    highlighted: false,
  }));
  return { ...step, zoom, drawing, lockMovement, objects };
};

/**
 * The canvas record with its undo history. An entry holds the marker, not the present that it replaces:
 * what minor updates changed since the last step is no state to return to.
 */
export const canvasHistory = createReducer<CanvasHistory>(AppStateRecord.defaults.canvasRecord, {
  CANVAS_UPDATE: (history, change) => {
    const present = store(change);
    if (present === history.marker) return history;
    return {
      past: [...history.past.slice(-(PAST_LIMIT - 1)), history.marker],
      present,
      future: [],
      marker: present,
    };
  },
  CANVAS_MINOR_UPDATE: (history, change) => ({ ...history, present: store(change) }),
  CANVAS_UNDO: (history) => {
    const step = history.past.at(-1);
    if (!step) return history;
    return {
      past: history.past.slice(0, -1),
      present: returnTo(step, history.present),
      future: [history.marker, ...history.future],
      marker: step,
    };
  },
  CANVAS_REDO: (history) => {
    const [step, ...future] = history.future;
    if (!step) return history;
    return {
      past: [...history.past, history.marker],
      present: returnTo(step, history.present),
      future,
      marker: step,
    };
  },
  CANVAS_JOIN_STEPS: (history, { before }) =>
    history.marker === before.marker
      ? history
      : { ...history, past: [...before.past.slice(-(PAST_LIMIT - 1)), before.marker] },
  CANVAS_CLEAR_HISTORY: ({ present }) => ({ past: [], present, future: [], marker: present }),
});
