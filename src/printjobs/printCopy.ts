import { showErrorBox } from '../actions/window/windowDialogs';
import { SerialQueue } from '../lib/serialQueue';
import { request } from '../messages/window/messages';
import { isSpooling } from '../model/busy';
import type { AppThunk } from '../model/store';
import { drawPrint } from './labelsOfPrint';
import { NotPrintable } from './plan';
import type { Print } from './print';
import type { DrawnPrint } from './printLabels';
import { type LabelOptions, printOfPerson } from './takePrint';

export interface PrintRequest extends LabelOptions {
  /** Rejects when something is not printed; otherwise the user is told. */
  readonly throwErrors?: boolean;
}

/** Some labels could not be drawn. */
export class LabelsMissing extends Error {
  constructor(
    text: string,
    /** Those that could. */
    readonly othersPrint = false,
  ) {
    super(text);
  }
}

/** What a person asks for comes in that order, however long it takes until all that was typed is stored. */
const asked = new SerialQueue();
/** How many of these prints are still being taken. Their labels show as progress from then on. */
let taking = 0;

/**
 * Prints the window's design for whoever sits there. Resolves once every label is rendered and waits for the printer, with
 * the number of these labels.
 */
export const printCopy =
  (options?: PrintRequest): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    if (!options && (taking > 0 || isSpooling(getState()))) {
      console.log('oops, ignoring double-press on button');
      return 0;
    }
    const { throwErrors = false, ...labels } = options ?? {};
    try {
      const print = await dispatch(takeInTurn(labels));
      if (!print) return 0;
      return throwErrors ? (await dispatch(drawWhole(print))).planned : await dispatch(drawWanted(print));
    } catch (error) {
      if (throwErrors || !(error instanceof NotPrintable)) throw error;
      console.warn(error.message);
      await showErrorBox('Not Printed', error.message);
      return 0;
    }
  };

const takeInTurn =
  (options: LabelOptions): AppThunk<Promise<Print | null>> =>
  async (dispatch) => {
    taking++;
    try {
      return await asked.add(() => dispatch(printOfPerson(options)));
    } finally {
      taking--;
    }
  };

/** Each of its rows may say that it prints no label. */
const checkPlanned = (planned: number, { wanted: { copies } }: Print): void => {
  const amount = typeof copies === 'string' ? `: the number of copies is "${copies}"` : '';
  if (planned === 0) throw new NotPrintable(`Nothing to print${amount}`);
};

/** Draws and queues the labels of a person, who may want those as well whose texts have lost something. */
const drawWanted =
  (print: Print): AppThunk<Promise<number>> =>
  async (dispatch) => {
    const { missing, reasons, lines, planned, lackTexts } = await dispatch(drawPrint(print));
    checkPlanned(planned, print);
    if (missing.length === 0) return planned;
    const title = 'Labels Missing';
    const isOneForAll = planned > 1 && missing.length === planned && reasons.size === 1;
    const message = isOneForAll
      ? `None of the ${planned} labels has printed. ${[...reasons]}`
      : [...lines].join('\n');
    const printing = planned - missing.length;
    if (lackTexts.length < missing.length) {
      await showErrorBox(title, message);
      return printing;
    }
    const buttons = ['OK', 'Print Anyway'];
    const { response } = await request('messageBox', { type: 'error', title, message, buttons, cancelId: 0 });
    if (buttons[response] !== 'Print Anyway') return printing;
    const wanted = { ...print.wanted, asDrawn: lackTexts };
    return printing + (await dispatch(drawWanted({ ...print, id: `print-${crypto.randomUUID()}`, wanted })));
  };

/** Draws and queues all labels of the print. Rejects when there are none, or some are missing; the others print. */
export const drawWhole =
  (print: Print): AppThunk<Promise<DrawnPrint>> =>
  async (dispatch) => {
    const drawn = await dispatch(drawPrint(print));
    const { missing, planned, queued } = drawn;
    checkPlanned(planned, print);
    if (missing.length > 0) throw new LabelsMissing(missing.join('\n'), queued > 0);
    return drawn;
  };

/** Prints the selected data row, as often as the variable says that Form View has for it. */
export const printSelectedRow = (): AppThunk<Promise<number>> => (dispatch, getState) => {
  const { formPrintCopyVariable } = getState().ui;
  const copies = formPrintCopyVariable ? `{${formPrintCopyVariable}}` : 1;
  return dispatch(printCopy({ copies, useSelectedRow: true }));
};
