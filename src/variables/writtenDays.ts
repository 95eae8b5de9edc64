import { dateOrder } from '../lib/dateOrder';
import { type Reading, refused } from '../lib/reading';
import { calendarOf, type Day, dayOfPersian } from './persianCalendar';

// Days written in numbers: 5/3/2027, 27.03.18, 2027年3月5日, 03/28. Which of them is the day depends on where they were
// typed. From here on they all are 2027-03-05.

/** "R9.3.5" is the ninth year of an era that began in 2019. */
const ERA = /(?:令和\s?|(?<![\p{L}\d])R(?=\d{1,2}[./-]\d))(\d{1,2}|元)/u;

const NUMBERS =
  /(?<![\d.,/:-])(\d{1,4})(?:([./-])(\d{1,2})\2|\s?[年년]\s?(\d{1,2})\s?[月월]\s?)(\d{1,4})[日일]?(?!\d|[./:-]\d)/gu;

/** The same text with its days as 2027-03-05. */
export const withPlainDays = (given: string, locale: string): Reading<string> => {
  const text = /^ja\b/i.test(locale)
    ? given.replace(ERA, (_, year) => String(2018 + (Number(year) || 1)))
    : given;
  let why = '';
  const value = text.replace(NUMBERS, (written, first, mark, second, secondOfWords, last) => {
    const day = dayOf({ first, mark, second: second ?? secondOfWords, last }, locale);
    if (typeof day !== 'string') return isoDay(day);
    why ||= `"${written}" ${day}`;
    return written;
  });
  return why ? refused(why) : { value };
};

/** A text that is nothing but a month or a day without its year, as 2027-03-05; null for any other. */
export const plainShortDay = (text: string, locale: string, now: Date): string | null =>
  plainMonth(text, locale) ?? plainPair(text, locale, now);

/** The year that comes to mind for a day without one: in January, "December 28" is the next one and not the last. */
export const yearFor = (month: number, day: number, now: Date): number => {
  const distance = (year: number) => Math.abs(new Date(year, month - 1, day).getTime() - now.getTime());
  const year = now.getFullYear();
  return distance(year + 1) < distance(year) ? year + 1 : year;
};

export const isoDay = ({ year, month, day }: Day): string =>
  [String(year).padStart(4, '0'), ...[month, day].map((part) => String(part).padStart(2, '0'))].join('-');

interface Numbers {
  readonly first: string;
  /** Undefined between Japanese and Chinese words. */
  readonly mark: string | undefined;
  readonly second: string;
  readonly last: string;
}

const UNCLEAR = 'can be two days. Please write the year first, or the month as a word.';
const MISSING = 'is no day of the calendar.';

/** The day, or what is wrong with it. */
const dayOf = ({ first, mark, second, last }: Numbers, locale: string): Day | string => {
  const { order, yearLast, isMixed } = dateOrder(locale);
  const [a, b, c] = [first, second, last].map(Number) as [number, number, number];
  const yearFirst = () => checked(first, b, c, locale);
  const dayFirst = () => checked(last, b, a, locale);
  const monthFirst = () => checked(last, a, b, locale);
  if (!mark || first.length > 2) return yearFirst() ?? MISSING;
  if (isMixed && last.length === 2) return onlyDay([yearFirst(), dayFirst(), monthFirst()]);
  // Two digits on either side: the year stands where the language has it.
  if (last.length <= 2 && (order === 'YMD' || a > 31)) {
    const day = yearFirst();
    if (day) return day;
  }
  if (last.length === 1 || last.length === 3) return MISSING;
  if (mark === '.' || yearLast === 'DMY') return dayFirst() ?? monthFirst() ?? MISSING;
  if (yearLast === 'MDY') return monthFirst() ?? dayFirst() ?? MISSING;
  return onlyDay([dayFirst(), monthFirst()]);
};

/** The one day that numbers can be. */
const onlyDay = (readings: readonly (Day | null)[]): Day | string => {
  const days = new Map(readings.flatMap((day) => (day ? [[isoDay(day), day]] : [])));
  const [day = MISSING] = days.values();
  return days.size > 1 ? UNCLEAR : day;
};

const checked = (written: string, month: number, day: number, locale: string): Day | null => {
  if (calendarOf(locale) === 'persian') {
    const year = Number(written) + (written.length > 2 ? 0 : Number(written) < 50 ? 1400 : 1300);
    if (year > 1200 && year < 1600) return dayOfPersian({ year, month, day });
  }
  const year = fullYear(written, locale);
  if (year === null) return null;
  const date = new Date(Date.UTC(year, month - 1, day));
  return date.getUTCMonth() === month - 1 && date.getUTCDate() === day ? { year, month, day } : null;
};

/** How many years the Buddhist calendar is ahead. */
export const BUDDHIST = 543;

/** Two digits are of this century. Thailand counts from the Buddha, and both ways are seen there. */
export const fullYear = (text: string, locale: string): number | null => {
  const year = Number(text);
  const isThai = /^th\b/i.test(locale);
  if (text.length <= 2) return isThai && year >= 60 ? 2500 + year - BUDDHIST : 2000 + year;
  const counted = isThai && year > 2400 ? year - BUDDHIST : year;
  // Other calendars are not for guessing.
  return counted > 1582 && counted < 2400 ? counted : null;
};

/** Nobody's label tells of earlier months: from here on, two digits behind a month are a year and no day. */
const FIRST_YEAR = 27;

/** "03/2028" and "2028-03" begin with their first day. */
const plainMonth = (text: string, locale: string): string | null => {
  const [, before, yearLast, yearFirst, after] =
    /^\s*(?:(\d{1,2})[./-](\d{4})|(\d{4})(?:[./-]|\s?[年년]\s?)(\d{1,2})[月월]?)\s*$/.exec(text) ?? [];
  const month = before ?? after;
  const year = month ? fullYear(yearLast ?? yearFirst!, locale) : null;
  return year === null ? null : isoDay({ year, month: Number(month), day: 1 });
};

/** "24.12.", "3/5" and "03/28", which is a month on every best-before label. */
const plainPair = (text: string, locale: string, now: Date): string | null => {
  const pair = /^\s*(\d{1,2})([./-])\s?(\d{1,2})(\.?)\s*$/.exec(text);
  if (!pair) return null;
  const [, first, mark, last, end] = pair as unknown as [string, string, string, string, string];
  const [a, b] = [Number(first), Number(last)];
  const { order, yearLast, isMixed } = dateOrder(locale);
  // A day of one calendar is another one of the other.
  if (calendarOf(locale) === 'persian') return '';
  if (isMixed && a !== b && Math.max(a, b) <= 12) return '';
  const isDayFirst = order === 'YMD' ? yearLast !== null && !end : mark === '.' || order === 'DMY';
  const isYear = b > 31 || (isDayFirst ? b > 12 : order === 'MDY' && first.length === 2 && b >= FIRST_YEAR);
  // March 2015, or the 15th of March to an American.
  if (isYear && b < FIRST_YEAR) return '';
  if (isYear && !end) return isoDay({ year: 2000 + b, month: a, day: 1 });
  if (a > 12 && order === 'YMD' && !isDayFirst) return isoDay({ year: 2000 + a, month: b, day: 1 });
  const [day, month] = isDayFirst || a > 12 ? [a, b] : [b, a];
  return isoDay({ year: yearFor(month, day, now), month, day });
};
