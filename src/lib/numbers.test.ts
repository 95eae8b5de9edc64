/*
 * Checks rounding and fixed texts where binary fractions would show: 1.005 times 100 falls just
 * below 100.5, yet must round to 1.01.
 */
import { expect, test } from 'vitest';
import { roundToPrecision, toFixedText } from './numbers';

// A negative precision rounds before the decimal point: 15 to tens is 20.
test.each([
  [1.005, 2, 1.01],
  [-2.5, 0, -3],
  [0.1 + 0.2, 2, 0.3],
  [1234.5678, 3, 1234.568],
  [9007199254740991, 2, 9007199254740991],
  [0.1, 30, 0.1],
  [15, -1, 20],
])('%d to %i decimals is %d', (value, precision, rounded) => {
  expect(roundToPrecision(value, precision)).toBe(rounded);
});

test('only whole numbers of decimals', () => {
  expect(() => roundToPrecision(1.5, 0.5)).toThrow();
});

test('fixed texts are filled up with zeros, not with what binary fractions hold', () => {
  expect([toFixedText(0.1, 20), toFixedText(4, 0), toFixedText(-0, 2)]).toEqual([
    '0.10000000000000000000',
    '4',
    '0.00',
  ]);
});
