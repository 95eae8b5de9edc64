import { createContext, type ReactNode, useCallback, useContext, useMemo } from 'react';
import type { Values } from '../../lib/values';
import { useAppState, useAppStore } from '../appStore';
import { pendingChanges } from './formReducer';
import { changeField, type Form, fieldValue } from './forms';

const FormContext = createContext<Form | null>(null);

/** Binds the fields inside it to a form. */
export const FormScope = ({ form, children }: { form: Form; children: ReactNode }) => (
  <FormContext value={form}>{children}</FormContext>
);

export interface Field {
  // biome-ignore lint/suspicious/noExplicitAny: every field has its own kind of value
  readonly value: any;
  readonly change: (value: unknown) => void;
}

/** A field of the form around it; a path such as "shape.barWidth" names an entry of a nested map. */
export const useField = (name: string): Field => {
  const form = useForm();
  const { dispatch } = useAppStore();
  const value = useAppState((state) => fieldValue(form, state, name));
  return { value, change: (changed) => dispatch(changeField(form, name, changed)) };
};

interface FormFields {
  readonly values: Values;
  readonly change: (name: string, value: unknown) => void;
}

/** All fields of the form around it, for controls that read or write several. */
export const useFormValues = (): FormFields => {
  const form = useForm();
  const { dispatch } = useAppStore();
  const initial = useAppState(form.initialValues);
  const pending = useAppState((state) => pendingChanges(state.form, form.name));
  const values = useMemo(() => ({ ...initial, ...pending.storing, ...pending.edits }), [initial, pending]);
  const change = useCallback(
    (name: string, value: unknown) => dispatch(changeField(form, name, value)),
    [dispatch, form],
  );
  return { values, change };
};

export const useForm = (): Form => {
  const form = useContext(FormContext);
  if (!form) throw new Error('A field needs a FormScope around it');
  return form;
};
