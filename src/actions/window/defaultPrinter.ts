import { THERMAL_MODE } from '../../model/constants';
import type { PrinterRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { setSetting } from './settings';

/** The new default printer. What it can't do otherwise becomes the default of new designs. */
export const setDefaultPrinter =
  (printer: Pick<PrinterRecord, 'id' | 'name'> & Partial<PrinterRecord>): AppThunk =>
  (dispatch) => {
    dispatch(setSetting('defaultPrinter', JSON.stringify(printer)));
    if (printer.dpi) dispatch(setSetting('defaultDPI', printer.dpi));
    if (printer.defaultConfig?.[THERMAL_MODE]) dispatch(setSetting('fullColor', false));
  };
