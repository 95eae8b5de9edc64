import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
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
  vi.useFakeTimers({ now, toFake: ['Date'] });
  await loadDates();
});
afterAll(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
});
beforeEach(() => setDateLocale('en-US'));

const read = (text: string | null) => {
  const date = parseToDate(text);
  return date && formatDate(date, 'YYYY-MM-DD HH:mm');
};

describe('English dates', () => {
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
  ])('%j is %s', (text, date) => {
    expect(read(text)).toBe(date);
  });

  test.each([
    ['today + 2 weeks', '2027-04-09 10:20'],
    ['today + 1 day + 2 hours', '2027-03-27 12:20'],
    ['next friday + yesterday', '2027-04-02 12:00'],
    ['today + nonsense', '2027-03-26 10:20'],
    ['+ 3 days', '2027-03-29 10:20'],
    // Fourteen days from now have one hour less: the last hour of the day before must not print.
    ['6/1/2027 + 2 weeks', '2027-06-15 00:00'],
  ])('%j adds up to %s', (text, date) => {
    expect(read(text)).toBe(date);
  });

  test.each([' ', '1+'])('an endless text of %j is no date and takes no time', (text) => {
    const start = performance.now();
    expect(read(text.repeat(1_000_000))).toBeNull();
    expect(performance.now() - start).toBeLessThan(500);
  });
});

test.each([
  ['de', '12. März 2027', '12. März 2027'],
  ['de', 'in 2 Wochen', '9. April 2027'],
  ['de', '1.2.27', '1. Februar 2027'],
  ['de', '1/2/27', '1. Februar 2027'],
  ['nl', 'volgende maandag', '29 maart 2027'],
  ['nl', '1-2-27', '1 februari 2027'],
  ['pt', '15 de março de 2027', '15 de março de 2027'],
  ['pt', 'amanhã', '27 de março de 2027'],
  ['es', 'mañana', '27 de marzo de 2027'],
  ['es', '5 de mayo de 2027', '5 de mayo de 2027'],
  ['fr', 'dans 2 semaines', '9 avril 2027'],
  ['fr', '1/2/2027', '1 février 2027'],
  ['ja', '2027年3月5日', '2027年3月5日'],
  ['zh-cn', '明天', '2027年3月27日'],
  ['en-gb', '1/2/27', '1 February 2027'],
  // An expression that is not known must not become the time of day that a part of it looks like.
  ['pt', 'daqui a 2 semanas', null],
])('in %s, %j prints %s', (locale, text, printed) => {
  setDateLocale(locale);
  expect(variableValueForDateFormat(text, 'LL')).toBe(printed);
});

test('the date editor offers the date in every format, and nothing for a text without a date', () => {
  setDateLocale('de');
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
