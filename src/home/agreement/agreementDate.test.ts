/*
 * Checks how the date is read from an agreement's text and how an accepted date is compared with
 * it, including the cases without a date.
 */
import { expect, test } from 'vitest';
import { agreementDate, eulaUpdatedTs, isAccepted } from './agreementDate';

// The third text has no year, so nothing is matched. The fourth passes both patterns, but
// Date.parse gives NaN for it, which also ends as null.
test.each([
  ['<p>Last updated: January 1, 2027</p>', new Date('2027-01-01')],
  ['<p>LAST UPDATED: March 22nd 2026</p>', new Date('2026-03-22')],
  ['<p>Last updated: soon</p>', null],
  ['<p>Last updated: someday 41, 2026</p>', null],
])('the date in %s', (text, date) => {
  expect(agreementDate(text)).toBe(date && String(date.getTime() / 1000));
});

// The offsets of +13:00 and -08:00 shift the stored time by 46800 and 28800 seconds, within the
// 50400 allowed. The first of December is 31 days away and fails.
test('An agreement is accepted once, wherever the computer travels', () => {
  const date = agreementDate('<p>Last updated: January 1, 2027</p>');
  const accepted = ['2027-01-01T00:00Z', '2027-01-01T00:00+13:00', '2027-01-01T00:00-08:00', '2026-12-01'];
  expect(accepted.map((at) => isAccepted(String(Date.parse(at) / 1000), date))).toEqual([
    true,
    true,
    true,
    false,
  ]);
  expect(isAccepted(0, date)).toBe(false);
});

// Passing null keeps the default date out, as a default parameter only replaces undefined.
test('An agreement without a date can be accepted', () =>
  expect([0, null].map((accepted) => isAccepted(accepted, null))).toEqual([false, true]));

test('the agreement has a date', () => expect(eulaUpdatedTs).not.toBeNull());
