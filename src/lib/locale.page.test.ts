/*
 * Checks that a separator before three digits is read as the language means it: "1,250" is 1.25 in
 * Albanian but 1250 in Welsh.
 */
import { expect, test } from 'vitest';
import { dateOrder } from './dateOrder';
import { readNumber } from './readNumber';

test.each([
  ['is-IS', '1.490 kr.', 1490],
  ['mk-MK', '1.490', 1490],
  ['bs-BA', '1.490', 1490],
  ['sq-AL', '1,250', 1.25],
  ['uz-UZ', '1,250', 1.25],
  ['cy-GB', '1,250', 1250],
  ['co-FR', '1,250', 1.25],
  ['zu-ZA', '1,250', 1250],
  ['or-IN', '1,250', 1250],
])('in %s, whose tables no browser has, "%s" is %d, and days stand before months', (locale, text, number) => {
  expect(readNumber(text, locale).value).toBe(number);
  expect(dateOrder(locale).order).toBe('DMY');
});
