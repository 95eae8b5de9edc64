/*
 * Checks both kinds of calculation: counters, which go on from their stored text, and sums or
 * products, which are printed from two other variables. The tables are rows of inputs with the
 * expected text last.
 */
import { expect, test } from 'vitest';
import { calcAddTwoNumbersToString, printedCalculation } from './calculation';

// The minus sign takes up one place of the width: -20 added to "0010" is -10, written in four
// places as "-010". Text around the counting digits stays, and null means that the counter can't
// go on.
test.each([
  ['1', '0099', '0100'],
  ['1', '099', '100'],
  [1, '007', '008'],
  ['10', '5', '15'],
  ['-1', '0010', '0009'],
  ['-20', '0010', '-010'],
  // Numbers of this length are no longer exact as floating-point numbers.
  ['1', '003401234500000018', '003401234500000019'],
  ['1', '12abc', '13abc'],
  ['1', 'SN0417', 'SN0418'],
  ['1', '2701-0099', '2701-0100'],
  ['1', 'A-9/b', 'A-10/b'],
  ['1', '０００９', '００１０'],
  ['1', '٠٠٩', '٠١٠'],
  ['1', 'A', null],
  ['', '5', null],
  [1, null, null],
])('a counter with the step %j goes from %j to %j', (increment, value, next) => {
  expect(calcAddTwoNumbersToString(increment, value)).toBe(next);
});

test('a counter without padding drops its zeros', () => {
  expect(calcAddTwoNumbersToString('1', '0099', false)).toBe('100');
});

/**
 * A and B are the names under which the test below passes its two values.
 */
const sum = { calc_operation: 'CALC_ADDITION', calc_input_1: 'A', calc_input_2: 'B' };
const product = { ...sum, calc_operation: 'CALC_MULTIPLY' };
const twoDecimals = { precision: 2, trailing_pad: true };

// With two decimals, 1.50 + 2.255 = 3.755 prints as 3.76; without a precision it stays 3.755. An
// empty input prints nothing, while a text that is refused as a number prints NaN.
test.each([
  ['$1.50', '2.255', { ...sum, ...twoDecimals }, '3.76'],
  ['$1.50', '2.255', sum, '3.755'],
  ['USD 3.5 kg', '2', { ...product, ...twoDecimals }, '7.00'],
  ['-3', '2', { ...product, ...twoDecimals }, '-6.00'],
  ['1 lb 8 oz', '4.00', { ...product, ...twoDecimals }, '6.00'],
  ['0.1', '0.2', { ...sum, ...twoDecimals }, '0.30'],
  ['0.1', '0.2', sum, '0.30000000000000004'],
  ['1', '2', { ...sum, ...twoDecimals, format_text_prefix: '$' }, '$3.00'],
  ['', '2', { ...sum, ...twoDecimals }, ''],
  ['<0.5', '10', { ...product, ...twoDecimals }, 'NaN'],
  ['ND', '10', { ...product, ...twoDecimals }, 'NaN'],
  ['$1,234.50', '2', { ...product, ...twoDecimals }, '2469.00'],
  ['1,234,567', '2', { ...product, ...twoDecimals }, '2469134.00'],
  ['1,23,456.50 ₹', '2', { ...product, ...twoDecimals }, '246913.00'],
  ['12.50, or more', '2', { ...product, ...twoDecimals }, '25.00'],
  ['12,50 €', '3', { ...product, ...twoDecimals }, '37.50'],
  ['1.234,50', '3', { ...product, ...twoDecimals }, '3703.50'],
  ['1,234', '3', { ...product, ...twoDecimals }, '3702.00'],
  ['1/2', '3', { ...product, ...twoDecimals }, 'NaN'],
  [null, '2', { ...sum, ...twoDecimals }, ''],
  ['1', '2', { ...sum, precision: 1.5 }, ''],
  ['1', '2.25', { ...sum, precision: null, trailing_pad: true }, '3.25'],
  ['1', '2', { ...sum, calc_input_2: null }, ''],
])('%j and %j with %j print %j', (a, b, config, printed) => {
  // The locale is "en" throughout, so "12,50 €" counts as 12.5 by its own form, while "1,234" is a
  // thousand and more.
  expect(printedCalculation(config, { A: a, B: b }, 'en')).toBe(printed);
});
