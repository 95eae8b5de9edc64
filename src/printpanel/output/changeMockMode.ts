/*
 * Stores a chosen output mode in the label's printer config and, once that has succeeded, clears
 * the number of copies unless the mode is MOCK_MODE_SHEET.
 */
import { updateLabelConfigWithAsync } from '../../actions/label/label';
import { MOCK_MODE, MOCK_MODE_SHEET, PRINTER_COPIES } from '../../model/constants';
import type { AppThunk } from '../../model/store';
import { changeField } from '../../widgets/form/forms';
import { printForm } from '../printForm';

/** Stores another mode at once. Only on sheets, copies still mean the same. */
export const changeMockMode =
  (mode: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const change = { name: MOCK_MODE, value: mode };
    if (!(await dispatch(updateLabelConfigWithAsync('printerConfig', change)))) {
      console.warn('Mock Mode selection error', mode);
      return;
    }
    // A failed update returns earlier, so the copies survive along with the old mode.
    if (mode !== MOCK_MODE_SHEET) dispatch(changeField(printForm, PRINTER_COPIES, null));
  };
