import type { Reducer } from '@reduxjs/toolkit';
import type { Values } from '../../lib/values';

/** What the user has changed in one form and the window's state doesn't hold yet. */
export interface PendingChanges {
  /** Waits to be stored. */
  readonly edits: Values;
  /** Is being stored. */
  readonly storing: Values;
}

type FormsAction =
  | { readonly type: 'form/CHANGE'; readonly form: string; readonly key: string; readonly value: unknown }
  | { readonly type: 'form/TAKE_BACK'; readonly form: string; readonly key: string }
  | { readonly type: 'form/STORE'; readonly form: string }
  | { readonly type: 'form/STORED'; readonly form: string; readonly isStored: boolean };

export const FORM_CHANGE = (form: string, key: string, value: unknown): FormsAction => ({
  type: 'form/CHANGE',
  form,
  key,
  value,
});
export const FORM_TAKE_BACK = (form: string, key: string): FormsAction => ({
  type: 'form/TAKE_BACK',
  form,
  key,
});
export const FORM_STORE = (form: string): FormsAction => ({ type: 'form/STORE', form });
export const FORM_STORED = (form: string, isStored: boolean): FormsAction => ({
  type: 'form/STORED',
  form,
  isStored,
});

const nothing: PendingChanges = { edits: {}, storing: {} };

export const pendingChanges = (forms: Values, form: string): PendingChanges => forms[form] ?? nothing;

/** The pending changes of all forms, by form name. A form without any has no entry. */
export const formReducer: Reducer<Values> = (forms = {}, action) => {
  if (!isFormsAction(action)) return forms;
  const next = change(pendingChanges(forms, action.form), action);
  const { [action.form]: _, ...others } = forms;
  const isPending = Object.keys(next.edits).length + Object.keys(next.storing).length > 0;
  return isPending ? { ...others, [action.form]: next } : others;
};

const isFormsAction = (action: { readonly type: string }): action is FormsAction =>
  action.type.startsWith('form/');

const change = (pending: PendingChanges, action: FormsAction): PendingChanges => {
  const { edits, storing } = pending;
  switch (action.type) {
    case 'form/CHANGE': {
      // They are stored in the order in which they were made last.
      const { [action.key]: _, ...others } = edits;
      return { edits: { ...others, [action.key]: action.value }, storing };
    }
    case 'form/TAKE_BACK': {
      const { [action.key]: _, ...others } = edits;
      return { edits: others, storing };
    }
    case 'form/STORE':
      return { edits: {}, storing: edits };
    case 'form/STORED':
      // What could not be stored stays, unless the user has changed it again meanwhile.
      return { edits: action.isStored ? edits : { ...storing, ...edits }, storing: {} };
  }
};
