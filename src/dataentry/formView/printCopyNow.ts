import { SerialQueue } from '../../lib/serialQueue';
import { ellipsisLength } from '../../lib/texts';
import type { Values } from '../../lib/values';
import type { AppThunk } from '../../model/store';
import { KIND_PREFIX_CAMERA } from '../../model/variableKinds';
import { LabelsMissing, printCopy } from '../../printjobs/PrintQueueActions';
import { isPhotoMissing } from '../camera/missingPhoto';
import { filteredVariables, isGiven } from './formVariables';
import { clearVariables, type FormAtMoment, formNow, newestText, unchangedSince } from './typedForm';

/** A scanner may type the next label before the one before it is queued: each has its turn. */
const prints = new SerialQueue();

/** Prints under way that will empty the form: what is still there of them belongs to no other label. */
const emptying = new Set<FormAtMoment>();

/** `isKept`: the form shows the photo from then on. */
type TakePhoto = (name: string, isKept: boolean) => Promise<string | null>;

/**
 * Prints one label with what the form and the scales hold at this moment, whatever comes from now on. Rejects with the
 * reason when nothing is printed: the fields then keep what was typed.
 */
export const printCopyNow =
  (clears: boolean, takePhoto: TakePhoto): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const state = getState();
    const { at, row, values: held, table } = formNow(state);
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
    const printed = { at, row, values: atEnter, table };
    const empties = clears && formClearOnPrint;
    if (empties) emptying.add(printed);
    // By the time that the label before is through, the next visitor stands there.
    const photos = withoutPhoto.map(({ name }) => takePhoto(name, !empties));
    // Told when the label's turn comes.
    for (const photo of photos) photo.catch(() => {});
    const print = async () => {
      for (const [i, { name }] of withoutPhoto.entries()) atEnter[name] = (await photos[i]) ?? atEnter[name];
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
    /** By now the next ones may be typed. */
    const told = newestText(printed, present);
    const explained = (error: Error) => {
      if (!(error instanceof LabelsMissing)) throw error;
      throw new LabelsMissing(`"${ellipsisLength(told, 40)}": ${error.message}`);
    };
    return prints.add(() =>
      print()
        .catch(explained)
        .finally(() => emptying.delete(printed)),
    );
  };
