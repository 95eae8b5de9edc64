import { SerialQueue } from '../../lib/serialQueue';
import { isEqual, type Values } from '../../lib/values';
import { isTakingNewer } from '../../model/busy';
import type { AppStateRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { changes } from './changes';
import { FORM_CHANGE, FORM_STORE, FORM_STORED, FORM_TAKE_BACK, pendingChanges } from './formReducer';

/**
 * A screen's form. Its fields show a part of the window's state, and over it what the user has changed and
 * the state doesn't hold yet. So a field always shows the newest value, whoever changed it, and a change
 * made elsewhere never takes back what is being typed.
 */
export interface Form {
  /** Tells the window's forms apart. */
  readonly name: string;
  readonly initialValues: (state: AppStateRecord) => Values;
  /** Stores changed fields. With false, or when it fails, they stay pending. */
  readonly store: (changes: Values) => AppThunk<Promise<unknown>>;
  /** What a slider is dragged over is stored on the way, so that the label shows it. */
  readonly isFollowed?: boolean;
  /** Nothing is stored by a pause: the field stores it when it is left, and others when they need it. */
  readonly isStoredWhenLeft?: boolean;
}

/** Typing is stored once it has paused for so long. */
const QUIET_MS = 100;

/** What the fields show. */
export const formValues = (form: Form, state: AppStateRecord): Values => {
  const { edits, storing } = pendingChanges(state.form, form.name);
  return { ...form.initialValues(state), ...storing, ...edits };
};

/** A field's value; a path such as "shape.barWidth" names an entry of a nested map. */
export const fieldValue = (form: Form, state: AppStateRecord, name: string): unknown => {
  const [key, ...path] = name.split('.') as [string, ...string[]];
  const { edits, storing } = pendingChanges(state.form, form.name);
  const holder = [edits, storing].find((changes) => key in changes) ?? form.initialValues(state);
  return path.reduce<unknown>((value, part) => (value as Values | null)?.[part], holder[key]);
};

/** Gives a field a value, which is stored after a pause, or with the next `storeForm`. */
export const changeField =
  (form: Form, name: string, value: unknown): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    // Null and a missing value look the same: leaving an empty field must not change the design.
    if ((value ?? fieldValue(form, state, name) ?? null) === null) return;
    const [key, ...path] = name.split('.') as [string, ...string[]];
    const changed = withEntry(formValues(form, state)[key], path, value);
    const { storing } = pendingChanges(state.form, form.name);
    const stored = key in storing ? storing[key] : form.initialValues(state)[key];
    dispatch(
      isEqual(changed, stored) ? FORM_TAKE_BACK(form.name, key) : FORM_CHANGE(form.name, key, changed),
    );

    const opened = open(form);
    clearTimeout(opened.timer);
    if (form.isStoredWhenLeft) return;
    const store = () => {
      // What is typed meanwhile is meant for the newer one.
      if (isTakingNewer(getState())) opened.timer = setTimeout(store, QUIET_MS);
      else void dispatch(storeForm(form));
    };
    opened.timer = setTimeout(store, QUIET_MS);
  };

/** Forgets what was typed into a field and isn't stored. */
export const takeBackField = (form: Pick<Form, 'name'>, name: string) => FORM_TAKE_BACK(form.name, name);

const withEntry = (map: unknown, [key, ...path]: readonly string[], value: unknown): unknown =>
  key === undefined ? value : { ...(map as Values), [key]: withEntry((map as Values)?.[key], path, value) };

interface OpenForm {
  form: Form;
  /** One batch at a time: the later one is compared with what the earlier one has stored. */
  readonly queue: SerialQueue;
  timer?: ReturnType<typeof setTimeout>;
}

const openForms = new Map<string, OpenForm>();

const open = (form: Form): OpenForm => {
  const opened = openForms.get(form.name) ?? { form, queue: new SerialQueue() };
  opened.form = form;
  openForms.set(form.name, opened);
  return opened;
};

/** Stores a form's pending changes now; resolves with false when they could not be stored. */
export const storeForm =
  (form: Form): AppThunk<Promise<boolean>> =>
  (dispatch, getState) => {
    const { queue, timer } = open(form);
    clearTimeout(timer);
    return queue.add(async () => {
      const state = getState();
      const initial = form.initialValues(state);
      const { edits } = pendingChanges(state.form, form.name);
      const changed = inOrder(changes(initial, { ...initial, ...edits }), edits);
      let isStored = false;
      dispatch(FORM_STORE(form.name));
      try {
        isStored = changed === null || (await dispatch(form.store(changed))) !== false;
      } finally {
        dispatch(FORM_STORED(form.name, isStored));
      }
      return isStored;
    });
  };

/** In the order in which they were made: a measure is typed in the unit that holds by then. */
const inOrder = (changed: Values | null, edits: Values): Values | null =>
  changed &&
  Object.fromEntries(Object.keys(edits).flatMap((key) => (key in changed ? [[key, changed[key]]] : [])));

interface Need {
  /** Nobody at the window asks for it: who is typing there has not finished. */
  readonly isUnattended?: boolean;
}

/** What is typed elsewhere, such as on the label itself. */
const typedElsewhere = new Set<() => void>();

/** Has `store` called, too, when the pending changes are stored. */
export const storeWithForms = (store: () => void): void => void typedElsewhere.add(store);

/** Stores the pending changes of all forms; resolves with false when some could not be stored. */
export const storePendingChanges =
  ({ isUnattended = false }: Need = {}): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    for (const store of typedElsewhere) store();
    const pending = [...openForms.values()].filter(
      ({ form }) => form.name in getState().form && !(isUnattended && form.isStoredWhenLeft),
    );
    const outcomes = await Promise.all(pending.map(({ form }) => dispatch(storeForm(form))));
    return outcomes.every(Boolean);
  };
