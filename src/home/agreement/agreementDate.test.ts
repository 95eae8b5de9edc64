import { expect, test } from 'vitest';
import { agreementDate, eulaUpdatedTs } from './agreementDate';

test.each([
  ['<p>Last updated: January 1, 2027</p>', new Date(2027, 0, 1)],
  ['<p>LAST UPDATED: March 22nd 2026</p>', new Date(2026, 2, 22)],
  ['<p>Last updated: soon</p>', null],
  ['<p>Last updated: someday 41, 2026</p>', null],
])('the date in %s', (text, date) => {
  expect(agreementDate(text)).toBe(date && String(date.getTime() / 1000));
});

test('the agreement has a date', () => expect(eulaUpdatedTs).not.toBeNull());
