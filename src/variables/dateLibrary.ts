/// <reference path="./moment.d.ts" />
import { type Chrono, type Component, de, en, es, fr, ja, nl, type ParsedResult, pt, zh } from 'chrono-node';
import moment from 'moment/min/moment-with-locales.js';
import { westernDigits, withoutDirections } from '../lib/digits';
import { foundOnce } from '../lib/foundOnce';
import { knownLocale } from '../lib/locale';
import { type Reading, refused } from '../lib/reading';
import { ellipsisLength } from '../lib/texts';
import { libraryLocale } from './dateLocale';
import { inEnglish } from './dateWords';
import { namesUnit, withoutSteps, withPlainUnits } from './durations';
import { calendarOf } from './persianCalendar';
import { readDay, type WrittenDay } from './writtenDays';

// Large: import it through dates.ts, which loads it when a date is first needed.

/** Writes a point in time with a token pattern such as "LL" or "YYYY-MM-DD". */
export const formatDate = (date: Date, pattern: string | undefined, locale: string): string => {
  const local = moment(date).locale(libraryLocale(locale));
  const hasOwnYears = /persian|buddhist/.test(calendarOf(locale));
  const written = local.format(pattern && hasOwnYears ? withOwnYears(pattern, local, locale) : pattern);
  return hasWesternDigits(locale) ? westernDigits(written) : written;
};

/** The locale's own formats. Who writes "YYYY" himself, as for a barcode, means the year of all countries. */
const OWN_FORMATS = /(\[[^\]]*\])|LTS|LT|L{1,4}|l{1,4}/g;

/** Thailand and Iran count their years in a way that the date library doesn't know. */
const withOwnYears = (pattern: string, local: moment.Moment, locale: string): string =>
  pattern.replace(OWN_FORMATS, (token, text?: string) => {
    const format = text ?? local.localeData().longDateFormat(token as moment.LongDateFormatKey);
    return format.replace(/(D+)\W(M+)\WYYYY/, (_, { length: days }, { length: months }) => {
      const month = (['numeric', '2-digit', 'short', 'long'] as const)[months - 1];
      const style = { year: 'numeric', month, day: days > 1 ? '2-digit' : 'numeric' } as const;
      return `[${local.toDate().toLocaleDateString(locale, style)}]`;
    });
  });

/** Hindi and Tamil have 1, 2, 3 today. */
const hasWesternDigits = foundOnce((locale): boolean => {
  // A language without its country is written as in most of its countries.
  const { language, region } = new Intl.Locale(knownLocale(locale)).maximize();
  return new Intl.DateTimeFormat(`${language}-${region}`).resolvedOptions().numberingSystem === 'latn';
});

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
export const readDate = (text: string, locale: string, now: Date): Reading<Date> => {
  const unclear = refused(`"${ellipsisLength(text.trim(), 40)}" is no clear date.`);
  const plain = text.length <= MAX_DATE_LENGTH && withPlainUnits(inEnglish(inCommonWriting(text), locale));
  if (!plain) return unclear;
  const { rest, steps } = withoutSteps(plain);
  let sum: Date | null = null;
  for (const [index, part] of rest.split(PLUS).entries()) {
    const read: Reading<Date> | null = part.trim() ? readPart(part, locale, now) : null;
    // "{OPENED} + 60 days" and "today + 90" aren't today.
    if (read?.refused !== undefined && (index === 0 || /\d/.test(part) || namesUnit(part)))
      return read.refused ? read : unclear;
    if (!read?.value) continue;
    sum = sum ? new Date(sum.getTime() + Math.max(0, read.value.getTime() - now.getTime())) : read.value;
  }
  if (!sum && steps.length === 0) return unclear;
  // Six months after the 31st of August end in February.
  const date = moment(sum ?? now);
  for (const { duration, isBack } of steps) date[isBack ? 'subtract' : 'add'](duration);
  return { value: date.toDate() };
};

/** Any "+" but the one of a time zone: "23:30:00+02:00". */
const PLUS = /(?<!:\d\d[\d.,]*\s?|GMT|UTC)\+/;

const inCommonWriting = (text: string): string =>
  withoutDirections(westernDigits(text))
    .replaceAll('’', "'")
    // "R9.3.5" is the ninth year of an era that began in 2019.
    .replace(/(?:令和\s?|(?<![\p{L}\d])R(?=\d{1,2}[./-]\d))(\d{1,2}|元)/u, (_, year) =>
      String(2018 + (Number(year) || 1)),
    )
    // "20270403", as other programs write it.
    .replace(/^\s*((?:19|20)\d\d)(\d\d)(\d\d)\s*$/, '$1-$2-$3')
    // A day without its time, as other programs write it: by its zone it would be another one on computers elsewhere.
    .replace(
      /(\d{4}-\d\d-\d\d[T ](?:00:00(?::00(?:[.,]0+)?)?|23:59(?::59(?:[.,]\d+)?)?))\s?(?:Z|[+-]\d\d(?::?\d\d)?(?!\s+\p{L}))(?![\d\p{L}])/gu,
      '$1',
    );

/** Refused without a reason where the text has no date at all. */
const readPart = (written: string, locale: string, now: Date): Reading<Date> => {
  const text = withPlainTime(written, locale, now);
  const day = readDay(text, locale, now);
  if (day?.refused !== undefined) return day;
  if (day && !/\d|noon|midnight/i.test(day.value.rest)) return { value: day.value.date };
  const plain = day?.value.text ?? text;
  const found = day ? findWords(plain, now, day.value) : readWords(plain, now);
  return found ? { value: pointInTime(found, now, LAST.test(plain)) } : refused('');
};

const DOTTED_TIME =
  /(?<![\d.,:/-])(?<at>(?<!\p{L})(?:at|um|om|à|às|las)\s)?(?:[01]?\d|2[0-3])[.h][0-5]\d(?!\d|[.:/-]|,\d)(?<mark>\s?(?:[ap]\.?m|uhr|uur)(?!\p{L}))?/iu;

/** With 9:30 for the 9.30 of "tomorrow 9.30". Alone it is a day, and "Friday 05.03" may be one as well. */
const withPlainTime = (text: string, locale: string, now: Date): string => {
  const { 0: written = '', groups = {} } = DOTTED_TIME.exec(text) ?? {};
  if (!written) return text;
  const isTime = groups.at || groups.mark || isBesideDay(written, text.replace(written, ' '), locale, now);
  return isTime ? text.replace(written, written.replace(/(?<=\d)[.h](?=\d)/i, ':')) : text;
};

const isBesideDay = (written: string, rest: string, locale: string, now: Date): boolean => {
  const beside = DOTTED_TIME.test(rest) ? undefined : findWords(rest, now);
  if (!beside || !hasDay(beside)) return false;
  const day = /\.(0\d|1[0-2])$/.test(written) && readDay(written, locale, now)?.value?.date.getDay();
  return beside.start.isCertain('day') || day !== beside.start.get('weekday');
};

const hasDay = ({ start }: ParsedResult): boolean => start.isCertain('day') || start.isCertain('weekday');

/** A time belongs to the day beside it, whatever stands between them: "domani alle 9:30". */
const readWords = (text: string, now: Date): ParsedResult | undefined => {
  const found = findWords(text, now);
  const beside = found && !hasDay(found) && findWords(text.replace(found.text, ' '), now);
  return (beside && hasDay(beside) && findWords(`${beside.text} ${found.text}`, now)) || found;
};

const parsers: readonly Chrono[] = [en, de, nl, pt, es, fr, ja, zh].map(({ casual }) => casual);

/** The longest expression that any language finds: "um 14 Uhr" is more than the day before it. */
const findWords = (text: string, now: Date, day?: WrittenDay): ParsedResult | undefined => {
  const length = text.trim().length;
  let best: ParsedResult | undefined;
  for (const parser of parsers) {
    const found = parser.parse(text, now).find((one) => isWholeDate(one, text, day));
    if (found && found.text.length > (best?.text.length ?? 0)) best = found;
    if (best?.text.length === length) break;
  }
  return best;
};

/** False for a piece of something longer: "now" in "thirty days from now", "next month" in "beginning of next month". */
const isWholeDate = (
  { index, text: found, start }: ParsedResult,
  text: string,
  day?: WrittenDay,
): boolean => {
  const around = `${text.slice(0, index)} ${text.slice(index + found.length)}`;
  if (day) return found.includes(day.iso) && start.isCertain('day') && (day.hasYear || !/\d/.test(around));
  return !/\d|\bof\b/i.test(around) && !namesUnit(around);
};

/** "last Friday" in every language that is read. */
const LAST = /last|past|previous|letzt|vorig|afgelopen|derni|pasad|passad|前|上/i;

/** Days count on the calendar: tomorrow it is the same time of day, also when the clocks change before. */
const pointInTime = ({ start }: ParsedResult, now: Date, isLast: boolean): Date => {
  if (start.isCertain('timezoneOffset')) return start.date();
  const field = (name: Component) => start.get(name) ?? 0;
  const date = new Date(
    field('year'),
    field('month') - 1,
    field('day'),
    field('hour'),
    field('minute'),
    field('second'),
    field('millisecond'),
  );
  const isPast = date < now && date.toDateString() !== now.toDateString();
  // "Friday" is the next one.
  if (isPast && !isLast && start.isCertain('weekday') && !start.isCertain('day'))
    date.setDate(date.getDate() + 7);
  return date;
};
