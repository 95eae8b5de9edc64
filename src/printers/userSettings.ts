import type { Values } from '../lib/values';
import {
  CUT_MODE_DEFAULT,
  DEFAULT_DARKNESS,
  DEFAULT_SPEED,
  MOCK_TARGET_PRINTER_SETTINGS,
  MockPrinterId,
  OWN_DEFAULTS,
  PRINTER_SETTINGS_NETWORK_SHARE,
  PRINTER_SETTINGS_NICKNAME,
  PRINTER_SETTINGS_PDF_COPIES,
  SYSTEM_PRINTERS,
} from '../model/constants';
import type { PrinterRecord } from '../model/records';

/** What the user set for each printer, by printer id. */
export type PrinterUserSettings = Readonly<Record<string, Values>>;

/**
 * Lays the user's settings over a printer. What they leave out is empty, also where the printer has a default: that
 * stays among the printer's own.
 */
export const withUserSettings = (record: PrinterRecord, settings: Values | undefined): PrinterRecord => {
  if (!settings) return record;
  const entries = [PRINTER_SETTINGS_PDF_COPIES, DEFAULT_SPEED, DEFAULT_DARKNESS, CUT_MODE_DEFAULT];
  const { [OWN_DEFAULTS]: own, ...capabilities } = record.defaultConfig;
  const defaultConfig: Values = {
    ...capabilities,
    [OWN_DEFAULTS]: own ?? Object.fromEntries(entries.map((key) => [key, capabilities[key] ?? null])),
    ...Object.fromEntries(entries.map((key) => [key, settings[key] ?? null])),
    ...(record.id === MockPrinterId && {
      [MOCK_TARGET_PRINTER_SETTINGS]: settings[SYSTEM_PRINTERS] ?? null,
    }),
  };
  return {
    ...record,
    nickname: settings[PRINTER_SETTINGS_NICKNAME] ?? null,
    networkShare: settings[PRINTER_SETTINGS_NETWORK_SHARE] ?? false,
    defaultConfig,
  };
};
