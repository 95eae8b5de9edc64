import { offersFullColor } from '../actions/printerLabel';
import { COLOR_MODE, COLOR_MODE_1C } from '../model/constants';
import type { LabelConfigRecord, PrinterRecord } from '../model/records';

/**
 * A label's settings as a printer can print them. The design may have been made for another one: who asks for a
 * single print doesn't change it.
 */
export const labelForPrinter = (label: LabelConfigRecord, printer: PrinterRecord): LabelConfigRecord =>
  offersFullColor(printer)
    ? label
    : { ...label, printerConfig: { ...label.printerConfig, [COLOR_MODE]: COLOR_MODE_1C } };
