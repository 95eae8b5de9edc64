import { showErrorBox } from '../actions/window/windowDialogs';
import { SerialQueue } from '../lib/serialQueue';
import { listOf } from '../lib/texts';
import { request } from '../messages/window/messages';
import { isSpooling } from '../model/busy';
import type { AppThunk } from '../model/store';
import { NotPrintable } from './plan';
import type { Print } from './print';
import type { PrintFailures } from './printLabels';
import { drawPrint } from './submission';
import { type LabelOptions, printOfPerson, printOfProgram, type RequestContext } from './takePrint';

export interface PrintOptions extends LabelOptions {
  /** Nobody at the window asks for it. */
  readonly requestContext?: RequestContext;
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
 * Prints the window's design. Resolves once every label is rendered and waits for the printer, with the number of these
 * labels.
 */
export const printCopy =
  (options?: PrintOptions): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    if (options || (taking === 0 && !isSpooling(getState()))) return dispatch(printLabelsOf(options ?? {}));
    console.log('oops, ignoring double-press on button');
    return 0;
  };

const printLabelsOf =
  ({ throwErrors = false, ...options }: PrintOptions): AppThunk<Promise<number>> =>
  async (dispatch) => {
    const { requestContext } = options;
    try {
      const print = await (requestContext
        ? dispatch(printOfProgram(options, requestContext))
        : dispatch(takeInTurn(options)));
      if (!print) return 0;
      if (throwErrors) return (await dispatch(drawWhole(print))).planned;
      return await dispatch(drawWanted(print));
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
    const { texts, reasons, planned, lackTexts } = await dispatch(drawPrint(print));
    checkPlanned(planned, print);
    if (texts.length === 0) return planned;
    const isOneForAll = planned > 1 && texts.length === planned && reasons.size === 1;
    const content = isOneForAll
      ? `None of the ${planned} labels has printed. ${[...reasons]}`
      : listOf(texts);
    const missing = { title: 'Labels Missing', content };
    if (lackTexts.length < texts.length) {
      await showErrorBox(missing.title, missing.content);
      return planned - texts.length;
    }
    const buttons = ['OK', 'Print Anyway'];
    const { response } = await request('messageBox', {
      type: 'error',
      title: missing.title,
      message: missing.content,
      buttons,
      cancelId: 0,
    });
    if (buttons[response] !== 'Print Anyway') return planned - texts.length;
    const wanted = { ...print.wanted, asDrawn: lackTexts };
    const added = await dispatch(drawWanted({ ...print, id: `print-${crypto.randomUUID()}`, wanted }));
    return planned - texts.length + added;
  };

/** Draws and queues all labels of the print. Rejects when there are none, or some are missing; the others print. */
export const drawWhole =
  (print: Print): AppThunk<Promise<PrintFailures>> =>
  async (dispatch) => {
    const drawn = await dispatch(drawPrint(print));
    const { texts, planned, queued } = drawn;
    checkPlanned(planned, print);
    if (texts.length > 0) throw new LabelsMissing(texts.join('\n'), queued > 0);
    return drawn;
  };

/** Prints the selected data row, as often as the variable says that Form View has for it. */
export const printSelectedRow = (): AppThunk<Promise<number>> => (dispatch, getState) => {
  const { formPrintCopyVariable } = getState().ui;
  const copies = formPrintCopyVariable ? `{${formPrintCopyVariable}}` : 1;
  return dispatch(printCopy({ copies, useSelectedRow: true }));
};
