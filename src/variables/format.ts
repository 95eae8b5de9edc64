import { roundToPrecision, toFixedText } from '../lib/numbers';
import { PLAIN, readNumber } from '../lib/readNumber';
import { charactersOf } from '../lib/texts';
import type { Values } from '../lib/values';
import {
  DECIMAL_ALT_CHAR,
  FORMAT_MAX_LENGTH_KEY,
  FORMAT_MAX_LENGTH_RIGHT_KEY,
  FORMAT_ONLY_ALPHANUMERIC_KEY,
  FORMAT_PAD_LEFT_CHAR_KEY,
  FORMAT_PAD_LENGTH_KEY,
  FORMAT_SPLIT_INDEX,
  FORMAT_SPLIT_STRING,
  FORMAT_TEXT_PREFIX,
  FORMAT_TEXT_PREFIX_SUPERSCRIPT,
  HIDE_DECIMAL,
  PRECISION_KEY,
  SUPERSCRIPT_PAD_KEY,
  TRAILING_PAD_KEY,
  UNDERLINE_PAD_KEY,
} from '../model/variableKinds';

type Text = string | null | undefined;

/**
 * Shapes a text by the settings of the format kind. The order of the steps decides what prints. The locale is the one in
 * which the text was typed: with points between its thousands, a number has no decimals to round or to mark.
 */
export const valueForFormat = (text: Text, config: Values, locale = PLAIN): string => {
  const part = pickPart(text ?? '', config);
  const shaped = hasThousandsPoint(part, locale)
    ? part
    : replaceDecimalMark(roundNumber(part, config), config);
  return [keepLettersAndDigits, padAndCut, limitLength, addPrefix].reduce(
    (result, step) => step(result, config),
    shaped,
  );
};

/** Cuts what a user types into a variable with a maximum length. */
export const strictInputValueForFormat = (text: Text, config: Values): string =>
  limitLength(text ?? '', config);

/** The characters at 1-based positions such as "1, 2, -1"; negative ones count from the end. */
export const multipartSubstring = (text: Text, positions: Text): string => {
  const characters = text ?? '';
  if (!positions) return characters;
  return pickedPlaces(characters, positions)
    .map((place) => characters[place])
    .join('');
};

/** The same characters by their places in the text, from 0 on. */
export const pickedPlaces = (text: string, positions: string): readonly number[] =>
  positions
    .split(',')
    .map((entry) => Number.parseInt(entry, 10))
    .map((position) => (position < 0 ? text.length + position : position - 1))
    .filter((place) => place >= 0 && place < text.length);

const styleKeys: readonly string[] = [
  DECIMAL_ALT_CHAR,
  SUPERSCRIPT_PAD_KEY,
  UNDERLINE_PAD_KEY,
  HIDE_DECIMAL,
  FORMAT_ONLY_ALPHANUMERIC_KEY,
  FORMAT_TEXT_PREFIX,
];

/** Settings that leave a number readable; the same ones when they already do. */
export const withoutStyles = (config: Values): Values =>
  styleKeys.some((key) => config[key])
    ? Object.fromEntries(Object.entries(config).filter(([key]) => !styleKeys.includes(key)))
    : config;

const superscript = (text: string) => `<^>${text}</^>`;
const underline = (text: string) => `<u>${text}</u>`;

const pickPart = (text: string, config: Values): string => {
  const separator = config[FORMAT_SPLIT_STRING];
  const index = Number.parseInt(config[FORMAT_SPLIT_INDEX], 10);
  if (!separator || Number.isNaN(index)) return text;
  const parts = text.split(separator);
  return parts[index < 0 ? parts.length + index : index - 1] ?? '';
};

const roundNumber = (text: string, config: Values): string => {
  const precision = config[PRECISION_KEY];
  if (!Number.isInteger(precision) || precision < 0) return text;
  // The point of "$.50" belongs to the number, that of "No.5" to the word before.
  const [, prefix, number] =
    /^(\D*?)((?:\d+(?:\.\d*)?|(?<!\p{L})\.\d+)(?:e[+-]?\d+)?)\s*$/iu.exec(text) ?? [];
  if (prefix === undefined || number === undefined) return text;
  // Serial numbers can be longer than a number is exact.
  const rounded = /^\d{16,}$/.test(number) ? BigInt(number) : roundToPrecision(Number(number), precision);
  if (!config[TRAILING_PAD_KEY]) return prefix + rounded;
  const fixed = toFixedText(rounded, precision);
  const [whole, decimals] = fixed.split('.');
  const isRaised = config[SUPERSCRIPT_PAD_KEY];
  const isUnderlined = config[UNDERLINE_PAD_KEY];
  if (!decimals || !(isRaised || isUnderlined)) return prefix + fixed;
  const raised = isRaised ? superscript(decimals) : decimals;
  return `${prefix}${whole}${config[HIDE_DECIMAL] ? '' : '.'}${isUnderlined ? underline(raised) : raised}`;
};

/** "1.234,50", and "1.234" in German. */
const hasThousandsPoint = (text: string, locale: string): boolean => {
  const [number] = /[1-9]\d{0,2}\.\d{3}(?![\d])[\d.,]*/.exec(text) ?? [];
  return number !== undefined && readNumber(number, locale).value !== Number(number);
};

const replaceDecimalMark = (text: string, config: Values): string => {
  const mark = config[DECIMAL_ALT_CHAR];
  return mark ? text.replace('.', () => mark) : text;
};

const keepLettersAndDigits = (text: string, config: Values): string =>
  config[FORMAT_ONLY_ALPHANUMERIC_KEY] ? text.replace(/[^A-Za-z0-9]/g, '') : text;

const padAndCut = (text: string, config: Values): string => {
  const length = Number.parseInt(config[FORMAT_PAD_LENGTH_KEY], 10);
  if (Number.isNaN(length)) return text;
  const characters = charactersOf(text).slice(0, Math.max(0, length));
  const cut = characters.join('');
  return cut.padStart(cut.length + length - characters.length, config[FORMAT_PAD_LEFT_CHAR_KEY] ?? '');
};

const limitLength = (text: string, config: Values): string => {
  const length = Number(config[FORMAT_MAX_LENGTH_KEY]);
  if (!(length > 0)) return text;
  const characters = charactersOf(text);
  const kept = config[FORMAT_MAX_LENGTH_RIGHT_KEY] ? characters.slice(-length) : characters.slice(0, length);
  return kept.join('');
};

const addPrefix = (text: string, config: Values): string => {
  const prefix = config[FORMAT_TEXT_PREFIX];
  if (!prefix) return text;
  return (config[FORMAT_TEXT_PREFIX_SUPERSCRIPT] ? superscript(prefix) : prefix) + text;
};
