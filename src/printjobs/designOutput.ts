import { getPlatform } from '../lib/identity';
import { MOCK_MODE, MOCK_SAVE_LOCATION } from '../model/constants';
import { isSavingFiles } from '../model/labelForPrinter';
import type { LabelConfigRecord, PrintLogRecord } from '../model/records';
import { printLogPath } from './logFormat';

/** Where the design at that path writes files when the preview printer prints it. */
export const designOutput = (
  design: string,
  printLog: PrintLogRecord,
  { printerConfig }: LabelConfigRecord,
): { readonly log: string | null; readonly labels: string | null } => ({
  log: printLog.enabled ? printLogPath(printLog, { platform: getPlatform(), design }) : null,
  labels: (isSavingFiles(printerConfig[MOCK_MODE]) && printerConfig[MOCK_SAVE_LOCATION]) || null,
});
