import { getPlatform } from '../lib/identity';
import { MOCK_MODE, MOCK_MODE_BATCH_PDF, MOCK_MODE_SAVE, MOCK_SAVE_LOCATION } from '../model/constants';
import type { LabelConfigRecord, PrintLogRecord } from '../model/records';
import { printLogPath } from './logLine';

const savingModes = [MOCK_MODE_SAVE, MOCK_MODE_BATCH_PDF];

/** Where the design at that path writes files when the preview printer prints it. */
export const designOutput = (
  design: string,
  printLog: PrintLogRecord,
  { printerConfig }: LabelConfigRecord,
): { readonly log: string | null; readonly labels: string | null } => ({
  log: printLog.enabled ? printLogPath(printLog, { platform: getPlatform(), design }) : null,
  labels: (savingModes.includes(printerConfig[MOCK_MODE]) && printerConfig[MOCK_SAVE_LOCATION]) || null,
});
