import { incrementRendering } from '../actions/ui';
import { showErrorBox } from '../actions/windowDialogs';
import { wait } from '../lib/promises';
import type { Values } from '../lib/values';
import { PRINTER_COPIES, PRINTER_ROWS, PRINTER_SETS, SHEET_PRINT_SKIP } from '../model/constants';
import type { AppThunk } from '../model/store';
import { loadVariableLibraries, prepareVariables } from '../variables/libraries';
import { parseRowStringIntoRows } from '../variables/rowText';
import { storePendingChanges } from '../widgets/form/forms';
import { resolveSets } from './amounts';
import { awaitPrintReadiness } from './readiness';
import { type RequestContext, submitLabelJobForRows, submitLabelJobForVariables } from './submission';

const BUSY_WAIT_MS = 250;
const BUSY_WAITS = 8;

/** What differs from the design's own settings. */
export interface PrintOptions {
  /** A number, or a text that holds one or refers to a variable. */
  readonly copies?: number | string | null;
  readonly sets?: number | string | null;
  /** Prints a label for each map of variable values, in place of data rows. */
  readonly variables?: Values | readonly Values[] | null;
  readonly useSelectedRow?: boolean;
  /** Which data rows, in the language of row texts. */
  readonly rows?: string | null;
  /** Places to leave empty on the first sheet page. */
  readonly skip?: number | null;
  readonly requestContext?: RequestContext;
  /** Rejects when something is not printed; otherwise the user is told. */
  readonly throwErrors?: boolean;
}

/** Prints the window's design. Resolves once every label is rendered and waits for the printer. */
export const printCopy =
  (options?: PrintOptions): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    for (let left = BUSY_WAITS; ; left--) {
      if (!(await dispatch(storePendingChanges()))) {
        const text = 'What was changed last could not be stored, so nothing was printed. Please try again.';
        if (options?.throwErrors) throw new Error(text);
        return showErrorBox('Not Printed', text);
      }
      await awaitPrintReadiness();
      const { renderCount } = getState().ui;
      if (renderCount <= 0) break;
      if (left === 0) {
        const text = `printCopy renderCount did not clear in time, aborting print. renderCount: ${renderCount}`;
        console.warn(text);
        if (options?.throwErrors) throw new Error(text);
        return;
      }
      console.warn(`printCopy waiting for renderCount to clear... retries left: ${left}`);
      await wait(BUSY_WAIT_MS);
    }
    const state = getState();
    const { selectedPrinter, labelConfig, dataImport, printQueue } = state;
    if (!options && printQueue.spoolingProgress !== null) {
      console.log('oops, ignoring double-press on button');
      return;
    }
    if (!selectedPrinter) {
      console.warn('no printer selected');
      return;
    }
    const { printerConfig } = labelConfig;
    const { variables, requestContext, throwErrors, useSelectedRow } = options ?? {};
    const copies = options?.copies || printerConfig[PRINTER_COPIES] || 1;
    const sets = resolveSets(options?.sets ?? printerConfig[PRINTER_SETS], state);
    dispatch(incrementRendering(1));
    try {
      if (variables && Object.keys(variables).length > 0) {
        await dispatch(
          submitLabelJobForVariables(selectedPrinter, { copies, sets, variables, requestContext }),
        );
        return;
      }
      await (options?.rows ? loadVariableLibraries() : prepareVariables(state));
      let rows: readonly number[] | null = null;
      try {
        rows = parseRowStringIntoRows(options?.rows ?? printerConfig[PRINTER_ROWS], dataImport.data);
      } catch (error) {
        if (throwErrors) throw error;
        console.warn('printCopy rows:', error);
        rows = [];
      }
      const skip = options?.skip ?? printerConfig[SHEET_PRINT_SKIP] ?? 0;
      await dispatch(
        submitLabelJobForRows(selectedPrinter, {
          copies,
          sets,
          rows: useSelectedRow ? null : rows,
          skip,
          requestContext,
        }),
      );
    } finally {
      dispatch(incrementRendering(-1));
    }
  };

/** Prints the selected data row, as often as the variable says that Form View has for it. */
export const printSelectedRow = (): AppThunk<Promise<void>> => (dispatch, getState) => {
  const { formPrintCopyVariable } = getState().ui;
  const copies = formPrintCopyVariable ? `{${formPrintCopyVariable}}` : 1;
  return dispatch(printCopy({ copies, useSelectedRow: true }));
};
