/*
 * Checks what readDate and readNumber make of texts typed in different locales, against tables in
 * which null stands for a text that yields no value.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { readNumber } from '../lib/readNumber';
import { formatDate, loadDates, readDate } from './dates';
import { TYPED_ON, writtenDates, writtenNumbers } from './testing/asWritten';

beforeAll(async () => {
  // Days are read and written in local time, so a fixed zone gives the same days on every machine.
  vi.stubEnv('TZ', 'Europe/Zurich');
  await loadDates();
});
afterAll(() => {
  vi.unstubAllEnvs();
});

test.each(writtenDates)('In %s, %j is the day %s', (locale, text, day) => {
  // TYPED_ON stands for now, which keeps relative dates independent of the day of the run.
  const { value } = readDate(text, locale, TYPED_ON);
  expect(value ? formatDate(value, 'YYYY-MM-DD') : null).toBe(day);
});

test.each(writtenNumbers)('In %s, %j is the number %d', (locale, text, number) => {
  expect(readNumber(text, locale).value ?? null).toBe(number);
});

test('What is refused says why, and how to write it', () => {
  expect(readNumber('1.234 kg', 'fr').refused).toBe('"1.234" is not clear. Please write 1234 or 1.2340.');
  expect(readDate('05/03/2027', 'ja').refused).toBe(
    '"05/03/2027" can be two days. Please write the year first, or the month as a word.',
  );
  expect(readDate('29.2.2027', 'de').refused).toBe('"29.2.2027" is no day of the calendar.');
});
