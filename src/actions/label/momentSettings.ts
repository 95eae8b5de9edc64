import type { Values } from '../../lib/values';
import {
  MOCK_TARGET_PRINTER,
  PRINTER_COPIES,
  PRINTER_ROWS,
  PRINTER_ROWS_CHOSEN,
  PRINTER_SETS,
  SHEET_PRINT_SKIP,
} from '../../model/constants';
import type { LabelConfigRecord } from '../../model/records';

// What prints this time, how often and where is kept with the design's settings, but says nothing about its label.

const KEYS: readonly string[] = [
  PRINTER_ROWS,
  PRINTER_ROWS_CHOSEN,
  PRINTER_COPIES,
  PRINTER_SETS,
  SHEET_PRINT_SKIP,
  MOCK_TARGET_PRINTER,
];

export const momentSettings = ({ printerConfig }: LabelConfigRecord): Values =>
  Object.fromEntries(KEYS.map((key) => [key, printerConfig[key] ?? null]));

export const withoutMomentSettings = (config: LabelConfigRecord): LabelConfigRecord => ({
  ...config,
  printerConfig: Object.fromEntries(
    Object.entries(config.printerConfig).filter(([key]) => !KEYS.includes(key)),
  ),
});
