import { SSF } from '@e965/xlsx';
import { formatLanguage, monthName, weekdayName } from './dateNames';
import type { Part, Section } from './formatCode';

/** How the system writes dates. */
export interface DateSigns {
  /** Between day, month and year. */
  readonly separator: string;
  /** Before parts of a second. */
  readonly decimal: string;
  readonly locale: string | undefined;
}

const DAY_SECONDS = 86_400;

interface CellDate {
  readonly y: number;
  readonly m: number;
  readonly d: number;
  readonly H: number;
  readonly M: number;
  readonly S: number;
  /** The day of the week, from Sunday. */
  readonly q: number;
}

interface Moment {
  readonly date: CellDate;
  /** Since the first day of spreadsheets. */
  readonly seconds: number;
  readonly fraction: string;
}

type Writer = (moment: Moment) => string;

/** Writes dates, times and durations as a spreadsheet does; null for what lies before its first day. */
export const dateWriter = (
  section: Section,
  signs: DateSigns,
  isFrom1904: boolean,
): ((value: number) => string | null) => {
  const parts = withDecimals(section.parts);
  const decimals = parts.find(({ kind }) => kind === 'digit')?.text.length ?? 0;
  const writers = writersOf(parts, section.language, signs);
  return (value) => {
    // A part of a second short of noon is noon.
    const steps = Math.round(value * DAY_SECONDS * 10 ** decimals);
    const date: CellDate | null = SSF.parse_date_code(steps / DAY_SECONDS / 10 ** decimals, {
      date1904: isFrom1904,
    });
    if (!date) return null;
    const moment: Moment = {
      date,
      seconds: Math.floor(steps / 10 ** decimals),
      fraction: String(steps % 10 ** decimals).padStart(decimals, '0'),
    };
    return writers.map((write) => write(moment)).join('');
  };
};

/** The zeros behind "ss." are parts of a second; they become one part. */
const withDecimals = (parts: readonly Part[]): readonly Part[] => {
  const joined: Part[] = [];
  for (const part of parts) {
    const last = joined.at(-1);
    if (part.kind === 'digit' && last?.kind === 'digit')
      joined.splice(-1, 1, { ...part, text: last.text + part.text });
    else joined.push(part);
  }
  return joined;
};

const HALF_DAY = /^(am\/pm|a\/p|上午\/下午)$/;

const isDatePart = ({ kind, text }: Part): boolean => kind === 'date' && !HALF_DAY.test(text);

const writersOf = (
  parts: readonly Part[],
  languageCode: string | undefined,
  { separator, decimal, locale }: DateSigns,
): readonly Writer[] => {
  const { language, isBuddhist } = formatLanguage(languageCode, locale);
  const isHalfDay = parts.some(({ text }) => HALF_DAY.test(text));
  const hasDay = parts.some((part) => isDatePart(part) && /^d{1,2}$/.test(part.text));

  const datePart = (text: string, index: number): Writer => {
    const { length } = text;
    const padded = (number: number) => String(number).padStart(Math.min(length, 2), '0');
    const elapsed =
      (unit: number): Writer =>
      ({ seconds }) =>
        String(Math.floor(seconds / unit)).padStart(length - 2, '0');
    if (HALF_DAY.test(text)) {
      const [before = '', after = ''] = text.toUpperCase().split('/');
      return ({ date }) => (date.H < 12 ? before : after);
    }
    const isLong = length > 2;
    const writers: Readonly<Record<string, Writer>> = {
      '[h': elapsed(3600),
      '[m': elapsed(60),
      '[s': elapsed(1),
      h: ({ date: { H } }) => padded(isHalfDay ? H % 12 || 12 : H),
      s: ({ date }) => padded(date.S),
      m: isLong
        ? remembered(({ m }) => monthName(m, length, language, !hasDay), 'm')
        : ({ date }) => padded(isMinute(parts, index) ? date.M : date.m),
      d: isLong
        ? remembered(({ q }) => weekdayName(q, length === 3, language), 'q')
        : ({ date }) => padded(date.d),
      a: remembered(({ q }) => weekdayName(q, length === 3, language), 'q'),
      g: ({ date }) => eraOf(date, language).names[Math.min(length, 3) - 1]!,
      e: ({ date }) => padded(eraOf(date, language).year),
      b: ({ date }) => String(date.y + 543).slice(isLong ? 0 : -2),
      y: ({ date }) => String(date.y + (isBuddhist ? 543 : 0)).slice(isLong ? 0 : -2),
    };
    return writers[text.slice(0, text[0] === '[' ? 2 : 1)]!;
  };

  return parts.map((part, index): Writer => {
    if (part.kind === 'digit') return ({ fraction }) => fraction;
    if (part.kind === 'date') return datePart(part.text, index);
    const isDecimal = part.text === '.' && parts[index + 1]?.kind === 'digit';
    const sign = isDecimal ? decimal : part.text.replace('/', separator);
    const text = part.kind === 'sign' ? sign : part.text;
    return () => text;
  });
};

/** Names take long to find, and there are few. */
const remembered = (nameOf: (date: CellDate) => string, field: 'm' | 'q'): Writer => {
  const names: string[] = [];
  return ({ date }) => (names[date[field]] ??= nameOf(date));
};

/** "m" is a minute beside hours and seconds, and a month elsewhere. */
const isMinute = (parts: readonly Part[], index: number): boolean => {
  const before = parts.slice(0, index).findLast(isDatePart)?.text ?? '';
  const after = parts.slice(index + 1).find(isDatePart)?.text ?? '';
  return /^\[?h/.test(before) || /^\[?s/.test(after);
};

interface Era {
  readonly year: number;
  /** From the letter to the whole name: R, 令, 令和. */
  readonly names: readonly string[];
}

/** Japan counts the years of its emperors, Taiwan those of the republic. */
const eraOf = ({ y, m, d }: CellDate, language = ''): Era => {
  const calendar = /^ja\b/i.test(language) ? 'japanese' : /^zh-tw/i.test(language) && 'roc';
  if (!calendar) return { year: y, names: ['', '', ''] };
  const part = (era: 'short' | 'narrow', type: string) =>
    new Intl.DateTimeFormat(`${language}-u-ca-${calendar}-nu-latn`, { era, year: 'numeric' })
      .formatToParts(new Date(y, m - 1, d))
      .find((found) => found.type === type)?.value ?? '';
  const name = part('short', 'era');
  // The first year of an era has a sign in place of its number.
  return { year: Number(part('short', 'year')) || 1, names: [part('narrow', 'era'), name.slice(0, 1), name] };
};
