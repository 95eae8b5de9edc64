import { isPreviewPrinter, offersFullColor, printedDpi } from '../actions/label/printerLabel';
import { COLOR_MODE, COLOR_MODE_1C, DPI_MODE } from '../model/constants';
import type { LabelConfigRecord, PrinterRecord } from '../model/records';

/**
 * A label's settings as a printer can print them. The design may have been made for another one: who asks for a
 * single print doesn't change it.
 */
export const labelForPrinter = (label: LabelConfigRecord, printer: PrinterRecord): LabelConfigRecord => {
  const dpi = printedDpi(printer, label.dpi);
  const printerConfig = {
    ...label.printerConfig,
    ...(isPreviewPrinter(printer.id) && { [DPI_MODE]: dpi }),
    ...(!offersFullColor(printer) && { [COLOR_MODE]: COLOR_MODE_1C }),
  };
  return { ...label, dpi, printerConfig };
};
