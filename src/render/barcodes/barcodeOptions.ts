import { Color } from 'fabric';
import { westernDigits } from '../../lib/digits';
import type { Values } from '../../lib/values';
import { checkDigit } from './checkDigit';
import { DOT_A_MODULE, FIX_QRCODE_HALF_SIZE, HALF_SIZE } from './halfSize';
import { BARCODE_POSTNET, BARCODE_QRCODE, type BarcodeRecord } from './symbologies';
import { westernText } from './westernText';

// From a barcode's settings to what the renderer is asked for.

export const DefaultBarColor = '000000';
export const FREE_ROTATION = '*';

/** What the renderer is asked to draw. */
export interface RendererOptions extends Values {
  readonly bcid: string;
  readonly text: string;
}

/** The settings that replace a symbology's default option of the same name. */
const mergedOptions = [
  'eclevel',
  'includecheck',
  'includetext',
  'guardwhitespace',
  'columns',
  'segments',
  'version',
  'parse',
  'parsefnc',
  'scale',
  'height',
];

/** The settings of a new barcode. */
export const newBarcodeConfig = (symbology: BarcodeRecord, ink: string, text?: string): Values => {
  const { opts, key } = symbology;
  const color = ink.replace('#', '').toLowerCase();
  const config: Record<string, unknown> = {
    error: null,
    originX: 'center',
    originY: 'center',
    scale: opts.scale ?? (key === BARCODE_QRCODE ? 6 : 2),
    rotate: 'N',
    height: opts.height ?? 15,
    includecheck: true,
    includetext: opts.includetext ?? true,
    columns: opts.columns,
    segments: opts.segments,
    guardwhitespace: true,
    barcolor: color,
    textcolor: color,
    fill: color,
    [FIX_QRCODE_HALF_SIZE]: true,
    ...symbology,
    allowIncludeCheck: 'includecheck' in opts,
  };
  if (text !== undefined) config.text = text;
  const unused = {
    height: symbology.maintainRatio,
    includecheck: !('includecheck' in opts),
    includetext: !symbology.allowIncludeText,
    guardwhitespace: !symbology.allowGuardWhitespace,
    columns: !symbology.allowColumns,
    segments: !symbology.allowSegments,
  };
  for (const [name, isUnused] of Object.entries(unused)) if (isUnused) delete config[name];
  return config;
};

/** A symbology's default options with the barcode's settings over them; settings it doesn't know are left out. */
export const mergeConfigs = (defaults: Values, config: Values): Values => {
  const merged: Record<string, unknown> = { ...defaults };
  for (const name of mergedOptions)
    if (name in defaults && config[name] !== undefined) merged[name] = config[name];
  return merged;
};

export const rendererOptions = (config: Values): RendererOptions => {
  const isFree = config.rotate === FREE_ROTATION;
  const { versions, ...merged } = mergeConfigs(config.opts ?? {}, config);
  const color = barColor(config);
  const options: Record<string, unknown> = {
    bcid: config.bcid,
    text: barcodeData(config),
    barcolor: color,
    textcolor: color,
    ...merged,
    rotate: isFree ? 'N' : config.rotate,
    scale: isFree ? 1 : (merged.scale ?? config.scale),
    [FIX_QRCODE_HALF_SIZE]: config[FIX_QRCODE_HALF_SIZE],
    [HALF_SIZE]: config[HALF_SIZE],
    [DOT_A_MODULE]: config[DOT_A_MODULE],
  };
  if (!config.maintainRatio) options.height = config.height;
  const version = config.allowVersion ? fixedVersion(config.version, versions) : undefined;
  if (version) options.version = version;
  return { ...options, ...neededOptions[config.bcid]?.(options as RendererOptions) } as RendererOptions;
};

/**
 * Tables have these numbers without dashes. The renderer wants some: where they belong only the agencies' lists tell, so
 * the line that people read has none either.
 */
const undashedIsbn = ({ text, includetext }: RendererOptions): Values => {
  const [, prefix = '978', digits, check = '', addOn] =
    /^(97[89])?(\d{9})([\dX])?( \d+)?$/.exec(text.trim()) ?? [];
  if (!digits) return {};
  const dashed = `${digits[0]}-${digits.slice(1, 4)}-${digits.slice(4)}${check && `-${check}`}`;
  const isNew = /^97[89]\d{9}/.test(text.trim());
  const label = `ISBN ${prefix}${digits}${checkDigit(prefix + digits)}`;
  return {
    text: `${isNew ? `${prefix}-` : ''}${dashed}${addOn ?? ''}`,
    ...(includetext && { isbntext: label }),
  };
};

/** What a symbology needs whatever is set. */
const neededOptions: Readonly<Record<string, (options: RendererOptions) => Values>> = {
  // Nobody can read Code 93 without its check characters.
  code93: () => ({ includecheck: true }),
  code128: westernText,
  sscc18: ({ text }) => ({ text: identified(text, '(00)') }),
  ean14: ({ text }) => ({ text: identified(text, '(01)') }),
  databaromni: ({ text }) => ({ text: identified(text, '(01)') }),
  databarstacked: ({ text }) => ({ text: identified(text, '(01)') }),
  isbn: undashedIsbn,
};

/** Scanners and tables give these numbers without the identifier that the barcode begins with. */
const identified = (text: string, identifier: string): string =>
  /^[\d ]+$/.test(text) ? identifier + text : text;

/** Codes that may hold a text for people, where marks and blanks that don't break belong to the writing. */
const HOLDS_TEXTS =
  /^(?:(?:micro)?qrcode|datamatrix(?:rectangular)?|azteccode|(?:micro)?pdf417(?:compact)?)$/;

/** Pasted texts bring characters that nobody sees. A scanner would read them, and whatever looks the code up find nothing. */
const withoutUnseen = (text: string, bcid: string): string => {
  if (!HOLDS_TEXTS.test(bcid)) return text.replace(/[\u00a0\u2009\u202f]/g, ' ').replace(/\p{Cf}/gu, '');
  const isOtherScript = /[^\0-\u02ff\u2000-\u2bff\ufeff]/.test(text);
  return isOtherScript ? text : text.replace(/(?!\u00ad)\p{Cf}/gu, '');
};

/** Numbers have the digits 0 to 9, which dates have not in every language: what reads them expects no others. */
const barcodeData = ({ renderedText, text, key, bcid }: Values): string => {
  const data = withoutUnseen(String(typeof renderedText === 'string' ? renderedText : (text ?? '')), bcid)
    .replaceAll('\\t', '\t')
    .replaceAll('\n', '\r\n')
    .replaceAll('\\n', '\r\n');
  // Phones show a text as it is written.
  if (/^(?:micro)?qrcode$/.test(bcid)) return data;
  const digits = westernDigits(key === BARCODE_POSTNET ? data.replace('-', '') : data);
  // Arabic dates are written with marks between their parts, and prices with a decimal mark of their own.
  const marked = digits
    .replace(/(?<=\d[/.-])\u200f(?=\d)/g, '')
    .replace(/(?<=\d)٫(?=\d)/g, '.')
    .replace(/(?<=\d)٬(?=\d{3})/g, ',');
  // It holds "é", but not the letter and its accent one after the other.
  return bcid === 'code128' ? marked.normalize('NFC') : marked;
};

const barColor = ({ fill, barcolor }: Values): string => {
  const color = String(fill || barcolor || DefaultBarColor).toLowerCase();
  const named = /^[a-z]+$/.test(color) ? new Color(color) : null;
  return named && !named.isUnrecognised ? named.toHex().toLowerCase() : color.replace('#', '');
};

/** A fixed size is a number, or the name of a size; a number counts through the names where a symbology has some. */
const fixedVersion = (version: unknown, sizes: unknown): string => {
  if (typeof version === 'string') return version.trim();
  if (typeof version !== 'number' || !(version > 0)) return '';
  return Array.isArray(sizes) ? sizes[Math.min(Math.trunc(version), sizes.length) - 1] : String(version);
};
