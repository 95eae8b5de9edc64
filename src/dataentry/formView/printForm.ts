import { updateVariables } from '../../actions/variables/variables';
import { resolveVariableStateForRow } from '../../actions/variables/variableValues';
import { rowOnItsWay } from '../../datatable/source/chooseRow';
import { SerialQueue } from '../../lib/serialQueue';
import { ellipsisLength } from '../../lib/texts';
import type { Values } from '../../lib/values';
import type { AppStateRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { KIND_PREFIX_CAMERA } from '../../model/variableKinds';
import { LabelsMissing, printCopy, type Shown } from '../../printjobs/PrintQueueActions';
import { formValues, storeForm } from '../../widgets/form/forms';
import { isPhotoMissing } from '../camera/missingPhoto';
import { variableForm } from '../variableForm';
import { clearableVariables, filteredVariables, isGiven } from './formVariables';

/** A scanner may type the next label before the one before it is queued: each has its turn. */
const prints = new SerialQueue();

/** When somebody last typed in each field: the next visitor may be of the same company. */
const typedAt = new Map<string, number>();
export const noteTyping = (name: string): void => void typedAt.set(name, performance.now());

interface FormAtMoment extends Shown {
  readonly at: number;
}

const formNow = (state: AppStateRecord): FormAtMoment => {
  const at = performance.now();
  const values = formValues(variableForm, state);
  const row = rowOnItsWay();
  if (row === null) return { at, row: state.dataImport.selectedRow, values };
  const cells = resolveVariableStateForRow(state, row)
    .variables.filter(({ dataBacked }) => dataBacked)
    .map(({ name, value }) => [name, value ?? '']);
  return { at, row, values: { ...values, ...Object.fromEntries(cells) } };
};

/** Of the fields that the next label has of its own, those that have not changed since that moment. */
const unchangedSince = ({ at, values }: FormAtMoment, state: AppStateRecord): string[] => {
  const now = formValues(variableForm, state);
  return clearableVariables(filteredVariables(state.canvasRecord.present))
    .map(({ name }) => name)
    .filter((name) => now[name] === values[name] && (typedAt.get(name) ?? 0) < at);
};

const clearVariables =
  (form: FormAtMoment): AppThunk<Promise<unknown>> =>
  async (dispatch, getState) => {
    await dispatch(storeForm(variableForm));
    const names = unchangedSince(form, getState());
    await dispatch(updateVariables(names.map((name) => ({ name, value: '' }))));
  };

/** Prints under way that will empty the form: what is still there of them belongs to no other label. */
const emptying = new Set<FormAtMoment>();

export const clearForm = (): AppThunk<Promise<unknown>> => (dispatch, getState) =>
  dispatch(clearVariables(formNow(getState())));

/**
 * Prints one label with what the form and the scales hold at this moment, whatever comes from now on. Rejects with the
 * reason when nothing is printed: the fields then keep what was typed.
 */
export const printCopyNow =
  (clears: boolean, takePhoto: (name: string) => Promise<string | null>): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const state = getState();
    const { at, row, values: held } = formNow(state);
    const left = [...emptying].flatMap((form) => unchangedSince(form, state));
    const values: Values = { ...held, ...Object.fromEntries(left.map((name) => [name, ''])) };
    const { present } = state.canvasRecord;
    const given = present.variablesCached.filter(isGiven);
    const atEnter = Object.fromEntries(given.map(({ name }) => [name, values[name]]));
    const reference = (name: string | null) => (name ? `{${name}}` : null);
    const { formPrintCopyVariable, formPrintSetsVariable, formClearOnPrint, takePhotoIfMissingOnPrint } =
      state.ui;
    const withoutPhoto = takePhotoIfMissingOnPrint
      ? filteredVariables(present).filter(
          ({ kind, name }) => kind === KIND_PREFIX_CAMERA && isPhotoMissing(values[name]),
        )
      : [];
    const printed = { at, row, values: atEnter };
    const empties = clears && formClearOnPrint;
    if (empties) emptying.add(printed);
    const print = async () => {
      for (const { name } of withoutPhoto) atEnter[name] = (await takePhoto(name)) ?? atEnter[name];
      const queued = await dispatch(
        printCopy({
          copies: reference(formPrintCopyVariable),
          sets: reference(formPrintSetsVariable),
          useSelectedRow: true,
          shown: printed,
          throwErrors: true,
        }),
      );
      if (queued === 0) throw new Error('Nothing was printed. Please select a printer.');
      if (empties) await dispatch(clearVariables(printed));
    };
    /** The next ones may be typed by now: what was typed last tells which label it was. */
    const [newest] = filteredVariables(present)
      .filter(({ kind }) => kind !== KIND_PREFIX_CAMERA)
      .sort((a, b) => (typedAt.get(b.name) ?? 0) - (typedAt.get(a.name) ?? 0));
    const explained = (error: Error) => {
      if (!newest || !(error instanceof LabelsMissing)) throw error;
      throw new LabelsMissing(`"${ellipsisLength(String(atEnter[newest.name]), 40)}": ${error.message}`);
    };
    return prints.add(() =>
      print()
        .catch(explained)
        .finally(() => emptying.delete(printed)),
    );
  };
