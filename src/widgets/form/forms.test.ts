/*
 * Runs the form functions against a store with the real form reducer, from typing through the
 * pause or an explicit storing to what the form's `store` receives. The tests follow a change as
 * it waits, is being stored, and is then dropped or kept after a failure. Each test gets its own
 * store and its own record of stored batches.
 */
import { expect, test, vi } from 'vitest';
import { wait } from '../../lib/promises';
import type { Values } from '../../lib/values';
import { AppSavedRecord, type LabelConfigRecord, UIStateRecord } from '../../model/records';
import { getStore, LABEL_CONFIG_UPDATE, SAVED_UPDATE, UI_UPDATE } from '../../model/store';
import { formReducer } from './formReducer';
import { changeField, type Form, fieldValue, formValues, storeForm, storePendingChanges } from './forms';

/** A form on the label's settings whose storing takes a moment, and can be refused. */
const setup = () => {
  const store = getStore({ form: formReducer, frozen: true });
  const stored: Values[] = [];
  // Taken one per storing: false refuses, an Error is thrown, and once the list is empty storing
  // succeeds.
  const answers: unknown[] = [];
  // Open forms are kept by name outside the store, so the tests share one entry, with its queue
  // and timer. Each change puts the current test's form into it.
  const form: Form = {
    name: 'label',
    initialValues: ({ labelConfig }) => labelConfig as unknown as Values,
    store: (changes) => async (dispatch, getState) => {
      // Leaves time to type while a batch is under way.
      await wait(5);
      const answer = answers.shift();
      if (answer instanceof Error) throw answer;
      if (answer === false) return false;
      stored.push(changes);
      dispatch(LABEL_CONFIG_UPDATE({ config: { ...getState().labelConfig, ...changes } }));
    },
  };
  const type = (name: string, value: unknown) => store.dispatch(changeField(form, name, value));
  const shown = (name: string) => fieldValue(form, store.getState(), name);
  // Changes the state directly, past the form, as another part of the window would.
  const storeLabel = (changes: Partial<LabelConfigRecord>) =>
    store.dispatch(LABEL_CONFIG_UPDATE({ config: { ...store.getState().labelConfig, ...changes } }));
  return { store, form, stored, answers, type, shown, storeLabel };
};

test('Changes made within a pause are stored together, once, in their order', async () => {
  const { store, stored, type } = setup();
  type('metric', true);
  type('widthMeasure', '4');
  // Replaces the '4' and starts the pause anew, so one batch holds only '40'.
  type('widthMeasure', '40');
  await vi.waitFor(() => expect(stored).toEqual([{ widthMeasure: '40', metric: true }]));
  // Checked separately, because `toEqual` ignores the order of keys.
  expect(Object.keys(stored[0]!)).toEqual(['metric', 'widthMeasure']);
  await vi.waitFor(() => expect(store.getState().form).toEqual({}));
});

test('What changes elsewhere shows, except where the user is typing', async () => {
  const { store, form, stored, type, shown, storeLabel } = setup();
  type('widthMeasure', '4');
  storeLabel({ widthMeasure: '8', heightMeasure: '9' });
  expect([shown('widthMeasure'), shown('heightMeasure')]).toEqual(['4', '9']);
  await store.dispatch(storeForm(form));
  expect(stored).toEqual([{ widthMeasure: '4' }]);
});

test('A value put back at once is not stored; one put back while the earlier one is being stored is', async () => {
  const { store, form, stored, type, shown } = setup();
  type('metric', true);
  // Equals the stored value again, so the edit is taken back and `store` is never called.
  type('metric', false);
  await store.dispatch(storeForm(form));
  expect(stored).toEqual([]);

  type('metric', true);
  const storing = store.dispatch(storeForm(form));
  // Lets the queue start, so that true has moved from the edits to what is being stored. The false
  // is then compared with that true, not with the old state, and stays as a new edit.
  await wait(0);
  type('metric', false);
  await storing;
  expect(shown('metric')).toBe(false);
  await store.dispatch(storeForm(form));
  expect(stored).toEqual([{ metric: true }, { metric: false }]);
});

test('Leaving an empty field changes nothing in a design that lacks it', async () => {
  const { store, form, stored, type } = setup();
  // Null over a missing value returns before anything is dispatched, for a nested path as for a
  // plain key.
  type('shape.unknown', null);
  type('unknown', null);
  await store.dispatch(storeForm(form));
  expect(stored).toEqual([]);
});

test('Changes that could not be stored stay, and are stored with the next', async () => {
  const { store, form, stored, answers, type, shown } = setup();
  // The first storing is refused and the second throws; after each, the '4' goes back among the
  // edits.
  answers.push(false, new Error('No room'));
  type('widthMeasure', '4');
  expect(await store.dispatch(storePendingChanges())).toBe(false);
  await expect(store.dispatch(storeForm(form))).rejects.toThrow('No room');
  expect(shown('widthMeasure')).toBe('4');
  type('heightMeasure', '3');
  expect(await store.dispatch(storePendingChanges())).toBe(true);
  expect(stored).toEqual([{ widthMeasure: '4', heightMeasure: '3' }]);
});

test('What is typed while a newer version of the design comes in is stored in that', async () => {
  const { store, stored, type, storeLabel } = setup();
  store.dispatch(SAVED_UPDATE({ record: AppSavedRecord() }));
  type('widthMeasure', '4');
  // Longer than two pauses of 100 ms: the timer runs out, finds a newer version coming in, and
  // sets itself again.
  await wait(250);
  expect(stored).toEqual([]);
  storeLabel({ widthMeasure: '8', heightMeasure: '9' });
  store.dispatch(UI_UPDATE({ record: UIStateRecord({ renderCount: 0 }) }));
  // The typed '4' wins over the '8' that came in, and the height isn't sent, as it was never
  // edited.
  await vi.waitFor(() => expect(stored).toEqual([{ widthMeasure: '4' }]));
});

test('An entry of a nested map is changed and stored by itself', async () => {
  const { store, form, stored, type } = setup();
  const { shape } = store.getState().labelConfig;
  type('shape.barWidth', '1');
  // The edit holds the whole map with one entry replaced; the comparison before storing cuts it
  // down to that entry.
  expect(formValues(form, store.getState()).shape).toEqual({ ...shape, barWidth: '1' });
  await store.dispatch(storeForm(form));
  expect(stored).toEqual([{ shape: { barWidth: '1' } }]);
});

test('A field that is stored when it is left keeps half a text from the prints of other programs', async () => {
  const { store, form, stored } = setup();
  store.dispatch(changeField({ ...form, isStoredWhenLeft: true }, 'widthMeasure', '4'));
  // True although the '4' still waits: the form is passed over, and no outcome among none is
  // false.
  expect(await store.dispatch(storePendingChanges({ isUnattended: true }))).toBe(true);
  expect(stored).toEqual([]);
  await store.dispatch(storePendingChanges());
  expect(stored).toEqual([{ widthMeasure: '4' }]);
});
