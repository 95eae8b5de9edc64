import { type LabelChange, printerSetting } from '../actions/label/labelChanges';
import type { Values } from '../lib/values';
import * as keys from '../model/constants';

/** The changes of the design's label settings that a changed field stands for. */
type Store = (name: string, value: unknown) => readonly LabelChange[];

const inLabel: Store = (name, value) => [{ name, value }];
const inPrinterConfig: Store = (name, value) => [printerSetting(name, value)];
const ditherThreshold: Store = (name, value) => {
  const threshold = Math.min(Math.max(Number(value), 0), 1);
  return [{ name: keys.DITHER_CONFIG, value: { name, value: threshold } }];
};

/** A setting for which the printer lists the values that it takes, offered as a list among "Printer Settings". */
export interface ListedSetting {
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

/** A whole number of dots, typed or changed one by one. */
export interface Offset {
  readonly caption: string;
  /** In place of the caption while labels are found by a black line. */
  readonly blackLineCaption?: string;
  /** What a printer must be able to do for it. */
  readonly ability: string;
  /** Moves the print itself: sideways, or up and down. */
  readonly moves?: 'across' | 'along';
}

/** A setting that is on or off. */
export interface Check {
  readonly label: string;
  readonly help: string;
  /** What a printer must be able to do for it, where it stands among the printer's offsets. */
  readonly ability?: string;
}

/** A length of the page, told by what to measure: the word that matters stands in the middle. */
export interface PageMeasure {
  readonly group: 'size' | 'margin' | 'spacing';
  readonly help: readonly [begin: string, word: string, end: string];
  /** The spaces between labels have an arrow for a caption. */
  readonly caption?: string;
}

/** An option, and what its control needs where that is like others. */
interface PrintOption {
  readonly store: Store;
  readonly listed?: ListedSetting;
  readonly offset?: Offset;
  readonly check?: Check;
  readonly measure?: PageMeasure;
}

const listed = (listed: ListedSetting): PrintOption => ({ store: inPrinterConfig, listed });
const offset = (offset: Offset): PrintOption => ({ store: inPrinterConfig, offset });
const check = (store: Store, label: string, help: string, ability?: string): PrintOption => ({
  store,
  check: { label, help, ability },
});
const measure = (measure: PageMeasure): PrintOption => ({ store: inPrinterConfig, measure });

/**
 * Every option of the Print tab, and where it is stored. A field whose name has no row here is never stored. Controls
 * of one kind stand in this order.
 */
const options: Readonly<Record<string, Store | PrintOption>> = {
  metric: inLabel,
  autosizeOnPrint: inLabel,
  fullSVG: check(inLabel, 'Vectorize', 'Print will use SVG paths for increased print quality.'),
  restrictColors: check(
    inLabel,
    'Restrict Colors',
    'Restrict colors to remove anti-aliasing and create a blockier print. Useful for limited color prints.',
  ),
  printLabelBackground: check(
    inLabel,
    'Background',
    'Include background color in final label. Use this option to fix edge-to-edge printing, or fix all-black pages.',
  ),
  [keys.DITHER_KIND]: inLabel,
  [keys.DITHER_CONFIG_THRESHOLD_VALUE]: ditherThreshold,
  [keys.PRINTER_ROWS]: inPrinterConfig,
  [keys.PRINTER_ROWS_CHOSEN]: inPrinterConfig,
  [keys.PRINTER_COPIES]: inPrinterConfig,
  [keys.PRINTER_SETS]: inPrinterConfig,
  [keys.COLLATE_ROWS_AND_COPIES]: inPrinterConfig,
  [keys.IGNORE_JOB_HANDLES_COPIES]: inPrinterConfig,
  [keys.USE_PRINTER_ORIENTATION]: inPrinterConfig,
  [keys.SHEET_DIRECTION]: inPrinterConfig,
  [keys.SHEET_PRINT_DEBUG]: inPrinterConfig,
  [keys.SHEET_PRINT_SKIP]: inPrinterConfig,
  [keys.SHEET_SIZE_SCALE]: inPrinterConfig,
  [keys.SHEET_SIZE_WIDTH]: measure({
    group: 'size',
    caption: 'Width',
    help: ['Measure the ', 'width', ' of the page containing all of the labels.'],
  }),
  [keys.SHEET_SIZE_HEIGHT]: measure({
    group: 'size',
    caption: 'Height',
    help: ['Measure the ', 'height', ' of the page containing all of the labels.'],
  }),
  [keys.SHEET_MARGIN_LEFT]: measure({
    group: 'margin',
    caption: 'Left',
    help: ['Measure from the ', 'left', ' edge of the page to the first label.'],
  }),
  [keys.SHEET_MARGIN_RIGHT]: measure({
    group: 'margin',
    caption: 'Right',
    help: ['Measure from the ', 'right', ' edge of the page to the rightmost label.'],
  }),
  [keys.SHEET_MARGIN_TOP]: measure({
    group: 'margin',
    caption: 'Top',
    help: ['Measure from the ', 'top', ' edge of the page to the first label.'],
  }),
  [keys.SHEET_MARGIN_BOTTOM]: measure({
    group: 'margin',
    caption: 'Bottom',
    help: ['Measure from the ', 'bottom', ' edge of the page to the last label.'],
  }),
  [keys.SHEET_SPACING_H]: measure({
    group: 'spacing',
    help: ['Measure between each ', 'column', ' of labels.'],
  }),
  [keys.SHEET_SPACING_V]: measure({
    group: 'spacing',
    help: ['Measure between each ', 'row', ' of labels.'],
  }),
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
  [keys.CUT_MODE]: listed({ textOf: keys.textForCutMode, printerDefault: keys.CUT_MODE_DEFAULT }),
  [keys.BROTHER_COLOR_MODE]: listed({
    textOf: keys.textForBrotherColorMode,
    faceOf: (text) => `Color - ${text}`,
  }),
  [keys.SPEED]: listed({
    textOf: keys.textForSpeed,
    faceOf: (text) => `Speed: ${text}`,
    help: 'May be limited by printer model.',
    printerDefault: keys.DEFAULT_SPEED,
    fallback: () => keys.ALL_SPEEDS[keys.SPEED_DEFAULT_INDEX],
  }),
  [keys.DARKNESS]: listed({
    textOf: String,
    faceOf: (text) => `Print Darkness: ${text}`,
    help: 'Larger numbers are darker.',
    printerDefault: keys.DEFAULT_DARKNESS,
    fallback: (listed) => listed[Math.min(Math.round(listed.length / 2), listed.length - 1)],
  }),
  [keys.THERMAL_MODE]: listed({ textOf: keys.textForThermalMode, worthFrom: 2 }),
  [keys.SENSOR_MODE]: listed({
    textOf: (value) => `${keys.textForSensorMode(value)} Sensor`,
    worthFrom: 2,
  }),
  [keys.PRINT_MODE]: listed({ textOf: keys.textForPrintMode, worthFrom: 2 }),
  [keys.DYMO_IGNORE_UNPRINTABLE_AREA]: inPrinterConfig,
  tuneX: offset({ caption: 'Left-Right', ability: keys.tuneableX, moves: 'across' }),
  tuneY: offset({ caption: 'Up-Down', ability: keys.tuneableY, moves: 'along' }),
  [keys.STOP_POSITION]: offset({ caption: 'Stop', ability: keys.stopPositionable }),
  [keys.BLACK_MARK_OFFSET]: offset({ caption: 'Black Line', ability: keys.blackMarkOffsetPositionable }),
  [keys.GAP_DISTANCE]: offset({ caption: 'Gap', blackLineCaption: 'B-Line', ability: keys.gapPositionable }),
  [keys.GAP_AS_BLINE]: check(
    inPrinterConfig,
    'Black Line',
    'Sense labels using black line on backside.',
    keys.gapPositionable,
  ),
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

/** The options with a control of one kind, by name, in the order of the table. */
const ofKind = <Kind extends 'listed' | 'offset' | 'measure' | 'check'>(kind: Kind) =>
  Object.entries(options).flatMap(([name, option]) => {
    const control = typeof option === 'object' && option[kind];
    return control ? [{ name, ...control }] : [];
  });

/** The settings of which a printer lists the values. */
export const listedSettings: readonly Named<ListedSetting>[] = ofKind('listed');
export const pageMeasures: readonly Named<PageMeasure>[] = ofKind('measure');
export const offsets: readonly Named<Offset>[] = ofKind('offset');
export const checks: readonly Named<Check>[] = ofKind('check');

export type Named<Control> = Control & { readonly name: string };

export const checkOf = (name: string): Check => {
  const option = options[name];
  if (typeof option !== 'object' || !option.check) throw new Error(`${name} is no checkbox`);
  return option.check;
};
