/*
 * Drives the store through its actions and checks the state that comes out: the undo history of
 * the canvas, the queue of print jobs, the window's dpi and deferred actions. The history cases
 * are written as short step texts, which `historyAfter` plays on a new store and sums up as past,
 * present and future. Other tests build their own store, so no history or queue carries over from
 * one to the next.
 */
import { expect, test, vi } from 'vitest';
import { CanvasObjectRecord, CanvasRecord, LabelConfigRecord, PrintJobRecord } from './records';
import {
  type AppThunk,
  CANVAS_CLEAR_HISTORY,
  CANVAS_MINOR_UPDATE,
  CANVAS_REDO,
  CANVAS_UNDO,
  CANVAS_UPDATE,
  getStore,
  LABEL_CONFIG_UPDATE,
  PRINTER_JOB_CLEAR_ALL,
  PRINTER_JOB_FINISHED,
  PRINTER_JOB_QUEUED,
  PRINTER_JOB_START_FROM_QUEUE,
  PRINTER_SET_PARTIAL_JOB,
} from './store';
import { getWindowDpi, getWindowDpiScale } from './windowDpi';

const change = (stateUuid: string) => ({
  record: CanvasRecord({ stateUuid }),
  header: [],
  printerCopies: null,
  printerSets: null,
});

/** U: undoable update, m: minor update, each with the state's name; "undo", "redo", "clear". */
const historyAfter = (steps: string) => {
  const store = getStore({ frozen: true });
  // A minor update names the present state and clearing empties the past, so each case begins with
  // "start" as its only state.
  store.dispatch(CANVAS_MINOR_UPDATE(change('start')));
  store.dispatch(CANVAS_CLEAR_HISTORY());
  // Whole words are compared first; of the remaining steps, those beginning with "m" are minor
  // updates and the rest undoable ones.
  for (const step of steps.split(' ').filter(Boolean)) {
    if (step === 'undo') store.dispatch(CANVAS_UNDO());
    else if (step === 'redo') store.dispatch(CANVAS_REDO());
    else if (step === 'clear') store.dispatch(CANVAS_CLEAR_HISTORY());
    else if (step[0] === 'm') store.dispatch(CANVAS_MINOR_UPDATE(change(step.slice(1))));
    else store.dispatch(CANVAS_UPDATE(change(step.slice(1))));
  }
  const { past, present, future } = store.getState().canvasRecord;
  const ids = (records: readonly CanvasRecord[]) => records.map(({ stateUuid }) => stateUuid).join(' ');
  return [ids(past), present.stateUuid, ids(future)];
};

// Nine past states are kept, so after eleven updates "start" and "1" are gone. A minor update
// changes the present but not what history stores: after "UA mA2", undo and redo lead to A, not
// A2. Clearing takes the present as it stands, so A2 becomes the state to return to. A new update
// after an undo drops the future.
test.each([
  ['U1 U2 U3 U4 U5 U6 U7 U8 U9 U10 U11', ['2 3 4 5 6 7 8 9 10', '11', '']],
  ['UA mA2 undo', ['', 'start', 'A']],
  ['UA mA2 undo redo', ['start', 'A', '']],
  ['UA mA2 UB', ['start A', 'B', '']],
  ['UA undo UB', ['start', 'B', '']],
  ['UA UB undo undo undo redo', ['start', 'A', 'B']],
  ['undo redo', ['', 'start', '']],
  ['UA mA2 clear UB undo', ['', 'A2', 'B']],
])('the undo history after %s', (steps, expected) => {
  expect(historyAfter(steps)).toEqual(expected);
});

test('storing the very record that the history took last is no step', () => {
  const store = getStore();
  store.dispatch(CANVAS_UPDATE(change('A')));
  const { canvasRecord } = store.getState();
  // The record must be the same object, since `change` would build a new one with equal content.
  // `toBe` then shows that the history wasn't even copied.
  store.dispatch(CANVAS_UPDATE({ ...change('A'), record: canvasRecord.present }));
  expect(store.getState().canvasRecord).toBe(canvasRecord);
});

test('undo leaves what is selected now, and points at nothing: objects lie elsewhere again', () => {
  const store = getStore();
  // Ids follow the position, so both updates describe the same two objects and their marks can be
  // carried over by undo.
  const objects = (...marks: Partial<CanvasObjectRecord>[]) => ({
    ...change(''),
    record: CanvasRecord({
      objects: marks.map((mark, id) => CanvasObjectRecord({ id: String(id), ...mark })),
    }),
  });
  store.dispatch(CANVAS_UPDATE(objects({ highlighted: true }, {})));
  store.dispatch(CANVAS_UPDATE(objects({ highlighted: true }, { selected: true })));
  store.dispatch(CANVAS_UNDO());
  // The state returned to had object 0 highlighted and object 1 unselected. Undo drops the
  // highlight, though both states had it, and keeps the present selection.
  expect(store.getState().canvasRecord.present.objects).toMatchObject([
    { highlighted: false, selected: false },
    { highlighted: false, selected: true },
  ]);
});

test('undo leaves zoom and lock as they are, and begins no drawing', () => {
  const store = getStore();
  const record = CanvasRecord({ drawing: true, zoom: 1 });
  store.dispatch(CANVAS_UPDATE({ ...change(''), record }));
  store.dispatch(CANVAS_UPDATE(change('A')));
  const now = { drawing: false, lockMovement: true, zoom: 2 };
  // A minor update, so it adds no step: the undo below returns to the first record, which says
  // zoom 1 and drawing, yet the present values must win.
  store.dispatch(CANVAS_MINOR_UPDATE({ ...change(''), record: { ...record, ...now } }));
  store.dispatch(CANVAS_UNDO());
  expect(store.getState().canvasRecord.present).toMatchObject(now);
});

test('one print job is in flight at a time and only its own end clears it', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'log').mockReturnValue();
  const [a, b] = [PrintJobRecord({ id: 'a' }), PrintJobRecord({ id: 'b' })];
  const store = getStore();
  const queue = () => store.getState().printQueue;
  // Starting with an empty queue must leave no job in flight.
  store.dispatch(PRINTER_JOB_START_FROM_QUEUE());
  expect(queue().job).toBeNull();
  store.dispatch(PRINTER_JOB_QUEUED({ job: a }));
  store.dispatch(PRINTER_JOB_QUEUED({ job: b }));
  store.dispatch(PRINTER_JOB_START_FROM_QUEUE());
  const busy = queue();
  expect(busy).toMatchObject({ job: a, queue: [b] });
  // With a in flight, neither another start nor the end of b may change anything; `toBe` demands
  // the very same queue object.
  store.dispatch(PRINTER_JOB_START_FROM_QUEUE());
  store.dispatch(PRINTER_JOB_FINISHED({ job: b }));
  expect(queue()).toBe(busy);
  store.dispatch(PRINTER_JOB_FINISHED({ job: a }));
  // The end of a job doesn't start the next one: b waits for another start action.
  expect(queue()).toMatchObject({ job: null, lastJob: a, queue: [b] });
  store.dispatch(PRINTER_SET_PARTIAL_JOB({ job: a }));
  // Clearing empties the waiting jobs but keeps the last and the partial job.
  store.dispatch(PRINTER_JOB_CLEAR_ALL());
  expect(queue()).toMatchObject({ job: null, lastJob: a, queue: [], partialJob: a });
});

test('the label configuration sets the dpi of the window', () => {
  // The dpi is read back without the store, so this action also reaches state outside it. The
  // scale is 96 / 203, about 0.47.
  getStore().dispatch(LABEL_CONFIG_UPDATE({ config: LabelConfigRecord({ dpi: 203 }) }));
  expect([getWindowDpi(), getWindowDpiScale()]).toEqual([203, 96 / 203]);
});

test('the result of a deferred action goes back to its dispatcher', async () => {
  const later: AppThunk<Promise<number>> = async (_, getState) => getState().canvasRecord.past.length;
  // `dispatch` hands back the action's own promise; it resolves to 0 because a new store has no
  // past.
  expect(await getStore().dispatch(later)).toBe(0);
});

test('a frozen state fails where it is changed in place', () => {
  const store = getStore({ frozen: true });
  store.dispatch(
    CANVAS_UPDATE({ ...change('A'), record: CanvasRecord({ fabricRep: { objects: [{ left: 1 }] } }) }),
  );
  // The object lies several levels down, so freezing only the top of the state would not be
  // enough. Modules run in strict mode, where writing to a frozen property throws instead of being
  // ignored.
  const [object] = store.getState().canvasRecord.present.fabricRep.objects;
  expect(() => {
    object.left = 2;
  }).toThrow(TypeError);
});
