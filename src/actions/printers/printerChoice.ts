import { isEqual } from '../../lib/values';
import {
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_SAVE,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
  MockPrinterId,
} from '../../model/constants';
import type { AppStateRecord, LabelConfigRecord, PrinterRecord } from '../../model/records';
import { isPreviewPrinter } from '../label/printerLabel';

/** The id of the printer to select when a new list arrives; null keeps the present selection. */
export const printerToSelect = (
  { printers: earlier, selectedPrinter: selected, labelConfig }: AppStateRecord,
  printers: readonly PrinterRecord[],
): string | null => {
  if (!selected) return MockPrinterId;
  const only = earlier.length === 1 && onlyPrinter(labelConfig, selected, printers);
  if (only) return only;
  const listed = printers.find(({ id }) => id === selected.id);
  if (!listed) return MockPrinterId;
  return isEqual(withoutCapabilities(listed), withoutCapabilities(selected)) ? null : listed.id;
};

/** The only real printer is the one that the user means, unless the design makes pages or files. */
export const onlyPrinter = (
  { printerConfig }: LabelConfigRecord,
  selected: PrinterRecord,
  printers: readonly PrinterRecord[],
): string | null => {
  if (!isPreviewPrinter(selected.id) || printerConfig[MOCK_TARGET_PRINTER]) return null;
  if ([MOCK_MODE_SHEET, MOCK_MODE_SAVE, MOCK_MODE_BATCH_PDF].includes(printerConfig[MOCK_MODE])) return null;
  const [real, ...more] = printers.filter(({ id }) => !isPreviewPrinter(id));
  return real && more.length === 0 ? real.id : null;
};

const withoutCapabilities = (printer: PrinterRecord): PrinterRecord => ({ ...printer, defaultConfig: {} });
