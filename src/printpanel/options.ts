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

/** A setting for which the printer lists the values that it takes, offered as a list among "Printer Settings". */
export interface PrinterChoice {
  readonly textOf: (value: string) => string;
  /** The text on the list's face, where it says more than the chosen entry. */
  readonly faceOf?: (text: string) => string;
  readonly help?: string;
  /** With how many listed values there is something to choose; 1 without it. */
  readonly worthFrom?: number;
  /** Key of the value that the printer takes by itself. */
  readonly printerDefault?: string;
  /** Shown when neither the design nor the printer says anything; the first listed value without it. */
  readonly fallback?: (listed: readonly unknown[]) => unknown;
}

/** An option, and what its control needs where that is like others. */
interface PrintOption {
  readonly store: Store;
  readonly choice?: PrinterChoice;
}

const choice = (choice: PrinterChoice): PrintOption => ({ store: inPrinterConfig, choice });

/**
 * Every option of the Print tab, and where it is stored. A field whose name has no row here is never stored. Controls
 * of one kind stand in this order.
 */
const options: Readonly<Record<string, Store | PrintOption>> = {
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
  [keys.CUT_MODE]: choice({ textOf: keys.textForCutMode, printerDefault: keys.CUT_MODE_DEFAULT }),
  [keys.BROTHER_COLOR_MODE]: choice({
    textOf: keys.textForBrotherColorMode,
    faceOf: (text) => `Color - ${text}`,
  }),
  [keys.SPEED]: choice({
    textOf: keys.textForSpeed,
    faceOf: (text) => `Speed: ${text}`,
    help: 'May be limited by printer model.',
    printerDefault: keys.DEFAULT_SPEED,
    fallback: () => keys.ALL_SPEEDS[keys.SPEED_DEFAULT_INDEX],
  }),
  [keys.DARKNESS]: choice({
    textOf: String,
    faceOf: (text) => `Print Darkness: ${text}`,
    help: 'Larger numbers are darker.',
    printerDefault: keys.DEFAULT_DARKNESS,
    fallback: (listed) => listed[Math.min(Math.round(listed.length / 2), listed.length - 1)],
  }),
  [keys.THERMAL_MODE]: choice({ textOf: keys.textForThermalMode, worthFrom: 2 }),
  [keys.SENSOR_MODE]: choice({
    textOf: (value) => `${keys.textForSensorMode(value)} Sensor`,
    worthFrom: 2,
  }),
  [keys.PRINT_MODE]: choice({ textOf: keys.textForPrintMode, worthFrom: 2 }),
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
    if (Object.hasOwn(options, name)) return storeOf(options[name]!)(name, value);
    console.warn(`Print fieldChanged unknown property ${name} value:${JSON.stringify(value, null, 2)}`);
    return [];
  });

const storeOf = (option: Store | PrintOption): Store =>
  typeof option === 'function' ? option : option.store;

export type NamedChoice = PrinterChoice & { readonly name: string };

/** The settings of which a printer lists the values, in the order of their controls. */
export const printerChoices: readonly NamedChoice[] = Object.entries(options).flatMap(([name, option]) =>
  typeof option === 'object' && option.choice ? { name, ...option.choice } : [],
);
