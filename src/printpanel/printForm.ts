import { forgetGoneRows } from '../actions/data/chosenRows';
import { updateLabelConfigVars } from '../actions/label/label';
import { isLoading } from '../model/busy';
import { PRINTER_ROWS } from '../model/constants';
import type { AppThunk } from '../model/store';
import { type PrintRequest, printCopy } from '../printjobs/PrintQueueActions';
import type { Form } from '../widgets/form/forms';
import { labelChangesFor } from './options';
import { printValues } from './printValues';

/** The Print tab's form. It changes the design's settings, and a print reads only those. */
export const printForm: Form = {
  name: 'print',
  initialValues: (state) => printValues(state).fields,
  store: (fields) => async (dispatch, getState) => {
    // What was typed into the design before must not reach the one that is being opened.
    if (isLoading(getState())) return true;
    if (PRINTER_ROWS in fields) forgetGoneRows();
    return dispatch(updateLabelConfigVars(labelChangesFor(fields)));
  },
};

const LEAST_MS_BETWEEN_PRINTS = 250;

let lastRequest = Number.NEGATIVE_INFINITY;

/**
 * Prints what the Print tab shows, also what was typed a moment ago. Whoever asks again while his labels are drawn means
 * the same ones. Options take the place of the design's own.
 */
export const handlePrintClick =
  (options?: PrintRequest): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (performance.now() - lastRequest < LEAST_MS_BETWEEN_PRINTS) return;
    lastRequest = performance.now();

    await dispatch(printCopy(options));
  };
