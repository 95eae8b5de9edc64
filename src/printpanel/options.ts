import { type LabelChange, printerSetting } from '../actions/label/labelChanges';
import type { Values } from '../lib/values';
import * as keys from '../model/constants';

/** The changes of the design's label settings that a changed field stands for. */
type Store = (name: string, value: unknown) => readonly LabelChange[];

const inLabel: Store = (name, value) => [{ name, value }];
const inPrinterConfig: Store = (name, value) => [printerSetting(name, value)];
/** A lone "-" is the beginning of a number. */
const offset: Store = (name, value) => (value === '-' ? [] : inPrinterConfig(name, value));
const ditherThreshold: Store = (name, value) => {
  const threshold = Math.min(Math.max(Number(value), 0), 1);
  return [{ name: keys.DITHER_CONFIG, value: { name, value: threshold } }];
};

/** Every option of the Print tab, and where it is stored. A field whose name has no row here is never stored. */
const options: Readonly<Record<string, Store>> = {
  metric: inLabel,
  autosizeOnPrint: inLabel,
  printLabelBackground: inLabel,
  restrictColors: inLabel,
  fullSVG: inLabel,
  [keys.DITHER_KIND]: inLabel,
  [keys.DITHER_CONFIG_THRESHOLD_VALUE]: ditherThreshold,
  tuneX: offset,
  tuneY: offset,
  [keys.PRINTER_ROWS]: inPrinterConfig,
  [keys.PRINTER_COPIES]: inPrinterConfig,
  [keys.PRINTER_SETS]: inPrinterConfig,
  [keys.COLLATE_ROWS_AND_COPIES]: inPrinterConfig,
  [keys.IGNORE_JOB_HANDLES_COPIES]: inPrinterConfig,
  [keys.USE_PRINTER_ORIENTATION]: inPrinterConfig,
  [keys.SHEET_DIRECTION]: inPrinterConfig,
  [keys.SHEET_PRINT_DEBUG]: inPrinterConfig,
  [keys.SHEET_PRINT_SKIP]: inPrinterConfig,
  [keys.SHEET_SIZE_SCALE]: inPrinterConfig,
  [keys.SHEET_SIZE_WIDTH]: inPrinterConfig,
  [keys.SHEET_SIZE_HEIGHT]: inPrinterConfig,
  [keys.SHEET_MARGIN_LEFT]: inPrinterConfig,
  [keys.SHEET_MARGIN_RIGHT]: inPrinterConfig,
  [keys.SHEET_MARGIN_TOP]: inPrinterConfig,
  [keys.SHEET_MARGIN_BOTTOM]: inPrinterConfig,
  [keys.SHEET_SPACING_H]: inPrinterConfig,
  [keys.SHEET_SPACING_V]: inPrinterConfig,
  [keys.MOCK_MODE]: inPrinterConfig,
  [keys.MOCK_IMAGE_QUALITY]: inPrinterConfig,
  [keys.MOCK_TARGET_PRINTER]: inPrinterConfig,
  [keys.MOCK_SAVE_LOCATION]: inPrinterConfig,
  [keys.MOCK_SAVE_FILENAME]: inPrinterConfig,
  [keys.PRINT_SETTINGS_WIN_COMPAT]: inPrinterConfig,
  [keys.PRINT_PAPER_ID]: inPrinterConfig,
  [keys.CUPS_DRIVER_OPTIONS]: inPrinterConfig,
  [keys.DPI_MODE]: inPrinterConfig,
  [keys.COLOR_MODE]: inPrinterConfig,
  [keys.COLOR_SPACE]: inPrinterConfig,
  [keys.DARKNESS]: inPrinterConfig,
  [keys.SPEED]: inPrinterConfig,
  [keys.THERMAL_MODE]: inPrinterConfig,
  [keys.PRINT_MODE]: inPrinterConfig,
  [keys.SENSOR_MODE]: inPrinterConfig,
  [keys.CUT_MODE]: inPrinterConfig,
  [keys.BROTHER_COLOR_MODE]: inPrinterConfig,
  [keys.DYMO_IGNORE_UNPRINTABLE_AREA]: inPrinterConfig,
  [keys.STOP_POSITION]: inPrinterConfig,
  [keys.BLACK_MARK_OFFSET]: inPrinterConfig,
  [keys.GAP_AS_BLINE]: inPrinterConfig,
  [keys.GAP_DISTANCE]: inPrinterConfig,
  [keys.GAP_OFFSET_DISTANCE]: inPrinterConfig,
};

/** Changed fields as changes of the design's label settings. */
export const labelChangesFor = (fields: Values): LabelChange[] =>
  Object.entries(fields).flatMap(([name, value]) => {
    if (Object.hasOwn(options, name)) return options[name]!(name, value);
    console.warn(`Print fieldChanged unknown property ${name} value:${JSON.stringify(value, null, 2)}`);
    return [];
  });
