/*
 * Checks the plain functions behind the widgets, without a page: texts of numbers, variables,
 * colours, slider values, and the search in option lists. Most cases are tables of input and
 * expected result. In the number tables, undefined stands for a text that is refused, while an
 * empty text has a result of its own, null or ''. The search tests chain two steps, as
 * matchingOptions first narrows the options and bestMatch or meantOption then picks from what is
 * left.
 */
import { expect, test } from 'vitest';
import { appendVariable } from './appendVariable';
import { toDisplayColor, toStoredColor } from './colorForms';
import {
  fractionFromText,
  integerFromText,
  isDimensionText,
  percentText,
  settledDimension,
} from './numberTexts';
import { bestMatch, listHeight, matchingOptions, meantOption, openingOffset } from './selectOptions';
import { clamp, computeChipText, resolveValue, snap, stepped } from './sliderValues';

// Digits at the start count and the rest is dropped, so 3x is 3; 7 is refused for exceeding 5, not
// lowered to it.
test.each([
  ['', null],
  ['05', 5],
  ['3x', 3],
  ['7', undefined],
  ['-3', undefined],
  ['x', undefined],
])('Whole number up to 5: "%s"', (text, value) => expect(integerFromText(text, 5)).toBe(value));

// One decimal is the limit, so 12.25 is refused, and so is 1000 with its four digits. A point with
// nothing behind it is accepted, as somebody may still be typing.
test.each([
  ['7', '0.07'],
  ['110', '1.1'],
  ['100.5', '1.005'],
  ['100.', '1'],
  ['12abc', '0.12'],
  ['', ''],
  ['1000', undefined],
  ['12.25', undefined],
  ['-5', undefined],
])('Percentage "%s"', (text, fraction) => expect(fractionFromText(text)).toBe(fraction));

// Plain multiplication would fail here: 1.005 * 100 is 100.49999999999999 in floating point.
test.each([
  ['0.07', '7'],
  ['1.005', '100.5'],
  [0.995, '99.5'],
  [null, ''],
])('Fraction %s as percentage', (fraction, text) => expect(percentText(fraction)).toBe(text));

// Half-typed measures such as "12." and ".5" have to pass, or nobody could type 12.5. Metric
// allows 123.456, but not a fourth decimal.
test.each([
  ['12.', false, true],
  ['.5', false, true],
  ['123', false, false],
  ['123.456', true, true],
  ['1.2345', true, false],
  ['-1', true, false],
])('Measure "%s", metric %s', (text, isMetric, isTaken) =>
  expect(isDimensionText(text, isMetric)).toBe(isTaken),
);

test.each([
  ['1.50', '1.5'],
  ['07', '7'],
  ['.', '0'],
  ['', null],
])('A measure that is left: "%s"', (text, settled) => expect(settledDimension(text)).toBe(settled));

// Only a text that ends in a colon, a line break or a backslash is kept, and the variable goes
// behind it; other text is replaced. The backslash itself gives way to one space.
test.each([
  ['', '{A}'],
  ['text', '{A}'],
  ['Ship to:', 'Ship to: {A}'],
  ['Ship to: ', 'Ship to: {A}'],
  ['Line\n', 'Line\n{A}'],
  ['Line\\  ', 'Line {A}'],
])('A variable behind "%s"', (text, result) => expect(appendVariable(text, '{A}')).toBe(result));

test('White is stored as a near-white', () => {
  expect(['#ffffff', '#FEFFFF', '#FF0000'].map(toStoredColor)).toEqual(['#FEFFFF', '#FEFFFF', '#FF0000']);
  // Only the near-white is turned back, in either case of letters; other colours keep even their
  // lower case.
  expect(['#feffff', '#ff0000'].map(toDisplayColor)).toEqual(['#FFFFFF', '#ff0000']);
});

test('Slider values: shown, snapped, stepped', () => {
  expect([resolveValue('12.5'), resolveValue(null, 70), resolveValue('x')]).toEqual([12.5, 70, 0]);
  // The step sets the decimals, 0.05 gives two and 0.005 three, but never more than four here,
  // even for 0.00001.
  expect([0.05, 0.005, 0.00001, 1].map((step) => computeChipText(2.6, step))).toEqual([
    '2.60',
    '2.600',
    '2.6000',
    '3',
  ]);
  expect([snap(2.4, 1), snap(0.905, 0.01), snap(2.5, 1)]).toEqual([2, 0.91, 3]);
  // The value is snapped before it moves: 73 becomes 70, and then 60 or 80.
  expect([stepped(73, -1, 10), stepped(73, 1, 10), stepped(0.9, 1, 0.01)]).toEqual([60, 80, 0.91]);
  expect([70, -3].map((value) => clamp(value, { min: 0, max: 50, step: 1 }))).toEqual([50, 0]);
});

test('A search keeps the order, and the list opens at the current option', () => {
  const options = ['Charter Roman', 'Arial Regular', 'Bolder'].map((label, value) => ({ label, value }));
  const found = (search: string, rules = {}) =>
    matchingOptions(options, search, rules).map(({ value }) => value);
  // "ar" is inside Charter and at the start of Arial. The better match does not move up.
  expect(found('ar')).toEqual([0, 1]);
  expect(found('ar', { matchFromStart: true })).toEqual([1]);
  expect(found('ar', { matchFromStart: true, caseSensitive: true })).toEqual([]);
  expect(listHeight(3, 35)).toBe(106);
  const current = (value: number) => ({ label: '', value });
  // Row 20 begins at 20 * 35 = 700. Row 5 begins at 175, within the first 300 pixels, so the list
  // stays at its top.
  expect([openingOffset(current(20), 35, 300), openingOffset(current(5), 35, 300)]).toEqual([700, 0]);
});

test.each([
  ['izmir', 'İzmir'],
  ['Iğdır', 'IĞDIR'],
  ['Nguyễn', 'Nguye\u0302\u0303n'],
  ['οδος', 'ΟΔΟΣ 5'],
  ['1002', 'گردنبند ۱۰۰۲'],
])('%j finds %j', (search, label) => {
  expect(matchingOptions([{ label, value: 0 }], search, {})).toHaveLength(1);
});

test('A search makes no label that has a text for it', () => {
  const option = {
    value: 0,
    searchText: 'Rome',
    // Merely reading the label throws, so the test passes only if searchText alone is used.
    get label(): string {
      throw new Error('Nobody looks at it');
    },
  };
  expect(matchingOptions([option], 'rome', {})).toHaveLength(1);
});

test('Enter takes the row that holds the typed text as a whole, else the first that is found', () => {
  const rows = [
    ['11001', 'Bolt'],
    ['1001', 'Nut 11'],
  ].map((parts, value) => ({
    value,
    parts,
    label: parts.join(', '),
  }));
  const search = (text: string) => bestMatch(matchingOptions(rows, text, {}), text);
  // These are places in the found list, not values. "1001" is in both rows but a whole part only
  // of the second, hence 1. "nut 11" finds one row, at place 0. "11" is no whole part anywhere, so
  // the first row wins.
  expect([search('1001'), search('nut 11'), search('11')]).toEqual([1, 0, 0]);
});

test.each([
  ['smi', 0],
  ['01264', 0],
  ['1264', undefined],
  ['miller', undefined],
  ['Bob Miller', 1],
  ['rm 12', 2],
  ['x', undefined],
])('Enter takes the row that is meant by "%s"', (text, place) => {
  const rows = [
    ['01264', 'Smith'],
    ['1002', 'Bob Miller'],
    ['1003', 'Ann Miller, Rm 12'],
  ].map((parts, value) => ({ value, parts, label: parts.join(', ') }));
  // "1264" does find a row, but only in the middle of 01264, and "miller" fits two rows; neither
  // is clear enough to choose. "rm 12" begins a word in just one row.
  expect(meantOption(matchingOptions(rows, text, {}), text)?.value).toBe(place);
});
