import {
  IGNORE_JOB_HANDLES_COPIES,
  JOB_HANDLES_COPIES,
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
} from './constants';
import { isPreviewPrinter } from './labelForPrinter';
import type { PrintJobRecord } from './records';

/**
 * Who makes the copies of a label: the printer, which gets it once with their number; the page, which holds them side by
 * side; the document, which has a page or a file for each; or the queue, in which each copy is a job of its own.
 */
export type Repeater = 'printer' | 'page' | 'document' | 'queue';

export const repeaterOf = ({ printer, config }: Pick<PrintJobRecord, 'printer' | 'config'>): Repeater => {
  const mode = config[MOCK_MODE];
  if (mode === MOCK_MODE_SHEET || mode === MOCK_MODE_BATCH_PDF) return 'page';
  if (!isPreviewPrinter(printer.id)) return printer.defaultConfig[JOB_HANDLES_COPIES] ? 'printer' : 'queue';
  return config[MOCK_TARGET_PRINTER] && !config[IGNORE_JOB_HANDLES_COPIES] ? 'printer' : 'document';
};
