import { updateVariables } from '../../actions/variables/variables';
import { resolveVariableStateForRow } from '../../actions/variables/variableValues';
import { rowOnItsWay } from '../../datatable/source/chooseRow';
import type { AppStateRecord, CanvasRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { KIND_PREFIX_CAMERA } from '../../model/variableKinds';
import type { Shown } from '../../printjobs/PrintQueueActions';
import { formValues, storeForm } from '../../widgets/form/forms';
import { variableForm } from '../variableForm';
import { clearableVariables, filteredVariables, isGiven } from './formVariables';

// What the form holds at a moment, and what of it is typed by another one. A label is often asked for while the one
// before it still prints.

/** When somebody last typed in each field: the next visitor may be of the same company. */
const typedAt = new Map<string, number>();
export const noteTyping = (name: string): void => void typedAt.set(name, performance.now());

export interface FormAtMoment extends Shown {
  readonly at: number;
}

export const formNow = (state: AppStateRecord): FormAtMoment => {
  const at = performance.now();
  const values = formValues(variableForm, state);
  const table = state.dataImport;
  const row = rowOnItsWay();
  if (row === null) return { at, row: table.selectedRow, values, table };
  const { present } = state.canvasRecord;
  const next = resolveVariableStateForRow(state, row).variables;
  const cells = next
    .filter((variable, index) => variable.dataBacked || variable !== present.variables[index])
    .map(({ name, value }) => [name, value ?? '']);
  return { at, row, values: { ...values, ...Object.fromEntries(cells) }, table };
};

/** Of the fields that the next label has of its own, those that have not changed since that moment. */
export const unchangedSince = ({ at, values }: FormAtMoment, state: AppStateRecord): string[] => {
  const now = formValues(variableForm, state);
  return clearableVariables(filteredVariables(state.canvasRecord.present))
    .map(({ name }) => name)
    .filter((name) => now[name] === values[name] && (typedAt.get(name) ?? 0) < at);
};

/** Empties them. */
export const clearVariables =
  (form: FormAtMoment): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    await dispatch(storeForm(variableForm));
    const names = unchangedSince(form, getState());
    await dispatch(updateVariables(names.map((name) => ({ name, value: '' }))));
  };

export const clearForm = (): AppThunk<Promise<unknown>> => (dispatch, getState) =>
  dispatch(clearVariables(formNow(getState())));

/** What was typed last of those that a label shows: it tells one label from another. */
export const newestText = ({ values }: Shown, record: CanvasRecord): string => {
  const [newest] = filteredVariables(record)
    .filter((variable) => isGiven(variable) && variable.kind !== KIND_PREFIX_CAMERA)
    .sort((a, b) => (typedAt.get(b.name) ?? 0) - (typedAt.get(a.name) ?? 0));
  return newest ? String(values[newest.name]) : '';
};
