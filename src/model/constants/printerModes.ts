/** Shows a mode value as text; values outside the table get the fallback. */
const texts =
  (table: Readonly<Record<string, string>>, fallback: string) =>
  (value: unknown): string =>
    typeof value === 'string' && Object.hasOwn(table, value) ? table[value]! : fallback;

// Output modes of the preview printer.
export const MOCK_MODE_PRINT = 'MOCK_MODE_PRINT';
export const MOCK_MODE_SHEET = 'MOCK_MODE_SHEET';
export const MOCK_MODE_SAVE = 'MOCK_MODE_SAVE';
export const MOCK_MODE_BATCH_PDF = 'MOCK_MODE_BATCH_PDF';
export const MOCK_MODE_DEFAULT = MOCK_MODE_PRINT;
/** Written by older versions; means MOCK_MODE_PRINT. */
export const MOCK_MODE_IMAGE_LEGACY = 'MOCK_MODE_IMAGE';

/**
 * The table is bound once and the result is a function of the mode. It accepts unknown values:
 * undefined, a number or a text without an entry all give 'Unknown' and never throw.
 * MOCK_MODE_IMAGE_LEGACY has no entry, so it gives 'Unknown' too unless it is turned into
 * MOCK_MODE_PRINT beforehand.
 */
export const textForMockMode = texts(
  {
    [MOCK_MODE_PRINT]: 'Single Label',
    [MOCK_MODE_SHEET]: 'Many Labels',
    [MOCK_MODE_SAVE]: 'Batch Images',
    [MOCK_MODE_BATCH_PDF]: 'Batch Sheets',
  },
  'Unknown',
);

const longTextForPDF = texts(
  {
    [MOCK_MODE_PRINT]: 'Each label becomes a page inside a PDF.',
    [MOCK_MODE_SHEET]: 'Tile labels across each page inside a PDF.',
    [MOCK_MODE_SAVE]: 'Generate individual label images and save them to your computer.',
    [MOCK_MODE_BATCH_PDF]:
      'Generate one-page PDFs, each filled with the same label, and save them to your computer.',
  },
  'Unknown',
);

/**
 * Has entries for two of the four modes; MOCK_MODE_SAVE and MOCK_MODE_BATCH_PDF give 'Unknown'
 * here and have their long texts only in the PDF table.
 */
const longTextForPrinter = texts(
  {
    [MOCK_MODE_PRINT]:
      'One label will print on each full label feed. Useful for thermal printers and labels on a roll.',
    [MOCK_MODE_SHEET]:
      'For each "page" ejected, multiple labels may print. Useful for complex groupings of labels, inkjet and laser sheets.',
  },
  'Unknown',
);

/**
 * The same mode reads differently by its use: MOCK_MODE_PRINT is a page inside a PDF with
 * `asPDFGenerator`, and one label on each feed without it. Leaving the flag out chooses the
 * printer's wording.
 */
export const longTextForMockMode = (mode: unknown, asPDFGenerator = false): string =>
  asPDFGenerator ? longTextForPDF(mode) : longTextForPrinter(mode);

/**
 * Resolutions are numbers, whereas the speeds below are texts; a strict comparison with '203'
 * fails.
 */
export const DPI_203 = 203;
export const DPI_300 = 300;
export const DPI_600 = 600;
export const DPI_1200 = 1200;

export const COLOR_MODE_1C = 'COLOR_MODE_1C';
export const COLOR_MODE_FULL = 'COLOR_MODE_FULL';
export const COLOR_SPACE_CMYK = 'COLOR_SPACE_CMYK';
export const COLOR_SPACE_RGB = 'COLOR_SPACE_RGB';
export const COLOR_SPACE_DEFAULT = COLOR_SPACE_RGB;
export const MOCK_IMAGE_QUALITY_DEFAULT = 70;
export const PRINT_SETTINGS_WIN_COMPAT_NONE = 'PRINT_SETTINGS_WIN_COMPAT_NONE';
export const PRINT_SETTINGS_WIN_COMPAT_RASTER_2 = 'PRINT_SETTINGS_WIN_COMPAT_RASTER_2';

export const THERMAL_MODE_DEFAULT = 'THERMAL_MODE_DEFAULT';
export const THERMAL_MODE_DIRECT = 'THERMAL_MODE_DIRECT';
export const THERMAL_MODE_TRANSFER = 'THERMAL_MODE_TRANSFER';
/**
 * The fallback names the setting, so that an unknown value can be told from one of another setting
 * where several are shown together.
 */
export const textForThermalMode = texts(
  {
    [THERMAL_MODE_DEFAULT]: 'Default Mode',
    [THERMAL_MODE_DIRECT]: 'Direct Thermal',
    [THERMAL_MODE_TRANSFER]: 'Thermal Transfer',
  },
  'Unknown Thermal Mode',
);

export const PRINT_MODE_DEFAULT = 'PRINT_MODE_DEFAULT';
export const PRINT_MODE_TEAR_OFF = 'PRINT_MODE_TEAR_OFF';
export const PRINT_MODE_PEEL_OFF = 'PRINT_MODE_PEEL_OFF';
export const PRINT_MODE_REWIND = 'PRINT_MODE_REWIND';
export const textForPrintMode = texts(
  {
    [PRINT_MODE_DEFAULT]: 'Default Print Mode',
    [PRINT_MODE_TEAR_OFF]: 'Tear Off',
    [PRINT_MODE_PEEL_OFF]: 'Peel Off',
    [PRINT_MODE_REWIND]: 'Rewind',
  },
  'Unknown Print Mode',
);

export const SENSOR_MODE_DEFAULT = 'SENSOR_MODE_DEFAULT';
export const SENSOR_MODE_REFLECTIVE = 'SENSOR_MODE_REFLECTIVE';
export const SENSOR_MODE_SEE_THROUGH = 'SENSOR_MODE_SEE_THROUGH';
export const textForSensorMode = texts(
  {
    [SENSOR_MODE_DEFAULT]: 'Default',
    [SENSOR_MODE_REFLECTIVE]: 'Reflective (Bline)',
    [SENSOR_MODE_SEE_THROUGH]: 'See Through (Gap)',
  },
  'Unknown Sensor Mode',
);

export const CUT_MODE_CUT_EACH = 'CUT_MODE_CUT_EACH';
export const CUT_MODE_CUT_BETWEEN_COPIES = 'CUT_MODE_CUT_BETWEEN_COPIES';
export const CUT_MODE_CUT_LAST = 'CUT_MODE_CUT_LAST';
export const CUT_MODE_NONE = 'CUT_MODE_NONE';
/**
 * Kept apart from CUT_MODE_NONE: that one is shown as a choice not to cut, this one as the lack of
 * a cutter.
 */
export const CUT_MODE_UNINSTALLED = 'CUT_MODE_UNINSTALLED';
export const textForCutMode = texts(
  {
    [CUT_MODE_CUT_EACH]: 'Cut Each',
    [CUT_MODE_CUT_BETWEEN_COPIES]: 'Cut Between Copies',
    [CUT_MODE_CUT_LAST]: 'Cut Last',
    [CUT_MODE_NONE]: 'Do Not Cut',
    [CUT_MODE_UNINSTALLED]: 'No Cutter Installed',
  },
  'Unknown Cut Mode',
);

export const BROTHER_COLOR_BLACK = 'BROTHER_COLOR_BLACK';
export const BROTHER_COLOR_RED = 'BROTHER_COLOR_RED';
export const textForBrotherColorMode = texts(
  { [BROTHER_COLOR_BLACK]: 'Black', [BROTHER_COLOR_RED]: 'Red' },
  'Unknown Color Mode',
);

/**
 * Speeds are texts that hold the inches per second: '3' is 3 × 25.4 = 76.2 mm/sec. They must be
 * converted before they are compared by size, since as text '10' sorts before '2'.
 */
export const SPEED_1 = '1';
export const SPEED_2 = '2';
export const SPEED_3 = '3';
export const SPEED_4 = '4';
export const SPEED_5 = '5';
export const SPEED_6 = '6';
export const SPEED_7 = '7';
export const SPEED_8 = '8';
export const SPEED_9 = '9';
export const SPEED_10 = '10';
export const SPEED_12 = '12';
/**
 * Ascending, without an 11: from '1' to '10' a speed stands at its number less one, but '12'
 * stands at index 10. An index can therefore not be computed from the speed throughout.
 */
export const ALL_SPEEDS: readonly string[] = [
  SPEED_1,
  SPEED_2,
  SPEED_3,
  SPEED_4,
  SPEED_5,
  SPEED_6,
  SPEED_7,
  SPEED_8,
  SPEED_9,
  SPEED_10,
  SPEED_12,
];
/**
 * Counts from 0: in ALL_SPEEDS it means '3', not '2'.
 */
export const SPEED_DEFAULT_INDEX = 2;

/**
 * Written out by hand for each speed, so a speed added to ALL_SPEEDS needs an entry here as well;
 * without one, textForSpeed shows it as unknown.
 */
const speedTexts = new Map([
  [SPEED_1, '1" \u2013\u00a025.4 mm/sec'],
  [SPEED_2, '2" \u2013 50.8 mm/sec'],
  [SPEED_3, '3" \u2013 76.2 mm/sec'],
  [SPEED_4, '4" \u2013 101.6 mm/sec'],
  [SPEED_5, '5" \u2013 127 mm/sec'],
  [SPEED_6, '6" \u2013 152.4 mm/sec'],
  [SPEED_7, '7" \u2013 177.8 mm/sec'],
  [SPEED_8, '8" \u2013 203.2 mm/sec'],
  [SPEED_9, '9" \u2013 220.5 mm/sec'],
  [SPEED_10, '10" - 245 mm/sec'],
  [SPEED_12, '12" - 294 mm/sec'],
]);

/**
 * The lookup is exact: '3' finds its text, while '03', '3.0' or the number 3 don't.
 */
export const textForSpeed = (speed: string): string => {
  const text = speedTexts.get(speed);
  if (text !== undefined) return text;
  // Unlike the tables made by `texts`, which fall back silently, this leaves the unknown value in
  // the console, since the returned text doesn't show it.
  console.log(`textForSpeed unknown: ${speed}`);
  return 'Unknown Speed';
};
