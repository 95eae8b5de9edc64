/*
 * Translates a batch of changed form fields into changes of the design. The name of a field
 * decides the shape: label settings become a plain name and value, printer settings and offsets go
 * through `printerSetting`, and the dither threshold is wrapped in its config. A field may also
 * yield no change at all.
 */
import { type LabelChange, printerSetting } from '../actions/label/labelChanges';
import type { Values } from '../lib/values';
import * as keys from '../model/constants';

// Where the fields of the Print tab are stored.

const labelSettings: ReadonlySet<string> = new Set([
  'metric',
  'autosizeOnPrint',
  keys.DITHER_KIND,
  'printLabelBackground',
  'restrictColors',
  'fullSVG',
]);

/**
 * A new printer field has to be entered here. Without that its control still reports changes, but
 * they end at the warning below and are never stored.
 */
const printerSettings: ReadonlySet<string> = new Set([
  keys.PRINTER_ROWS,
  keys.PRINTER_COPIES,
  keys.PRINTER_SETS,
  keys.COLLATE_ROWS_AND_COPIES,
  keys.IGNORE_JOB_HANDLES_COPIES,
  keys.USE_PRINTER_ORIENTATION,
  keys.SHEET_DIRECTION,
  keys.SHEET_PRINT_DEBUG,
  keys.SHEET_PRINT_SKIP,
  keys.SHEET_SIZE_SCALE,
  keys.SHEET_SIZE_WIDTH,
  keys.SHEET_SIZE_HEIGHT,
  keys.SHEET_MARGIN_LEFT,
  keys.SHEET_MARGIN_RIGHT,
  keys.SHEET_MARGIN_TOP,
  keys.SHEET_MARGIN_BOTTOM,
  keys.SHEET_SPACING_H,
  keys.SHEET_SPACING_V,
  keys.MOCK_MODE,
  keys.MOCK_IMAGE_QUALITY,
  keys.MOCK_TARGET_PRINTER,
  keys.MOCK_SAVE_LOCATION,
  keys.MOCK_SAVE_FILENAME,
  keys.PRINT_SETTINGS_WIN_COMPAT,
  keys.PRINT_PAPER_ID,
  keys.CUPS_DRIVER_OPTIONS,
  keys.DPI_MODE,
  keys.COLOR_MODE,
  keys.COLOR_SPACE,
  keys.DARKNESS,
  keys.SPEED,
  keys.THERMAL_MODE,
  keys.PRINT_MODE,
  keys.SENSOR_MODE,
  keys.CUT_MODE,
  keys.BROTHER_COLOR_MODE,
  keys.DYMO_IGNORE_UNPRINTABLE_AREA,
  keys.STOP_POSITION,
  keys.BLACK_MARK_OFFSET,
  keys.GAP_AS_BLINE,
  keys.GAP_DISTANCE,
  keys.GAP_OFFSET_DISTANCE,
]);

/** Offsets, of which a lone "-" is the beginning of a number. */
const offsets: ReadonlySet<string> = new Set(['tuneX', 'tuneY']);

/** Changed fields as changes of the design's label settings. */
export const labelChangesFor = (fields: Values): LabelChange[] =>
  Object.entries(fields).flatMap(([name, value]) => {
    if (labelSettings.has(name)) return { name, value };
    // The change is addressed to the dither config, and the threshold's own name travels inside
    // the value. Numbers are held between 0 and 1: '1.5' is stored as 1, and -0.2 as 0.
    if (name === keys.DITHER_CONFIG_THRESHOLD_VALUE) {
      const threshold = Math.min(Math.max(Number(value), 0), 1);
      return { name: keys.DITHER_CONFIG, value: { name, value: threshold } };
    }
    if (printerSettings.has(name)) return printerSetting(name, value);
    // A lone "-" gives no change, so the stored offset stays as it is until a digit follows, as in
    // "-3".
    if (offsets.has(name)) return value === '-' ? [] : printerSetting(name, value);
    // An unknown name is dropped without an error, so the other fields of the same batch are still
    // stored.
    console.warn(`Print fieldChanged unknown property ${name} value:${JSON.stringify(value, null, 2)}`);
    return [];
  });
