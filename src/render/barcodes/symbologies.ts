/*
 * Turns a table of rows into `Barcodes`, a map from the key in design files to the record of a
 * symbology. Each row names a group, which says what settings the symbology offers, and an option
 * text, which `BarcodeOptsToMap` parses into default options. `rawBarcodeToRecord` joins the two
 * over the defaults of `BarcodeRecord`. The map is built once, when the module loads, so the
 * groups and option texts have to stand above the rows that use them.
 */
import { defineRecord } from '../../lib/record';
import type { Values } from '../../lib/values';

// The symbologies that a design can hold. The texts live here and not in the renderer's own table, so that
// menus need no renderer; and the renderer's table doesn't say which of our settings a symbology takes.

/** One symbology, and which settings a barcode of it offers. */
export interface BarcodeRecord {
  /** Design files hold it. */
  readonly key: string;
  /** The renderer's name of the symbology. */
  readonly bcid: string;
  readonly desc: string;
  /** What a new barcode holds. */
  readonly text: string;
  /** The symbol has its own proportions, so its height can't be set. */
  readonly maintainRatio: boolean;
  /**
   * This flag and those below say what a barcode of the symbology offers; the values it starts
   * with are in `opts`.
   */
  readonly allowIncludeCheck: boolean;
  readonly allowIncludeText: boolean;
  readonly allowGuardWhitespace: boolean;
  readonly allowColumns: boolean;
  readonly allowSegments: boolean;
  readonly allowVersion: boolean;
  /**
   * The parsed option text. Numbers in it are strings, such as "2" for `columns=2`.
   */
  readonly opts: Values;
}
/**
 * The type and this maker of records share a name. The values are those of a plain linear code, so
 * a group names just what differs from it.
 */
export const BarcodeRecord = defineRecord<BarcodeRecord>({
  key: '',
  bcid: '',
  desc: '',
  text: '',
  maintainRatio: false,
  allowIncludeCheck: true,
  allowIncludeText: true,
  allowGuardWhitespace: false,
  allowColumns: false,
  allowSegments: false,
  allowVersion: false,
  opts: {},
});

/** What the renderer knows of a symbology. */
export interface SymbolEntry {
  readonly bcid: string;
  readonly desc: string;
  readonly text: string;
  /** Default options, `name` or `name=value`, with blanks between them. */
  readonly opts: string;
}

/**
 * Named because code looks the record up by it, as `isHalfSize` does. Design files hold the text,
 * so another one would no longer find their barcodes.
 */
export const BARCODE_QRCODE = 'BARCODE_QRCODE';
export const BARCODE_POSTNET = 'BARCODE_POSTNET';

/** Reads an option text. */
export const BarcodeOptsToMap = (text: string): Values => {
  // When a name comes twice, the later value wins.
  const options: Record<string, unknown> = {};
  // Quotes don't protect a blank: a value that holds one would fall into two options.
  for (const piece of text.split(' ')) {
    if (piece === '') continue;
    // Anything after a second "=" is lost: `a=b=c` gives `a` the value "b".
    const [name, value] = piece.split('=') as [string, string | undefined];
    // A bare name is a switch that is on, so `includetext` becomes true. `versions` alone is read
    // as a list.
    options[name] = value === undefined ? true : name === 'versions' ? sizeList(value) : optionValue(value);
  }
  return options;
};

/**
 * The group can replace `desc` and `text`, but not `opts`, `key` and `bcid`, which come after it.
 */
export const rawBarcodeToRecord = (
  key: string,
  { bcid, desc, text, opts }: SymbolEntry,
  group: Partial<BarcodeRecord>,
): BarcodeRecord => BarcodeRecord({ desc, text, ...group, opts: BarcodeOptsToMap(opts), key, bcid });

/**
 * Only the bare words become booleans; "false" in quotes stays a string. One pair of quotes around
 * the whole value is taken off, so `"12.5"` becomes 12.5, still a string.
 */
const optionValue = (value: string): string | boolean => {
  if (value === 'false') return false;
  if (value === 'true') return true;
  return value.replace(/^"(.*)"$/, '$1');
};

/**
 * Takes a JSON array as it is and splits a JSON string at its commas: `"8x8,9x9"` gives 8x8 and
 * 9x9.
 */
const sizeList = (value: string): string | string[] => {
  try {
    const sizes: unknown = JSON.parse(value);
    if (Array.isArray(sizes)) return sizes;
    if (typeof sizes === 'string') return sizes.split(',').map((size) => size.trim());
  } catch {}
  // Reached when the value is no JSON, as 8x8,9x9 without quotes, or is JSON of another kind, such
  // as a number. It stays one string.
  return value.replaceAll('"', '');
};

/**
 * Empty on purpose of the defaults: a check digit and a text are offered, and the height can be
 * set.
 */
const linear: Partial<BarcodeRecord> = {};
const linearWithGuard: Partial<BarcodeRecord> = { allowGuardWhitespace: true };
const linearWithoutText: Partial<BarcodeRecord> = { allowIncludeText: false };
/**
 * `maintainRatio` also steers other code: `barsOf` and `isCutOff` take a barcode with it as one to
 * be read whole, not along a line.
 */
const twoDimensional: Partial<BarcodeRecord> = {
  maintainRatio: true,
  allowIncludeText: false,
  allowIncludeCheck: false,
  allowGuardWhitespace: false,
};
/**
 * This group and the two below each add one setting to the two-dimensional ones.
 */
const withColumns: Partial<BarcodeRecord> = { ...twoDimensional, allowColumns: true };
const withSegments: Partial<BarcodeRecord> = { ...twoDimensional, allowSegments: true };
const withVersion: Partial<BarcodeRecord> = { ...twoDimensional, allowVersion: true };

/**
 * Sides of the square Data Matrix symbols, in modules.
 */
const squareSizes = [
  10, 12, 14, 16, 18, 20, 22, 24, 26, 32, 36, 40, 44, 48, 52, 64, 72, 80, 88, 96, 104, 120, 132, 144,
];
/**
 * Gives `versions=["10x10","12x12",...]`. `JSON.stringify` puts no blanks between the sizes, which
 * keeps the list in one piece when the option text is split.
 */
const dataMatrixSizes = `versions=${JSON.stringify(squareSizes.map((side) => `${side}x${side}`))}`;

// Only options named here follow the settings of a barcode. "=false" offers a setting that starts switched off.
// The bars of the postal codes have a height that the post prescribes.
const characters = 'parse=false';
/**
 * Both start switched off, yet are offered because they are named.
 */
const functions = 'parse=false parsefnc=false';
const check = 'includetext includecheck includecheckintext';
const guard = 'includetext guardwhitespace';
/**
 * (01) marks an article number of 14 digits. The last is its check digit: the 13 before it have
 * the weighted sum 121, which leaves 9 to the next ten.
 */
const article = '(01)09521234567899';
/**
 * The same article with (10), a batch number, behind it.
 */
const articleAndBatch = '(01)09521234567899(10)AB12';

/**
 * Five strings in a row look alike to the compiler, so a swap of two of them goes unnoticed.
 */
type Row = readonly [
  key: string,
  bcid: string,
  desc: string,
  text: string,
  opts: string,
  group: Partial<BarcodeRecord>,
];

/**
 * The order is that of the menus, and a key used twice would replace the earlier row. Go by the
 * `bcid` and not by the key, as `BARCODE_GS1DATABAR` holds a GS1 DataMatrix. A sample text must
 * suit its symbology, and checkDigit.test.ts expects `twoReadings` to find none of them ambiguous:
 * the one of EAN-13 has 12 digits, but with a zero in front its last digit would be no valid check
 * digit.
 */
const rows: readonly Row[] = [
  ['BARCODE_AZTEC', 'azteccode', 'Aztec Code', 'Aztec 12345', functions, twoDimensional],
  ['BARCODE_CODEABAR', 'rationalizedCodabar', 'Codabar', 'A1234567B', check, linear],
  ['BARCODE_CODE11', 'code11', 'Code 11', '123-4567', check, linear],
  ['BARCODE_CODE39', 'code39', 'Code 39', 'CODE 39', check, linear],
  ['BARCODE_CODE39_EXT', 'code39ext', 'Code 39 Extended', 'Code 39 ext', `${check} ${characters}`, linear],
  ['BARCODE_CODE93', 'code93', 'Code 93', 'CODE 93', 'includetext', linear],
  ['BARCODE_CODE128', 'code128', 'Code 128', 'Code 128', `includetext ${functions}`, linear],
  [
    'BARCODE_DATAMATRIX',
    'datamatrix',
    'Data Matrix',
    '12345',
    `${functions} ${dataMatrixSizes}`,
    withVersion,
  ],
  [
    'BARCODE_DATAMATRIXRECT',
    'datamatrixrectangular',
    'Data Matrix, rectangular',
    '12345',
    functions,
    twoDimensional,
  ],
  ['BARCODE_EAN8', 'ean8', 'EAN-8', '9521234', guard, linearWithGuard],
  ['BARCODE_EAN13', 'ean13', 'EAN-13', '952123456789', guard, linearWithGuard],
  ['BARCODE_EAN14', 'ean14', 'EAN-14', '(01)0952123456789', guard, linearWithGuard],
  ['BARCODE_GS1_128', 'gs1-128', 'GS1-128', articleAndBatch, 'includetext', linear],
  ['BARCODE_GS1DATABAR', 'gs1datamatrix', 'GS1 DataMatrix', articleAndBatch, dataMatrixSizes, withVersion],
  [
    'BARCODE_DATABAR_EXPANDED',
    'databarexpanded',
    'GS1 DataBar Expanded',
    articleAndBatch,
    '',
    linearWithoutText,
  ],
  [
    'BARCODE_DATABAR_EXPANDED_STACKED',
    'databarexpandedstacked',
    'GS1 DataBar Expanded Stacked',
    articleAndBatch,
    'segments=4',
    withSegments,
  ],
  ['BARCODE_DATABAR_STACKED', 'databarstacked', 'GS1 DataBar Stacked', article, '', linearWithoutText],
  ['BARCODE_GS1DATABAROMNI', 'databaromni', 'GS1 DataBar Omnidirectional', article, 'includetext', linear],
  ['BARCODE_HIBC_CODE39', 'hibccode39', 'HIBC Code 39', 'A123PART5', 'includetext', linear],
  ['BARCODE_HIBC_CODE128', 'hibccode128', 'HIBC Code 128', 'A123PART5', 'includetext', linear],
  ['BARCODE_HIBC_DATA_MATRIX', 'hibcdatamatrix', 'HIBC Data Matrix', 'A123PART5', '', twoDimensional],
  [
    'BARCODE_HIBC_DATA_MATRIXRECT',
    'hibcdatamatrixrectangular',
    'HIBC Data Matrix, rectangular',
    'A123PART5',
    '',
    twoDimensional,
  ],
  ['BARCODE_HIBC_QRCODE', 'hibcqrcode', 'HIBC QR Code', 'A123PART5', 'eclevel=M', twoDimensional],
  ['BARCODE_ISBN', 'isbn', 'ISBN', '978-1-234-56789-7', 'includetext', linear],
  ['BARCODE_ITF', 'interleaved2of5', 'Interleaved 2 of 5', '1234567', check, linear],
  ['BARCODE_ITF14', 'itf14', 'ITF-14', '0952123456789', 'includetext', linear],
  ['BARCODE_MICRO_QRCODE', 'microqrcode', 'Micro QR Code', '12345', characters, twoDimensional],
  ['BARCODE_MSI', 'msi', 'MSI Modified Plessey', '1234567', check, linear],
  ['BARCODE_PDF417', 'pdf417', 'PDF417', 'PDF417 12345', `columns=2 ${characters}`, withColumns],
  [
    'BARCODE_PDF417_COMPACT',
    'pdf417compact',
    'Compact PDF417',
    'PDF417 12345',
    `columns=2 ${characters}`,
    withColumns,
  ],
  ['BARCODE_MICRO_PDF417', 'micropdf417', 'MicroPDF417', 'MicroPDF417', characters, twoDimensional],
  ['BARCODE_GS1QRCODE', 'gs1qrcode', 'GS1 QR Code', articleAndBatch, 'eclevel=M', withVersion],
  [BARCODE_QRCODE, 'qrcode', 'QR Code', 'https://example.com', `eclevel=M ${functions}`, withVersion],
  [
    'BARCODE_ROYAL_MAIL',
    'royalmail',
    'Royal Mail 4-State Customer Code',
    'AB12CD3E',
    'includetext height=5',
    linear,
  ],
  ['BARCODE_KIX', 'kix', 'KIX (Dutch postal 4-state)', '1234AB56', 'includetext height=5', linear],
  ['BARCODE_SSCC18', 'sscc18', 'SSCC-18', '(00)09521234567890123', 'includetext', linear],
  ['BARCODE_UPCA', 'upca', 'UPC-A', '01234567890', 'includetext', linear],
  ['BARCODE_UPCE', 'upce', 'UPC-E', '0123456', 'includetext', linear],
  [BARCODE_POSTNET, 'postnet', 'USPS POSTNET', '12345', 'includetext height=3', linear],
  [
    'BARCODE_ONECODE',
    'onecode',
    'USPS Intelligent Mail',
    '0123456789012345678912345',
    'includetext height=4',
    linear,
  ],
];

/** All symbologies in the order of the menus. */
export const Barcodes: ReadonlyMap<string, BarcodeRecord> = new Map(
  rows.map(([key, bcid, desc, text, opts, group]) => [
    key,
    rawBarcodeToRecord(key, { bcid, desc, text, opts }, group),
  ]),
);
