/// <reference path="./moment.d.ts" />
import { type Chrono, de, en, es, fr, ja, nl, type ParsedResult, pt, zh } from 'chrono-node';
import moment from 'moment/min/moment-with-locales.js';
import { dateOrder } from '../lib/dateOrder';
import { westernDigits } from '../lib/digits';
import { knownLocale } from '../lib/locale';
import { type Reading, refused } from '../lib/reading';
import { ellipsisLength } from '../lib/texts';
import { libraryLocale } from './dateLocale';
import { plainDateText } from './dateWording';
import { type Duration, hasDuration, namesUnit, readDuration } from './durations';
import { withPlainMonths } from './monthNames';
import { calendarOf, persianDay, persianMonth, withPersianMonths } from './persianCalendar';
import { BUDDHIST, plainShortDay, withPlainDays, yearFor } from './writtenDays';

// Large: import it through dates.ts, which loads it when a date is first needed.

/** Writes a point in time with a token pattern such as "LL" or "YYYY-MM-DD". */
export const formatDate = (date: Date, pattern: string | undefined, locale: string): string => {
  const local = moment(date).locale(libraryLocale(locale));
  const fields = ownFields(date, locale);
  const written = local.format(pattern && fields ? withFields(pattern, fields, local) : pattern);
  return hasWesternDigits(locale) ? westernDigits(written) : written;
};

/** The locale's own formats. Who writes "YYYY" himself, as for a barcode, means the year of all countries. */
const OWN_FORMATS = /(\[[^\]]*\])|LTS|LT|L{1,4}|l{1,4}/g;

/** What stands in place of the tokens of a day. */
type Fields = Readonly<Record<string, string | number>>;

const withFields = (pattern: string, fields: Fields, local: moment.Moment): string =>
  pattern.replace(OWN_FORMATS, (token, text?: string) => {
    if (text) return token;
    const format = fields[token] ?? local.localeData().longDateFormat(token as moment.LongDateFormatKey);
    return String(format).replace(/\[[^\]]*\]|YYYY|M+|D+/g, (part) =>
      part in fields ? `[${fields[part]}]` : part,
    );
  });

/** What the date library doesn't know: who counts years from the Buddha, and who has months of his own. */
const ownFields = (date: Date, locale: string): Fields | null => {
  const calendar = calendarOf(locale);
  if (calendar === 'buddhist') return { YYYY: date.getFullYear() + BUDDHIST };
  if (calendar !== 'persian') return null;
  const { year, month, day } = persianDay(date);
  const name = persianMonth(date, locale);
  const twoDigits = (number: number) => String(number).padStart(2, '0');
  return {
    ...{ L: 'YYYY/MM/DD', l: 'YYYY/M/D', YYYY: year, MMMM: name, MMM: name },
    ...{ MM: twoDigits(month), M: month, DD: twoDigits(day), D: day },
  };
};

const westernDigitsIn = new Map<string, boolean>();

/** Hindi and Tamil have 1, 2, 3 today. */
const hasWesternDigits = (locale: string): boolean => {
  const known = westernDigitsIn.get(locale);
  if (known !== undefined) return known;
  // A language without its country is written as in most of its countries.
  const { language, region } = new Intl.Locale(knownLocale(locale)).maximize();
  const { numberingSystem } = new Intl.DateTimeFormat(`${language}-${region}`).resolvedOptions();
  westernDigitsIn.set(locale, numberingSystem === 'latn');
  return numberingSystem === 'latn';
};

/** In words from now on: "12 minutes ago". */
export const relativeDate = (date: Date, locale: string): string =>
  moment(date).locale(libraryLocale(locale)).fromNow();

/** In words relative to now: "Today at 3:04 PM". */
export const calendarDate = (date: Date, locale: string): string =>
  moment(date).locale(libraryLocale(locale)).calendar();

/** Nobody writes longer dates, and the readers below take far more time for longer texts. */
const MAX_DATE_LENGTH = 500;

/**
 * Reads one date, or several texts joined by "+": durations are added to the date that is written, or else to
 * now; of each further date, its distance from now is added. The locale is the one in which the text was typed.
 */
export const readDate = (text: string, now: Date, locale: string): Reading<Date> => {
  const shown = `"${ellipsisLength(text.trim(), 40)}"`;
  const worded = text.length <= MAX_DATE_LENGTH && plainDateText(text);
  if (!worded) return refused(`${shown} is no clear date.`);
  const numbered = withPersianMonths(worded, locale);
  const plain = withPlainDays(withPlainMonths(numbered, locale, now), locale);
  if (plain.refused !== undefined) return plain;
  const date = readSum(plain.value, now, locale);
  return date ? { value: date } : refused(`${shown} is no clear date.`);
};

const readSum = (text: string, now: Date, locale: string): Date | null => {
  const steps: Step[] = [];
  let sum: Date | null = null;
  for (const [index, whole] of text.split(PLUS).entries()) {
    const { part: counted, taken } = withoutSubtractions(whole);
    const duration = readDuration(counted, index > 0);
    steps.push(...(duration ? [{ duration, sign: 1 as const }] : []), ...taken);
    if (duration) continue;
    const { part, distance } = withoutDistance(counted) ?? withoutAddition(counted, now, locale);
    steps.push(...distance);
    const date = readPart(part, now, locale);
    // "today + 90" and "today + thirty days" aren't today; "31.2.2027 + 1 month" and "3 days from opening" don't count
    // from now.
    if (!date && (/\d/.test(part) || namesUnit(part) || distance.length > 0)) return null;
    if (!date) continue;
    sum = sum ? addWallClockTime(sum, wallClockTime(date) - wallClockTime(now)) : date;
  }
  if (steps.length === 0) return sum;
  // Six months after the 31st of August end in February.
  return steps
    .reduce(
      (date, { duration, sign }) => (sign < 0 ? date.subtract(duration) : date.add(duration)),
      moment(sum ?? now),
    )
    .toDate();
};

interface Step {
  readonly duration: Duration;
  readonly sign: 1 | -1;
}

/** "today - 2 weeks" is "today", less two weeks. */
const withoutSubtractions = (text: string): { part: string; taken: Step[] } => {
  const [part = '', ...rest] = text.split(/\s+[-−–]\s*/);
  const taken = rest.flatMap((one) => {
    const duration = readDuration(one);
    return duration ? [{ duration, sign: -1 as const }] : [];
  });
  return taken.length === rest.length ? { part, taken } : { part: text, taken: [] };
};

interface FromDate {
  readonly part: string;
  readonly distance: Step[];
}

const DISTANCE =
  /^(.+?)\s(?:(from|after|ab|nach|après|après le|na|vanaf|después de|desde|depois de)|before|vor|avant|avant le|voor|antes de)\s(.+)$/i;

/** "2 weeks from tomorrow" is "tomorrow", and two weeks more. */
const withoutDistance = (text: string): FromDate | null => {
  const [, amount = '', isLater, part = ''] = DISTANCE.exec(text) ?? [];
  const duration = readDuration(amount.replace(/^(?:the )?(?=day$)/i, 'a '));
  return duration && { part, distance: [{ duration, sign: isLater ? 1 : -1 }] };
};

/** "today in 2 weeks" and "3/18/2027 and 2 weeks" are the date, and two weeks more. */
const withoutAddition = (text: string, now: Date, locale: string): FromDate => {
  if (hasDuration(text))
    for (const { index } of text.matchAll(/\s+/g)) {
      const duration = readDuration(
        text.slice(index).replace(/^\s+(?:and|und|en|et|y|e|in|dans|over|em)\s/i, ''),
      );
      const part = text.slice(0, index);
      if (duration && isOnlyDate(part, now, locale)) return { part, distance: [{ duration, sign: 1 }] };
    }
  return { part: text, distance: [] };
};

/** Any "+" but the one of a time zone: "23:30:00+02:00". */
const PLUS = /\+(?!(?<=(?:\d:\d\d(?:[.,]\d+)?|GMT|UTC)\s?\+)\d\d(?::?\d\d)?(?!\d|\s*\p{L}))/u;

const readPart = (text: string, now: Date, locale: string): Date | null => {
  const plain = plainShortDay(text, locale, now) ?? text;
  const [, year, month, day] = /^\s*(\d{4})-(\d\d)-(\d\d)\s*$/.exec(plain) ?? [];
  if (year) return validDate(moment([Number(year), Number(month) - 1, Number(day)]));
  return (
    readNaturalLanguage(plain, now, locale) ??
    readNaturalLanguage(withDaySpelled(plain, ' '), now, locale) ??
    readNaturalLanguage(withDaySpelled(plain, '. '), now, locale) ??
    // A bare duration such as "2 weeks" counts from now.
    readNaturalLanguage(`in ${plain}`, now, locale)
  );
};

/** Each language knows only its own way of writing "3 März 27", "3. March 2027" or "03-abr-2027". */
const withDaySpelled = (text: string, separator: string): string =>
  text.replace(
    /\b(\d{1,2})\.?[\s-]*(\p{L}{3,})[\s-]?(\d\d(?!\d))?/u,
    (_, day, month, year) => `${day}${separator}${month} ${year ? `20${year}` : ''}`,
  );

const validDate = (date: moment.Moment): Date | null => (date.isValid() ? date.toDate() : null);

const otherLanguages: readonly Chrono[] = [de, nl, pt, es, fr, ja, zh].map(({ casual }) => casual);

/** The longest expression that any language finds: "15 de março" is more than the "mar" of another one. */
const readNaturalLanguage = (text: string, now: Date, locale: string): Date | null => {
  const length = text.trim().length;
  const english = englishParser(text, locale);
  const find = (parser: Chrono) =>
    parser
      .parse(text, now)
      // Where "Feb 27" is a day, "Feb 30" is no year.
      .find((found) => isWholeDate(found, text) && !(english === en.casual && isMonthWithShortYear(found)));
  let best = find(english);
  for (const parser of otherLanguages) {
    if (best?.text.length === length) break;
    const found = find(parser);
    if (!found || found.text.length <= (best?.text.length ?? 0)) continue;
    // Inside a longer phrase, what looks like a time of day is a number: "daqui a 2 semanas".
    if (found.text.length < length && isTimeOnly(found)) continue;
    best = found;
  }
  return best ? withinMonth(pointInTime(best, now), best, now) : null;
};

/** On the 31st of January, "next month" ends in February: the parsers go on to the 3rd of March. */
const withinMonth = (date: Date, { text, start }: ParsedResult, now: Date): Date => {
  const before = moment(date).subtract(date.getDate(), 'days');
  const isPastEnd = now.getDate() - before.date() === date.getDate();
  return isPastEnd && !start.isCertain('day') && namesUnit(text) ? before.toDate() : date;
};

/**
 * False for what is only a piece of the text, found because the whole doesn't exist or isn't known: "1/04/2027" in
 * "31/04/2027", "April 2027" in "31. April 2027", "10 d" in "10 décembre".
 */
const isWholeDate = ({ index, text: found, start }: ParsedResult, text: string): boolean => {
  const before = text.slice(0, index);
  const after = text.slice(index + found.length);
  if (/\d[./-]?$/.test(before) || /^[./-]?\d|^\s*[-−–]\s*\d+\s*$/.test(after)) return false;
  if (/\p{Script=Latin}$/u.test(found) && /^\p{Script=Latin}/u.test(after)) return false;
  // "today, then 30 days" isn't today.
  if (hasDuration(before) || hasDuration(after)) return false;
  // Nor is "thirty days from now" now, or the "beginning of next month" a month from today.
  const isPart =
    /\d/.test(before + after) || namesUnit(before) || namesUnit(after) || /\bof\s*$/i.test(before);
  if (isPart && !/\d/.test(found)) return false;
  // After the year stands the month, and there is no thirteenth.
  if (/^\d{4}\D(?:1[3-9]|[2-9]\d)\D/.test(found)) return false;
  if (start.isCertain('day') && start.isCertain('year')) return true;
  return !/\d/.test(before + after) && !(start.isCertain('month') && start.isCertain('hour'));
};

const isOnlyDate = (text: string, now: Date, locale: string): boolean =>
  [englishParser(text, locale), ...otherLanguages].some((parser) =>
    parser.parse(text, now).some((found) => found.text.length === text.trim().length),
  );

const isMonthWithShortYear = ({ text, start }: ParsedResult): boolean =>
  /\p{L}\.?\s*\d{1,2}$/u.test(text) && !start.isCertain('day');

/** Days count on the calendar: in two weeks it is the same time of day, also when the clocks change before. */
const pointInTime = ({ start }: ParsedResult, now: Date): Date => {
  if (start.isCertain('timezoneOffset')) return start.date();
  const [year, month, day, hour, minute, second, ms] = (
    ['year', 'month', 'day', 'hour', 'minute', 'second', 'millisecond'] as const
  ).map((field) => start.get(field) ?? 0);
  const isWithoutYear = start.isCertain('month') && !start.isCertain('year');
  const nextYear = isWithoutYear ? yearFor(month!, day!, now) : year!;
  return new Date(nextYear, month! - 1, day, hour, minute, second, ms);
};

const isTimeOnly = ({ start }: ParsedResult): boolean =>
  !start.isCertain('day') && !start.isCertain('weekday') && !start.isCertain('month');

/** 5/1 is the first of May only where the month stands first. The other parser would take "March 12" for the year 2012. */
const englishParser = (text: string, locale: string): Chrono => {
  if (!/\d\s?[./-]\s?\d/.test(text)) return en.casual;
  return dateOrder(locale).yearLast === 'DMY' ? en.GB : en.casual;
};

/** Distances are taken on the clock on the wall for the same reason. */
const wallClockTime = (date: Date): number => {
  const { years, months, date: day, hours, minutes, seconds, milliseconds } = moment(date).toObject();
  return Date.UTC(years, months, day, hours, minutes, seconds, milliseconds);
};

const addWallClockTime = (date: Date, distance: number): Date => {
  if (distance <= 0) return date;
  const { years, months, date: day, hours, minutes, seconds, milliseconds } = moment(date).toObject();
  return new Date(years, months, day, hours, minutes, seconds, milliseconds + distance);
};
