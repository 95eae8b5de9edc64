import { importFailure } from '../actions/data/importFailure';
import {
  chosenRowsDoubt,
  doubtWasRead,
  meansOthers,
  shownRowDoubt,
  typedRowsDoubt,
  typedRowsWereRead,
} from '../actions/data/meantRows';
import { newestRowsTaken } from '../actions/data/newestRows';
import { showRowsOf } from '../actions/data/ownRows';
import { finishChanges } from '../actions/document/finishChanges';
import { showNewerFile } from '../actions/document/newerFile';
import { changedPicturesShown, showChangedPictures } from '../actions/objects/changedPictures';
import { incrementRendering } from '../actions/window/ui';
import { showErrorBox } from '../actions/window/windowDialogs';
import { listOf } from '../lib/texts';
import type { Values } from '../lib/values';
import {
  PRINTER_COPIES,
  PRINTER_ROWS,
  PRINTER_ROWS_CHOSEN,
  PRINTER_SETS,
  SHEET_PRINT_SKIP,
} from '../model/constants';
import type { AppStateRecord, ImportRecord, PrinterRecord } from '../model/records';
import type { AppThunk } from '../model/store';
import { loadVariableLibraries, prepareVariables } from '../variables/libraries';
import { parseRowStringIntoRows } from '../variables/rowText';
import { valuesLocale } from '../variables/valuesLocale';
import { resolveSets } from './amounts';
import { allowOutput } from './output';
import { NotPrintable } from './plan';
import type { PrintFailures } from './printLabels';
import { savedRows, withSavedRows } from './savedValues';
import {
  type RequestContext,
  type Shown,
  shownNow,
  submitLabelJobForRows,
  submitLabelJobForVariables,
  withShown,
} from './submission';
import { isUserWaiting, takeTurn } from './turns';

/** What differs from the design's own settings. */
export interface PrintOptions {
  /** A number, or a text that holds one or refers to a variable. */
  readonly copies?: number | string | null;
  readonly sets?: number | string | null;
  /** Prints a label for each map of variable values, in place of data rows. */
  readonly variables?: Values | readonly Values[] | null;
  readonly useSelectedRow?: boolean;
  /** With `useSelectedRow`: what a form held when its print was asked for. */
  readonly shown?: Shown;
  /** Which data rows, in the language of row texts. */
  readonly rows?: string | null;
  /** Places to leave empty on the first sheet page. */
  readonly skip?: number | null;
  /** So many of these labels came out before, and don't print again. */
  readonly labelsOut?: number;
  readonly requestContext?: RequestContext;
  /** Rejects when something is not printed; otherwise the user is told. */
  readonly throwErrors?: boolean;
}

/**
 * Prints the window's design. Resolves once every label is rendered and waits for the printer, with the number of these
 * labels.
 */
export const printCopy =
  (options?: PrintOptions): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    const { throwErrors = false, requestContext } = options ?? {};
    if (!options && isUserWaiting()) {
      console.log('oops, ignoring double-press on button');
      return 0;
    }
    const asker = requestContext ? 'program' : 'user';
    const asked = getState().dataImport;
    const { prepared, endTurn } = await dispatch(takeTurn(asker, () => dispatch(prepare(options, asked))));
    if (prepared instanceof Error) {
      endTurn();
      console.warn(prepared.message);
      if (throwErrors) throw prepared;
      const isNewPrint = getState().printQueue.spoolingProgress === null;
      if (prepared instanceof NotPrintable) await showErrorBox('Not Printed', prepared.message);
      else if (isNewPrint)
        await showErrorBox(
          'Not Printed',
          'The label is still being drawn. Please print again when it is there.',
        );
      return 0;
    }
    if (!prepared) {
      endTurn();
      return 0;
    }
    const { texts, isShown, planned } = await dispatch(submit(prepared, options ?? {}, asked))
      .finally(endTurn)
      .catch(async (error: Error) => {
        if (throwErrors || !(error instanceof NotPrintable)) throw error;
        await showErrorBox('Not Printed', error.message);
        return nothingMissing;
      });
    if (throwErrors && planned === 0 && !options?.labelsOut) throw new Error(nothingToPrint(options));
    if (texts.length === 0) return planned;
    if (throwErrors) throw new LabelsMissing(texts.join('\n'));
    if (!isShown) await showErrorBox('Labels Missing', listOf(texts));
    return planned - texts.length;
  };

const nothingToPrint = ({ copies }: PrintOptions = {}): string =>
  typeof copies === 'string' ? `Nothing to print: the number of copies is "${copies}"` : 'Nothing to print';

/** Some labels could not be drawn; others print. */
export class LabelsMissing extends Error {}

const nothingMissing: PrintFailures = { texts: [], isShown: false, planned: 0 };

/** Gives the printer, what prevents the print, or null when there is nothing to print. */
const prepare =
  (options: PrintOptions | undefined, asked: ImportRecord): AppThunk<Promise<PrinterRecord | Error | null>> =>
  async (dispatch, getState) => {
    const isUnattended = options?.requestContext !== undefined;
    if (!isUnattended) await dispatch(showRowsOf(asked));
    // Other programs' labels are of the newest version already, and a print under way keeps its own.
    if (!isUnattended && getState().printQueue.spoolingProgress === null) await dispatch(showNewerFile());
    const unread = isUnattended ? null : await newestRowsTaken().then(() => null, reasonOf);
    const obstacle = unread ?? (await dispatch(obstacleTo(isUnattended)));
    if (obstacle) return obstacle;
    if (isUnattended) await dispatch(showChangedPictures());
    else if (!(await dispatch(changedPicturesShown()))) return null;
    const { selectedPrinter, printQueue, labelConfig } = getState();
    const { printer = selectedPrinter, label, requestRef } = options?.requestContext ?? {};
    if (!options && printQueue.spoolingProgress !== null) {
      console.log('oops, ignoring double-press on button');
      return null;
    }
    if (!printer) {
      console.warn('no printer selected');
      return null;
    }
    const isAllowed = await dispatch(allowOutput(printer, { ...labelConfig, ...label }, requestRef));
    return isAllowed ? printer : null;
  };

const reasonOf = (error: Error): Error =>
  new NotPrintable(importFailure(error)?.text ?? `The data can not be read: ${error.message}`);

/** What prevents the print: it uses what is stored and drawn. */
const obstacleTo =
  (isUnattended: boolean): AppThunk<Promise<Error | null>> =>
  async (dispatch, getState) => {
    const unfinished = await dispatch(finishChanges({ isUnattended }));
    if (!unfinished) return null;
    return unfinished === 'unstored'
      ? new NotPrintable(
          'What was changed last could not be stored, so nothing was printed. Please try again.',
        )
      : new Error(
          `printCopy renderCount did not clear in time, aborting print. renderCount: ${getState().ui.renderCount}`,
        );
  };

const submit =
  (printer: PrinterRecord, options: PrintOptions, asked: ImportRecord): AppThunk<Promise<PrintFailures>> =>
  async (dispatch, getState) => {
    const { variables, requestContext } = options;
    const state = requestContext?.isOfFile ? withSavedRows(getState()) : getState();
    const { printerConfig } = state.labelConfig;
    const copies = options.copies || printerConfig[PRINTER_COPIES] || 1;
    const isOfRows = !(variables && Object.keys(variables).length > 0);
    const isOfFile = requestContext?.isOfFile && !options.rows;
    if (isOfRows && !isOfFile) refuseOtherRows(state, options, asked);
    const shown = shownNow(state, options.shown);
    dispatch(incrementRendering(1));
    try {
      // Scripts may also choose rows and copies.
      await (options.rows ? loadVariableLibraries() : prepareVariables(state));
      const sets = resolveSets(options.sets ?? printerConfig[PRINTER_SETS], withShown(state, shown));
      const skip = options.skip ?? printerConfig[SHEET_PRINT_SKIP] ?? 0;
      if (!isOfRows)
        return await dispatch(
          submitLabelJobForVariables(printer, { copies, sets, variables, skip, requestContext }),
        );
      const rows = options.useSelectedRow ? null : rowsToPrint(state, options);
      return await dispatch(
        submitLabelJobForRows(printer, {
          copies,
          sets,
          rows,
          skip,
          labelsOut: options.labelsOut,
          requestContext,
          shown,
        }),
      );
    } finally {
      dispatch(incrementRendering(-1));
    }
  };

/** Rows that may be others than those that were meant print once somebody has read it. */
const refuseOtherRows = (state: AppStateRecord, options: PrintOptions, asked: ImportRecord): void => {
  const text = options.rows ?? state.labelConfig.printerConfig[PRINTER_ROWS];
  const isShown = options.useSelectedRow || !text?.trim();
  const isSeen = !options.shown || options.shown.row === state.dataImport.selectedRow;
  const doubt = isShown ? isSeen && shownRowDoubt(state) : !options.rows && chosenRowsDoubt(state);
  if (doubt) {
    if (!options.requestContext) doubtWasRead();
    throw new NotPrintable(doubt);
  }
  const { dataSource } = state.dataImport;
  if (isShown && !options.requestContext && dataSource?.config.isOrder && dataSource !== asked.dataSource)
    throw new NotPrintable(
      'An order has come in this moment, and the label shows its rows now. Please look at it, and print again.',
    );
  const isFollowed = !options.rows && text === state.labelConfig.printerConfig[PRINTER_ROWS_CHOSEN];
  if (isShown || isFollowed || options.requestContext) return;
  const typedDoubt = !options.rows && typedRowsDoubt(state);
  if (typedDoubt) {
    typedRowsWereRead();
    throw new NotPrintable(typedDoubt);
  }
  if (meansOthers(text, asked, state.dataImport))
    throw new NotPrintable(
      'The data has changed in this moment, and these numbers mean other rows now. Please look at the rows to print, and print again.',
    );
};

/** Null for the data as the window shows it. */
const rowsToPrint = (
  state: AppStateRecord,
  { rows, requestContext }: PrintOptions,
): readonly number[] | null => {
  try {
    if (requestContext?.isOfFile && !rows) return savedRows(state, valuesLocale(state));
    const text = rows ?? state.labelConfig.printerConfig[PRINTER_ROWS];
    return parseRowStringIntoRows(text, state.dataImport, valuesLocale(state));
  } catch (error) {
    throw new NotPrintable((error as Error).message);
  }
};

/** Prints the selected data row, as often as the variable says that Form View has for it. */
export const printSelectedRow = (): AppThunk<Promise<number>> => (dispatch, getState) => {
  const { formPrintCopyVariable } = getState().ui;
  const copies = formPrintCopyVariable ? `{${formPrintCopyVariable}}` : 1;
  return dispatch(printCopy({ copies, useSelectedRow: true }));
};
