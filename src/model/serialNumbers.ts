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

type Counter = Pick<VariableRecord, 'value' | 'config'>;

/** A next number that a counter has had before. */
export interface HighestNumber {
  readonly text: string;
  /** The beginning that it is of; none before somebody had typed one. */
  readonly begun: string | undefined;
  /** How far it lies behind the counter's value. */
  readonly ahead: bigint;
}

/** The next number behind all that have printed, for a counter that somebody has sent back; null for any other. */
export const highestNumber = (counter: Counter): HighestNumber | null =>
  numbersBefore(counter).find(({ ahead }) => ahead > 0n) ?? null;

/** The same of other beginnings. How far its own has come, the counter's next number alone tells: it steps back behind a cancelled print. */
export const highestElsewhere = (counter: Counter, begun: string | undefined): HighestNumber | null =>
  numbersBefore(counter).find((one) => one.begun !== begun) ?? null;

/** Those that are written like the value, the highest one first. */
const numbersBefore = ({ value, config }: Counter): readonly HighestNumber[] => {
  const now = readSerialNumber(value);
  const known = [
    [CALC_NEXT_KEY, CALC_BEGUN_KEY],
    [CALC_HIGHEST_KEY, CALC_HIGHEST_BEGUN_KEY],
  ] as const;
  return known
    .flatMap(([key, begunKey]) => {
      const one = readSerialNumber(config[key]);
      if (!now || !one || seriesOf('', one) !== seriesOf('', now)) return [];
      const ahead = isCountingDown(config) ? now.number - one.number : one.number - now.number;
      return [{ text: String(config[key]), begun: config[begunKey], ahead }];
    })
    .sort((a, b) => Number(b.ahead - a.ahead));
};

/** A counter's step as a whole number: "1.0" and "1,000" are 1. Null for a text that begins with none. */
export const readStep = (text: unknown): bigint | null => {
  const [, digits] = /^\s*([+-]?\d+)/.exec(westernDigits(String(text ?? ''))) ?? [];
  return digits === undefined ? null : BigInt(digits.replace('+', ''));
};

export const isCountingDown = (config: VariableRecord['config']): boolean =>
  (readStep(config[CALC_USER_VALUE_KEY]) ?? 1n) < 0n;
