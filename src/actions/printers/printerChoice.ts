import { isEqual } from '../../lib/values';
import { MOCK_TARGET_PRINTER, MockPrinterId } from '../../model/constants';
import type { AppStateRecord, PrinterRecord } from '../../model/records';
import { isPreviewPrinter } from '../label/printerLabel';

/** The id of the printer to select when a new list arrives; null keeps the present selection. */
export const printerToSelect = (
  { printers: earlier, selectedPrinter: selected, labelConfig }: AppStateRecord,
  printers: readonly PrinterRecord[],
): string | null => {
  if (!selected) return MockPrinterId;
  const isPlainPreview = isPreviewPrinter(selected.id) && !labelConfig.printerConfig[MOCK_TARGET_PRINTER];
  // The first real printer that is plugged in is the one the user means.
  if (isPlainPreview && earlier.length === 1 && printers.length === 2) {
    const real = printers.find(({ id }) => !isPreviewPrinter(id));
    if (!real) console.log('enumerateSuccess could not find firstRealPrinter');
    return real?.id ?? null;
  }
  const listed = printers.find(({ id }) => id === selected.id);
  if (!listed) return MockPrinterId;
  return isEqual(withoutCapabilities(listed), withoutCapabilities(selected)) ? null : listed.id;
};

const withoutCapabilities = (printer: PrinterRecord): PrinterRecord => ({ ...printer, defaultConfig: {} });
