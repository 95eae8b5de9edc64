import { westernDigits } from '../lib/digits';
import { valueHash } from '../lib/valueHash';
import type { Values } from '../lib/values';
import type { VariableRecord } from './records';
import {
  CALC_BEGUN_KEY,
  CALC_COUNTER_KEY,
  CALC_HIGHEST_BEGUN_KEY,
  CALC_HIGHEST_KEY,
  CALC_NEXT_KEY,
  CALC_USER_VALUE_KEY,
} from './variableKinds';

// Serial numbers as people write them: 0099, SN0417, 2701-0098, ０００１. Their last digits count, the rest stays.

export interface SerialNumber {
  /** Exact at any length: numbers of 18 digits count on without a gap. */
  readonly number: bigint;
  /** What stands around the number. Only numbers with the same one follow each other. */
  readonly before: string;
  readonly after: string;
  /** How many characters the number has, with its zeros and its sign. */
  readonly length: number;
  /** The character that its writing has for 0. */
  readonly zero: string;
}

/** Null for a text without digits, which counts nothing. */
export const readSerialNumber = (text: unknown): SerialNumber | null => {
  const written = String(text ?? '');
  const [, start = '', digits = '', after = ''] = /^(.*?)(\p{Nd}+)(\P{Nd}*)$/su.exec(written) ?? [];
  if (!digits) return null;
  // A dash behind anything else only parts the number from it.
  const [, blanks = '', sign = ''] = /^(\s*)([+-]?)$/.exec(start) ?? [];
  const [first] = digits;
  return {
    number: BigInt(`${sign === '-' ? '-' : ''}${westernDigits(digits)}`),
    before: sign ? blanks : start,
    after,
    length: [...digits].length + sign.length,
    zero: String.fromCodePoint(first!.codePointAt(0)! - Number(westernDigits(first!))),
  };
};

/** Another number in the writing of a serial number, filled up with zeros to at least that length. */
export const writeSerialNumber = (
  { before, after, zero }: SerialNumber,
  number: bigint,
  length = 0,
): string => {
  const sign = number < 0n ? '-' : '';
  const digits = String(number)
    .slice(sign.length)
    .padStart(length - sign.length, '0');
  const start = zero.codePointAt(0)!;
  const written = [...digits].map((digit) => String.fromCodePoint(start + Number(digit))).join('');
  return `${before}${sign}${written}${after}`;
};

/** Names the numbers that follow each other: those of one counter, written alike, in one direction. */
export const seriesOf = (counter: string, { before, after }: SerialNumber, isBackwards = false): string =>
  // What stands around a number may be long, or name somebody.
  `${isBackwards ? '-' : '+'}${counter} ${valueHash([before, after])}`;

/** The counters of designs from before they had a name for life: the same on every computer. */
export const counterOfOldDesign = (path: string, name: string): string => `${path}:${name}`;

const COUNT_KEYS: readonly string[] = [
  CALC_COUNTER_KEY,
  CALC_NEXT_KEY,
  CALC_BEGUN_KEY,
  CALC_HIGHEST_KEY,
  CALC_HIGHEST_BEGUN_KEY,
];

/** The settings without which counter it is and how far that has come: it counts anew, for itself. */
export const withoutCount = (config: Values): Values =>
  Object.fromEntries(Object.entries(config).filter(([key]) => !COUNT_KEYS.includes(key)));

/** The next number behind all that have printed, for a counter that somebody has sent back; null for any other. */
export const highestNumber = ({ value, config }: Pick<VariableRecord, 'value' | 'config'>): string | null => {
  const now = readSerialNumber(value);
  const isDown = isCountingDown(config);
  let [highest, text]: [bigint | undefined, string | null] = [now?.number, null];
  for (const known of [config[CALC_NEXT_KEY], config[CALC_HIGHEST_KEY]]) {
    const one = readSerialNumber(known);
    if (!now || !one || seriesOf('', one) !== seriesOf('', now)) continue;
    if (isDown ? one.number < highest! : one.number > highest!) [highest, text] = [one.number, String(known)];
  }
  return text;
};

/** The beginning that its highest number is of; none before somebody had typed one. */
export const beginningOfHighest = (counter: Pick<VariableRecord, 'value' | 'config'>): string | undefined => {
  const { config } = counter;
  const isNext = highestNumber(counter) === String(config[CALC_NEXT_KEY]);
  return config[isNext ? CALC_BEGUN_KEY : CALC_HIGHEST_BEGUN_KEY];
};

/** A counter's step as a whole number: "1.0" and "1,000" are 1. Null for a text that begins with none. */
export const readStep = (text: unknown): bigint | null => {
  const [, digits] = /^\s*([+-]?\d+)/.exec(westernDigits(String(text ?? ''))) ?? [];
  return digits === undefined ? null : BigInt(digits.replace('+', ''));
};

export const isCountingDown = (config: VariableRecord['config']): boolean =>
  (readStep(config[CALC_USER_VALUE_KEY]) ?? 1n) < 0n;
