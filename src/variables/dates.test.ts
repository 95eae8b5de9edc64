/*
 * Checks which typed texts count as dates, which moment each one means and how a pattern prints
 * it. The clock stands still at 10:20:30 in Berlin, so that "tomorrow" has one answer. Most tables
 * either read a text and write its moment with a fixed pattern, or read and print it in the locale
 * under test. That locale is state of the dates module, which the tests share, so a case for
 * another language sets its own before it reads.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { workOf } from '../lib/testing/main/workOf';
import {
  formatDate,
  loadDates,
  parseToDate,
  setDateLocale,
  variableFormatsForDate,
  variableValueForDateFormat,
} from './dates';

// A Friday, two days before the clocks go forward in Berlin.
const now = new Date('2027-03-26T09:20:30.456Z');

beforeAll(async () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  // Only Date is replaced. Timers stay real, so nothing that waits on one while loading can hang.
  vi.useFakeTimers({ now, toFake: ['Date'] });
  // The functions under test fetch the library without waiting, so it must be there before the
  // first of them runs.
  await loadDates();
});
afterAll(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
});
// Runs before each row of a table too, so a row that sets "de" can't change how the next one reads
// 1/2/24.
beforeEach(() => setDateLocale('en-US'));

/**
 * Seconds are left out, so "now" gives 10:20 and not 10:20:30. Null passes through for a text
 * without a date.
 */
const read = (text: string | null) => {
  const date = parseToDate(text);
  return date && formatDate(date, 'YYYY-MM-DD HH:mm');
};

describe('English dates', () => {
  // Relative texts keep the time of the clock, a day in figures starts at midnight and one with
  // its month in words is at noon. The 48 hours end at 11:20 because the night to 28 March is an
  // hour short.
  test.each([
    ['now', '2027-03-26 10:20'],
    ['tomorrow', '2027-03-27 10:20'],
    ['48 hours from now', '2027-03-28 11:20'],
    ['in two weeks', '2027-04-09 10:20'],
    ['July 1st, 1980', '1980-07-01 12:00'],
    ['next monday at 9:41am', '2027-03-29 09:41'],
    ['2 weeks', '2027-04-09 10:20'],
    ['1/2/24', '2024-01-02 00:00'],
    ['12/31/99', '2099-12-31 00:00'],
    ['13.1.2024', '2024-01-13 00:00'],
    ['5.1.24', '2024-01-05 00:00'],
    ['5.1.2024 10:30', '2024-01-05 10:30'],
    ['31.2.2024', null],
    ['', null],
    [null, null],
    ['nonsense', null],
    ['LOT 5', null],
    ['Lot 5, best before March 18, 2027', '2027-03-18 12:00'],
    // A point in time, on the clock of this computer.
    ['2027-03-18T23:30:00+02:00', '2027-03-18 22:30'],
    ['2027-03-18T00:00:00+05:30', '2027-03-18 00:00'],
    ['2027-03-18T23:59:59.999Z', '2027-03-18 23:59'],
    ['2027-03-18T00:00:00.000+0900 + 1 day', '2027-03-19 00:00'],
    ['2027-03-18T23:30+0200 + 1 day', '2027-03-19 22:30'],
    ['2027-03-18 23:30 + 2 days', '2027-03-20 23:30'],
  ])('%j is %s', (text, date) => {
    expect(read(text)).toBe(date);
  });

  // None of these may roll over into the next month: 29/02/2027 must not become 1 March, nor day 0
  // of December the last of November.
  test.each([
    ['en-GB', '31/04/2027'],
    ['en-GB', '29/02/2027'],
    ['en-GB', '30/02'],
    ['en-GB', '31/04/2027 10:30'],
    ['en-GB', '32/01/2027'],
    ['en-US', '02/30/2027 10:30'],
    ['en-US', '2027-13-01'],
    ['en-US', 'Feb 30'],
    ['en-US', '30 FEB 27'],
    ['en-US', '31st of April 2027'],
    ['de', '31. April 2027'],
    ['de', '31.4.'],
    ['fr', '0 décembre 2027'],
  ])('in %s, the day %j does not exist', (locale, text) => {
    setDateLocale(locale);
    expect(read(text)).toBeNull();
  });

  // Hours are counted as they pass, days by the calendar: across the change of clocks "72h" ends
  // at 11:20, but "+ 3 days" at 10:20. Behind a plus, a word like "nonsense" is dropped, while a
  // number or unit that can't be added makes the whole text null.
  test.each([
    ['today + 2 weeks', '2027-04-09 10:20'],
    ['today + 1 day + 2 hours', '2027-03-27 12:20'],
    ['next friday + yesterday', '2027-04-02 12:00'],
    ['today + nonsense', '2027-03-26 10:20'],
    ['today + 90', null],
    ['today - 90', null],
    ['heute - 2 Wochen', '2027-03-12 10:20'],
    ['today + 2 weeks - 1 day', '2027-04-08 10:20'],
    ['today + 30 business days', null],
    ['today + thirty days', null],
    ['thirty days from now', null],
    ['first day of next month', null],
    ['beginning of next month', null],
    ['31.2.2027 + 1 month', null],
    ['+ 3 days', '2027-03-29 10:20'],
    // Fourteen days from now have one hour less: the last hour of the day before must not print.
    ['6/1/2027 + 2 weeks', '2027-06-15 00:00'],
    ['now+1h', '2027-03-26 11:20'],
    // One o'clock to some, in thirteen hours to others.
    ['13 h', null],
    ['72h', '2027-03-29 11:20'],
    ['2.5h', '2027-03-26 12:50'],
    ['3/1/2027 + 1.5 days', '2027-03-02 12:00'],
    ['1.5 months', null],
    ['a week from today', '2027-04-02 10:20'],
    ['day after tomorrow', '2027-03-28 10:20'],
    ['3 days from opening', null],
    ['7 days after 3/1/2027', '2027-03-08 00:00'],
    ['2 weeks before July 1st, 2027', '2027-06-17 12:00'],
    ['today plus 30 days', '2027-04-25 10:20'],
    ['3/1/2027 and 6 months', '2027-09-01 00:00'],
    ['today, then 30 days', null],
    ['3 mo', '2027-06-26 10:20'],
    ['today + 1y 6m', '2028-09-26 10:20'],
    ['today + 24M', '2029-03-26 10:20'],
    // Minutes to some, months to others.
    ['today + 6m', null],
    ['now + 30m', '2027-03-26 10:50'],
    ['today + 3 mo', '2027-06-26 10:20'],
    ['1 year, 2 months and a day', '2028-05-27 10:20'],
    // Months and years are added to the date that is written, whatever the day of printing.
    ['February 18, 2027 + 1 month', '2027-03-18 12:00'],
    ['1 year + 3/18/2026', '2027-03-18 00:00'],
    ['1/31/2027 + 1 month', '2027-02-28 00:00'],
  ])('%j adds up to %s', (text, date) => {
    expect(read(text)).toBe(date);
  });

  // Moving only the month of 31 January gives 31 February, which a Date turns into 3 March. The
  // last day of the shorter month is expected instead, and the first for a month that is only
  // named.
  test.each([
    ['next month', 'en-US', '2027-02-28'],
    ['nächsten Monat', 'de', '2027-02-28'],
    ['last month', 'en-US', '2026-12-31'],
    ['February', 'en-US', '2027-02-01'],
  ])('on the 31st of January, %j in %s is %s', (text, locale, date) => {
    setDateLocale(locale);
    // The text is read as typed in "en" in each row, so German must be understood there as well;
    // the locale set above only writes. The third argument takes the place of the fake clock.
    expect(formatDate(parseToDate(text, 'en', new Date(2027, 0, 31))!, 'YYYY-MM-DD')).toBe(date);
  });

  // Long runs of blanks or unfinished sums are where a pattern with nested repetitions tries again
  // from each place. The amounts joined by "and" need only fifty rounds, as the ways to split them
  // could multiply with each.
  test.each([
    [' ', 1_000_000],
    ['1+', 1_000_000],
    ['1 day and ', 50],
  ])('a text of %j, %d times, takes no time', (text, times) => {
    expect(workOf(() => read(text.repeat(times)))).toBeLessThan(2000);
  });
});

// Text and result share one locale, which decides the order of day and month and the calendar.
// Thai years are 543 ahead, so 2570 is 2027. The Persian year 1403 has a 30th of its last month,
// but 1405 has not, hence null.
test.each([
  ['de', '12. März 2027', '12. März 2027'],
  ['de', 'in 2 Wochen', '9. April 2027'],
  ['de', '3 März 27', '3. März 2027'],
  ['de', '18.3.2026 + 6 Monate', '18. September 2026'],
  ['de', '1.2.27', '1. Februar 2027'],
  ['de', '24.4.', '24. April 2027'],
  ['de', 'heute in 14 Tagen', '9. April 2027'],
  ['de', '14 Tage ab 1.4.2027', '15. April 2027'],
  ['nl', 'overmorgen', '28 maart 2027'],
  ['es', 'pasado mañana', '28 de marzo de 2027'],
  ['fr', 'après-demain', '28 mars 2027'],
  ['ar', '٣/٤/٢٠٢٧', '٣ أبريل ٢٠٢٧'],
  ['ta-IN', '3/4/2027', '3 ஏப்ரல் 2027'],
  ['th-TH', '3/4/2570', '3 เมษายน 2570'],
  ['th-TH', 'today', '26 มีนาคม 2570'],
  ['zh', '后天', '2027年3月28日'],
  ['en-DE', '3/4/2027', '3 April 2027'],
  ['de', '1/2/27', '1. Februar 2027'],
  ['nl', 'volgende maandag', '29 maart 2027'],
  ['nl', '1-2-27', '1 februari 2027'],
  ['pt', '15 de março de 2027', '15 de março de 2027'],
  ['pt', 'amanhã', '27 de março de 2027'],
  ['es', '1 año', '26 de marzo de 2028'],
  ['es', '03-abr-2028', '3 de abril de 2028'],
  ['es', 'mañana', '27 de marzo de 2027'],
  ['es', '5 de mayo de 2027', '5 de mayo de 2027'],
  ['fr', 'dans 2 semaines', '9 avril 2027'],
  ['fr', "aujourd'hui + 6 mois", '26 septembre 2027'],
  ['fr', '10 décembre 2027', '10 décembre 2027'],
  ['fr', '1/2/2027', '1 février 2027'],
  ['ja', '2027年3月5日', '2027年3月5日'],
  ['zh-cn', '今天 + 2年6个月', '2029年9月26日'],
  ['zh-cn', '明天', '2027年3月27日'],
  ['en-gb', '1/2/27', '1 February 2027'],
  ['en-ZA', '1/2/27', '1 February 2027'],
  ['en-gb', 'March 28', '28 March 2027'],
  // Iran has a calendar of its own, with a longer year now and then.
  ['fa', '۱۴۰۵/۱۰/۱۲', '۱۲ دی ۱۴۰۵'],
  ['fa-IR', '03/12/30', '۳۰ اسفند ۱۴۰۳'],
  ['fa', '1 فروردین 1406', '۱ فروردین ۱۴۰۶'],
  ['fa', '2027/01/02', '۱۲ دی ۱۴۰۵'],
  ['fa', '1405/12/30', null],
  ['fa', '10/12', null],
  // An expression that is not known must not become the time of day that a part of it looks like.
  ['pt', 'daqui a 2 semanas', null],
])('in %s, %j prints %s', (locale, text, printed) => {
  setDateLocale(locale);
  expect(variableValueForDateFormat(text, 'LL')).toBe(printed);
});

// Beside a day, figures with a point are a time: "Freitag 14.10" is ten past two, not 14 October.
// In "24.12. 9.30" the first pair is the day.
test.each([
  ['en-GB', 'tomorrow at 9.30am', '2027-03-27 09:30'],
  ['de', 'heute 9.30', '2027-03-26 09:30'],
  ['de', 'Freitag 14.10', '2027-03-26 14:10'],
  ['de', '24.12. 9.30', '2027-12-24 09:30'],
  ['fr', 'demain à 9.30', '2027-03-27 09:30'],
  ['it', 'domani alle 9.30', '2027-03-27 09:30'],
  ['pt', 'amanhã às 9h30', '2027-03-27 09:30'],
])('in %s, %j is the time %s', (locale, text, time) => {
  setDateLocale(locale);
  expect(read(text)).toBe(time);
});

test.each(['en', 'de', 'nl', 'pt', 'es', 'fr', 'ja', 'zh'])(
  'in %s, each written day is read as it',
  (locale) => {
    setDateLocale(locale);
    // Each day is twice its month's number, from 2 January to 24 December, so a mix-up of day and
    // month can't go unnoticed.
    const days = Array.from({ length: 12 }, (_, month) => new Date(2027, month, 2 + 2 * month));
    const written = days.flatMap((day) =>
      ['LL', 'll', 'LLL', 'lll', 'LLLL', 'llll'].map((format) => [
        formatDate(day, format),
        formatDate(day, 'L'),
      ]),
    );
    // Failing pairs are collected and compared with an empty list, so one run shows every text
    // that was misread. A text that gives null counts as failing too.
    expect(written.filter(([text = '', day]) => variableValueForDateFormat(text, 'L') !== day)).toEqual([]);
  },
);

// A "y" marks a pattern as foreign, and then "mm" is the month unless hours or seconds stand
// beside it. Next to a "D", "dd" stays the weekday.
test.each([
  ['yyMMdd', '270318'],
  ['mm/yyyy', '03/2027'],
  ['dd.mm.yyyy', '18.03.2027'],
  ['yyyy-mm-dd hh:mm:ss', '2027-03-18 02:05:09'],
  ['dd, D. MMM yyyy H:mm', 'Th, 18. Mar 2027 14:05'],
  // The library's own.
  ['dd H:mm', 'Th 14:05'],
  ['[my] dddd', 'my Thursday'],
  ['mm', '05'],
])('the pattern %s writes %s', (pattern, text) => {
  expect(variableValueForDateFormat('2027-03-18 14:05:09', pattern)).toBe(text);
});

// ISO weeks belong to the year of their Thursday. That of 2 January 2027 is 31 December 2026,
// hence week 53 of 2026. With day and month in the pattern, the year stays 2027.
test.each([
  ['2027-01-02', 'YYWW', '2653'],
  ['2025-12-30', '[Lot YY]YYYY-[W]WW', 'Lot YY2026-W01'],
  ['2027-01-02', 'WW / DD.MM.YYYY', '53 / 02.01.2027'],
])('the week of %s belongs to its own year: %s writes %s', (date, pattern, text) => {
  setDateLocale('nl');
  expect(variableValueForDateFormat(date, pattern)).toBe(text);
});

test('a pattern of their own gives Thai and Persian dates as in all countries, as barcodes need them', () => {
  setDateLocale('th-TH');
  expect(variableValueForDateFormat('3/4/2570', 'YYMMDD')).toBe('270403');
  setDateLocale('fa-IR');
  // One text, two calendars: "L" gives the Persian date back, the pattern gives 2 January 2027.
  // Both keep Persian digits.
  const [own, barcode] = ['L', 'YYMMDD'].map((pattern) => variableValueForDateFormat('1405/10/12', pattern));
  expect([own, barcode]).toEqual(['۱۴۰۵/۱۰/۱۲', '۲۷۰۱۰۲']);
});

test('the date editor offers the date in every format, and nothing for a text without a date', () => {
  setDateLocale('de');
  // The comparison covers order and number of entries, so a change to the offered formats needs
  // one here too.
  expect(variableFormatsForDate('1.2.2027')).toEqual([
    { key: 'LT', value: '00:00' },
    { key: 'LTS', value: '00:00:00' },
    { key: 'LL', value: '1. Februar 2027' },
    { key: 'll', value: '1. Feb. 2027' },
    { key: 'LLL', value: '1. Februar 2027 00:00' },
    { key: 'lll', value: '1. Feb. 2027 00:00' },
    { key: 'llll', value: 'Mo., 1. Feb. 2027 00:00' },
  ]);
  expect(variableFormatsForDate('nonsense')).toEqual([]);
});
