/// <reference path="./moment.d.ts" />
import moment from 'moment/min/moment-with-locales.js';
import { westernDigits } from '../lib/digits';
import { foundOnce } from '../lib/foundOnce';
import { knownLocale } from '../lib/locale';
import { escapedForPattern } from '../lib/texts';
import { libraryLocale } from './dateLocale';
import { calendarOf } from './persianCalendar';

// What a language calls its months, tomorrow and a number of days: as the system and this program write them.

/** Dates in these languages are read in every locale. */
const EVERYWHERE = ['en', 'de', 'es', 'fr', 'ja', 'nl', 'pt', 'zh'];

interface DateWords {
  readonly months: ReadonlyMap<string, number>;
  /** Any of them. */
  readonly month: string;
  /** Each with what stands for it in English. */
  readonly others: readonly (readonly [pattern: RegExp, inEnglish: (word: string) => string])[];
}

export const dateWords = foundOnce((locale): DateWords => {
  const languages = [...EVERYWHERE, locale];
  const months = new Map(languages.flatMap(monthsOf));
  const days = new Map([...languages.flatMap(daysOf), ...spoken]);
  const day = new RegExp(`(?<!\\p{L}|of\\s)${anyOf(days.keys()).replaceAll(' ', '[ -]')}`, 'giu');
  const others = [[day, (word: string) => days.get(folded(word))!] as const, ...unitsOf(locale)];
  return { months, month: anyOf(months.keys()), others };
});

/** "오늘 + 30일" is "today + 30 days". */
export const inEnglish = (text: string, locale: string): string =>
  /\p{L}/u.test(text)
    ? dateWords(locale).others.reduce((result, rule) => result.replace(...rule), text)
    : text;

export const folded = (text: string): string =>
  text.toLowerCase().normalize('NFKC').replace(/[ -]/g, ' ').replaceAll('’', "'");

const anyOf = (words: Iterable<string>): string => {
  const longestFirst = [...new Set(words)].sort((a, b) => b.length - a.length);
  return `(?:${longestFirst.map(escapedForPattern).join('|')})(?![\\p{L}\\p{M}])`;
};

/** Behind a day, a month may have another form: "marzec", but "18 marca". */
const monthsOf = (locale: string): [name: string, month: number][] =>
  Array.from({ length: 12 }, (_, month) => {
    const date = new Date(2027, month, 18);
    const written = ['D MMMM', 'D MMM', 'MMMM', 'MMM'].map((format) =>
      moment(date).locale(libraryLocale(locale)).format(format),
    );
    for (const style of ['long', 'short'] as const)
      written.push(
        date.toLocaleDateString(knownLocale(locale), { day: 'numeric', month: style, calendar: 'gregory' }),
      );
    if (calendarOf(locale) === 'persian')
      written.push(new Date(2027, month + 3, 10).toLocaleDateString(locale, { month: 'long' }));
    return written
      .map((text) => folded(westernDigits(text).replace(/^18[^\p{L}\d]*|[^\p{L}\p{M}\d]*(?:18\D*)?$/gu, '')))
      .filter((name) => /\p{L}[\p{L}\p{M}.]/u.test(name))
      .map((name): [string, number] => [name, month + 1]);
  }).flat();

/** What Japanese write with signs or as they speak. */
const spoken = [
  ['あさって', 'today + 2 days'],
  ['おととい', 'today - 2 days'],
] as const;

type Relative = readonly [count: number, unit: 'day' | 'month', english: string];

/** The parsers find "demain" in "après-demain", and go on from the 31st of January to March. */
const misread: readonly Relative[] = [
  [-2, 'day', 'today - 2 days'],
  [2, 'day', 'today + 2 days'],
  [-1, 'month', 'today - 1 month'],
  [1, 'month', 'today + 1 month'],
];
const unknown: readonly Relative[] = [
  [-1, 'day', 'yesterday'],
  [0, 'day', 'today'],
  [1, 'day', 'tomorrow'],
];

const isEverywhere = (locale: string): boolean => EVERYWHERE.includes(locale.slice(0, 2).toLowerCase());

const daysOf = (locale: string): [word: string, english: string][] =>
  [...misread, ...(isEverywhere(locale) ? [] : unknown)].flatMap(([count, unit, english]) => {
    const written = new Intl.RelativeTimeFormat(knownLocale(locale), { numeric: 'auto' }).format(count, unit);
    // "Dziś o 11:53"; in two days it is "Monday at 11:53".
    const spoken = moment().add(count, unit).locale(libraryLocale(locale)).calendar();
    return (
      [written, english.includes(' ') ? '' : spoken.replace(/( \S+)? ?\p{Nd}.*$/u, '')]
        .map(folded)
        .flatMap((word) => [word, word.normalize('NFD').replace(/\p{M}/gu, ''), word.replaceAll(' ', '')])
        // German has one word for it, which its parser knows.
        .filter((word) => word && !/\d|übermorgen/.test(word))
        .map((word): [string, string] => [word, english])
    );
  });

/** Behind a plus only: "3일" alone is the third, and "tháng 3" is March. */
const unitsOf = (locale: string): DateWords['others'] =>
  (['dd', 'ww', 'MM', 'yy'] as const).map((key, index) => {
    const unit = ['day', 'week', 'month', 'year'][index]!;
    const format = new Intl.NumberFormat(knownLocale(locale), { style: 'unit', unit, unitDisplay: 'long' });
    const local = moment.localeData(libraryLocale(locale));
    const names = [1, 2, 3, 5, 11]
      .flatMap((count) => [format.format(count), local.relativeTime(count, true, key, false)])
      .map((word) => word.replace(/^.*\p{Nd}\s*/u, ''));
    return [
      new RegExp(`(?<=\\+\\s{0,9}\\d{1,5}\\s?)${anyOf(names.filter(Boolean))}`, 'giu'),
      () => ` ${unit}s `,
    ];
  });
