/*
 * Checks which numbers of a command's relaxed JSON become texts, to print as written, and which
 * stay numbers.
 */
import { expect, test } from 'vitest';
import { parseRelaxedJson } from './relaxedJson';

test.each([
  ['{"copies": 1e2, "skip" : 2.00, "variables": {"LOT": 1e2, "PRICE": 2.00}}'],
  ["copies:1e2,skip:2.00,variables:{LOT:1e2,'PRICE':2.00}"],
])('A price stays as it is written, a number of labels is a number: %s', (text) => {
  const variables = { LOT: '1e2', PRICE: '2.00' };
  expect(parseRelaxedJson(text)).toEqual({ copies: 100, skip: 2, variables });
});

test('A number with a thousand in some languages stays a number', () => {
  // Three decimals that end in 0 could be a thousand, so they stay numbers; four decimals can't,
  // so 1.2500 becomes a text.
  expect(parseRelaxedJson('{NET: 1.250, TARE: -12.340, LOT: 1.2500}')).toEqual({
    NET: 1.25,
    TARE: -12.34,
    LOT: '1.2500',
  });
});
