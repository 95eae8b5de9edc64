/// <reference path="./moment.d.ts" />
import moment from 'moment/min/moment-with-locales.js';
import { dateOrder } from '../lib/dateOrder';
import { westernDigits } from '../lib/digits';
import { knownLocale } from '../lib/locale';
import { escapedForPattern } from '../lib/texts';
import { libraryLocale } from './dateLocale';
import { fullYear, isoDay, yearFor } from './writtenDays';

// The readers of dates know the months of a few languages. These are those of all others, as the program writes them.

interface Names {
  readonly pattern: RegExp;
  /** What is called like a month before the day of another one: "mar 5 gen 2027" is a Tuesday. */
  readonly weekday: RegExp;
  readonly months: ReadonlyMap<string, number>;
}

const known = new Map<string, Names>();

/** The readers know these months themselves, with more ways of writing them, but not all of "set 2027" and "janv. 2027". */
const READ = /^(?:de|en|es|fr|ja|nl|pt|zh)\b/i;
const MONTH_OF_YEAR = /^\s*(?<name>\p{L}{3,})\.?(?:\sde)?[\s/.-]+(?<year>\d{4})\s*$/u;

/** "18 marca 2027" and "2027. március 18." are 2027-03-18. */
export const withPlainMonths = (text: string, locale: string, now: Date): string => {
  const { pattern, weekday, months } = namesOf(locale);
  if (READ.test(locale)) {
    const { name = '', year = '' } = MONTH_OF_YEAR.exec(text)?.groups ?? {};
    const month = months.get(folded(name));
    return month ? isoDay({ year: Number(year), month, day: 1 }) : text;
  }
  const dated = text.replace(weekday, '');
  return dated.replace(pattern, (whole, ...found) => {
    const { first = '', name, last = '' } = found.at(-1) as Record<string, string | undefined>;
    // Of "3. dnia kwietnia 2027" the first of April would be left.
    if (!first && /\d[^+]*$/.test(dated.slice(0, found.at(-3)))) return whole;
    const month = months.get(folded(name!))!;
    const [day, year] =
      first.length === 4 ? [last, first] : last.length === 4 || first ? [first, last] : [last, ''];
    if (year.length === 2 && dateOrder(locale).yearLast === null) return whole;
    return isoDay({
      year: (year && fullYear(year, locale)) || yearFor(month, Number(day) || 1, now),
      month,
      day: day ? Number(day) : 1,
    });
  });
};

const namesOf = (locale: string): Names => {
  const names = known.get(locale) ?? findNames(locale);
  known.set(locale, names);
  return names;
};

const folded = (text: string): string => text.toLowerCase().normalize('NFKC');

const findNames = (locale: string): Names => {
  const months = new Map<string, number>();
  for (let month = 0; month < 12; month++) {
    const date = moment([2027, month, 18]).locale(libraryLocale(locale));
    const written = ['D MMMM', 'D MMM', 'MMMM', 'MMM'].map((format) =>
      westernDigits(date.format(format)).replace(/^18\.?\s*|\.$/g, ''),
    );
    // "3月" is read as a number.
    const ofSystem = (['long', 'short'] as const).map((style) => systemName(date.toDate(), locale, style));
    for (const name of [...written, ...ofSystem])
      if (name && !/\p{Nd}/u.test(name)) months.set(folded(name), month + 1);
  }
  const longestFirst = [...months.keys()].sort((a, b) => b.length - a.length).map(escapedForPattern);
  const anyMonth = String.raw`(?:${longestFirst.join('|') || '(?!)'})(?![\p{L}\p{M}])`;
  const between = String.raw`(?:[\s.,/-]|m\.|de\s|d['’]|\sב)*`;
  // "3:e april", "«3» апреля", "3-go kwietnia"
  const ordinal = String.raw`(?:(?::[ea]|-?(?:го|go)|η)(?!\p{L})|[º°»”"])?`;
  return {
    months,
    weekday: new RegExp(
      String.raw`(?<![\p{L}\d])${anyMonth}\.?,?\s+(?=\d{1,2}[\s./-]+(?:de\s)?${anyMonth}|${anyMonth}\s\d{1,2}(?!\d))`,
      'iu',
    ),
    pattern: new RegExp(
      String.raw`(?<![\p{L}\d])(?:(?<first>\d{4}|\d{1,2})${ordinal}${between})?(?<name>${anyMonth})(?:${between}(?<last>\d{4}|\d{1,2})(?!\d|[.:]\d))?`,
      'giu',
    ),
  };
};

/** As it stands behind a day: "maaliskuuta", "marca". In Syria it is another name than in Egypt. */
const systemName = (date: Date, locale: string, month: 'long' | 'short'): string | undefined =>
  new Intl.DateTimeFormat(knownLocale(locale), { day: 'numeric', month, calendar: 'gregory' })
    .formatToParts(date)
    .find(({ type }) => type === 'month')
    ?.value.replace(/\.$/, '');
