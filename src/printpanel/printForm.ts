import { isLabelChangePending, updateLabelConfigVars } from '../actions/label/label';
import { showErrorBox } from '../actions/window/windowDialogs';
import { retryOperation } from '../lib/promises';
import { isLoading } from '../model/busy';
import type { AppThunk } from '../model/store';
import { type PrintOptions, printCopy } from '../printjobs/PrintQueueActions';
import { type Form, storeForm } from '../widgets/form/forms';
import { labelChangesFor } from './options';
import { printValues } from './printValues';

/** The Print tab's form. It changes the design's settings, and a print reads only those. */
export const printForm: Form = {
  name: 'print',
  initialValues: (state) => printValues(state).fields,
  store: (fields) => async (dispatch, getState) => {
    // What was typed into the design before must not reach the one that is being opened.
    if (isLoading(getState())) return true;
    return dispatch(updateLabelConfigVars(labelChangesFor(fields)));
  },
};

const LEAST_MS_BETWEEN_PRINTS = 250;
const STORED_CHECK_MS = 100;
const STORED_CHECKS = 10;

let lastRequest = Number.NEGATIVE_INFINITY;

/** Prints what the Print tab shows, also what was typed a moment ago. Options take the place of the design's own. */
export const handlePrintClick =
  (options?: PrintOptions): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (performance.now() - lastRequest < LEAST_MS_BETWEEN_PRINTS) return;
    lastRequest = performance.now();

    try {
      await dispatch(storeForm(printForm));
    } catch (error) {
      console.error('Error in fieldChanged after FORM_PRINT_TRIGGER:', error);
      return showErrorBox('Not Printed', (error as Error).message);
    }
    const checkStored = async () => {
      if (isLabelChangePending()) throw new Error('isChangeRunning is true, aborting printCopy');
    };
    await retryOperation(
      checkStored,
      STORED_CHECK_MS,
      STORED_CHECKS,
      'Print form fieldChanged printCopy FORM_PRINT_TRIGGER',
    );
    await dispatch(printCopy(options));
  };
