/*
 * Checks how a text that chooses rows becomes a list of indexes from 0, one for each label to
 * print. The first tables cover row numbers and keywords, the block in the middle covers
 * conditions on columns, and the last tests turn row numbers back into text. A text that selects
 * nothing must throw, while an empty text or a table without rows gives null. Expected lists
 * therefore show order and repetition, not just which rows match.
 */
import { beforeAll, describe, expect, test, vi } from 'vitest';
import { workOf } from '../lib/testing/main/workOf';
import { DataSourceRecord } from '../model/records';
import {
  consolidateRowNumbers,
  consolidateRowString,
  parseRowStringIntoRows,
  stringifyRowNumbers,
} from './rowText';
import { loadScripts } from './scripts';

/**
 * N counts from 0 and row numbers from 1, so row 1 holds N "0".
 */
const rows = (count: number) => Array.from({ length: count }, (_, index) => ({ N: String(index) }));

// Ranges are cut to the table, so "8-15" of 10 rows ends at index 9. Only exactly two numbers make
// a range: "1-2-3" lists three rows, and "5-" is just row 5. Copies repeat a range as a whole (0,
// 1, 0, 1), and a count of 0 still prints once. Without rows, null comes back before the text is
// read at all.
test.each([
  ['all', 3, [0, 1, 2]],
  ['last', 3, [2]],
  ['EVEN', 5, [1, 3]],
  ['ODD', 4, [0, 2]],
  ['1–3', 10, [0, 1, 2]],
  ['1，3、2', 10, [0, 2, 1]],
  ['١-٢، ٤', 10, [0, 1, 3]],
  ['1;3', 10, [0, 2]],
  ['8-15', 10, [7, 8, 9]],
  ['1, 20-30', 10, [0]],
  ['0-2, 0', 10, [0, 1]],
  ['1-2-3', 10, [0, 1, 2]],
  ['-5, 5-', 10, [4, 4]],
  ['1,,2', 10, [0, 1]],
  ['3(x2), 1', 10, [2, 2, 0]],
  ['1-2 (2x)', 10, [0, 1, 0, 1]],
  ['3( X 2 )', 10, [2, 2]],
  ['3(0x)', 10, [2]],
  ['２－４', 10, [1, 2, 3]],
  ['', 10, null],
  [' ', 10, null],
  [null, 10, null],
  ['COL=1', 0, null],
])('%j of %i rows selects %j', (text, count, selected) => {
  expect(parseRowStringIntoRows(text, { data: rows(count) }, 'en')).toEqual(selected);
});

// Numbers outside the table and backward ranges such as "5-2" are valid but empty, so they fail
// only at the end, when no label was collected.
test.each([
  [' LAST', 'Invalid row number "LAST" in row string " LAST"'],
  ['1, (x2)3', 'Invalid row number "(x2)3" in row string "1, (x2)3"'],
  ['A=5', 'Invalid row number "A=5" in row string "A=5"'],
  ['1-3, COL=5', 'Bad format'],
  ['N!=5', 'Bad format'],
  ['N != 5', 'Invalid row number "N != 5" in row string "N != 5"'],
  ['COL: {toString: 1}', 'Bad format'],
  ['COL=Paris', 'No matching rows'],
  ['0', 'No matching rows'],
  ['20', 'No matching rows'],
  ['5-2', 'No matching rows'],
  ['(x2)', 'No matching rows'],
])('%j fails with %j', (text, message) => {
  vi.spyOn(console, 'error').mockReturnValueOnce();
  // An Error object is compared by its whole message; a plain string would also match a part of
  // it.
  expect(() => parseRowStringIntoRows(text, { data: rows(10) }, 'en')).toThrow(new Error(message));
});

describe('conditions on columns', () => {
  beforeAll(loadScripts);

  // Rows differ in which columns they have. The last name is written with combining marks, while
  // the conditions below use composed letters, so both must be brought to one form to match.
  const data: Record<string, string>[] = [
    { COL: 'Red', QTY: '5', A: '5', SN: '120000' },
    { COL: 'red ', QTY: '12 kg', A: '6', SIZE: '5"' },
    { COL: 'yellow', QTY: '1', A: '7', SN: '12E4' },
    { COL: 'a/b', QTY: 'x', SIZE: 'S, M' },
    { COL: 'Phu\u031bo\u031b\u0323ng' },
  ];

  // Conditions on one column are alternatives, those on different columns must hold together: Red
  // or yellow with QTY 1 leaves only index 2. Naming the same value twice prints its row twice. A
  // comma belongs to the value unless a new condition follows it, as in "SIZE=S, M, QTY=x".
  // Equality compares text, so 12E4 doesn't find 120000, and a missing column matches neither
  // "undefined" nor an inherited property.
  test.each([
    ['COL=Red', [0]],
    ['COL="Red"', [0]],
    ['COL=red , QTY=12 kg', [1]],
    ['COL=Red, COL=yellow', [0, 2]],
    ['COL=Red, COL=Red', [0, 0]],
    ['COL=Red, COL=yellow, QTY=1', [2]],
    ['QTY>4', [0, 1]],
    ['QTY <= 5, QTY=x', [0, 2, 3]],
    ['A >5', [1, 2]],
    ['A =5', [0]],
    ['COL=/^RED/i', [0, 1]],
    ['COL=/red|yellow/', [1, 2]],
    ['COL=/(/', null],
    ['COL=a/b', [3]],
    ['COL=Phượng', [4]],
    ['COL=/^phượ/i', [4]],
    [String.raw`QTY=/^\d+$/`, [0, 2]],
    [String.raw`QTY=/^\\d+$/`, [0, 2]],
    ['SIZE=5"', [1]],
    ['SIZE=S, M, QTY=x', [3]],
    ['SIZE: "S, M", QTY=x', [3]],
    ['COL=/a/, COL=/e/', [0, 1, 2, 3]],
    ['QTY: 5', [0]],
    ['SN:12E4', [2]],
    ['MISSING=undefined', null],
    ['constructor: "toString 5"', null],
  ])('%j selects %j', (text, selected) => {
    vi.spyOn(console, 'warn').mockReturnValueOnce();
    const parse = () => parseRowStringIntoRows(text, { data }, 'en');
    if (selected) expect(parse()).toEqual(selected);
    else expect(parse).toThrow('No matching rows');
  });

  // The trailing "1" becomes part of the value "x, 1", which no row has. The text fails as a whole
  // although QTY=5 matches the first row.
  test('a value without its column is refused: one of two labels would be missing', () => {
    expect(() => parseRowStringIntoRows('QTY=5, QTY=x, 1', { data }, 'en')).toThrow(
      'No row has "x, 1" in QTY.',
    );
  });

  // The locale decides what a comma means: "2,500 kg" is above 100 in English but 2.5 in German.
  // In the last case, 1,29 and 2,5 meet both conditions, so indexes 1 and 3 come twice.
  test.each([
    ['en', 'PRICE<2', [0, 1, 4]],
    ['en', 'PRICE > 100', [2, 3, 5]],
    ['de', 'PRICE > 100', [2, 5]],
    ['de', 'PRICE > 1.234,40', [2, 5]],
    ['de', 'PRICE=1,29 €', [1]],
    ['de', 'PRICE > 1,25, PRICE < 3', [0, 1, 1, 2, 3, 3, 4, 5]],
  ])('in %s, %j selects %j of prices', (locale, text, selected) => {
    const prices = ['0,99 €', '1,29 €', '1,234.50', '2,500 kg', '-12,50', '1 234,50 €'];
    const data = prices.map((PRICE) => ({ PRICE }));
    expect(parseRowStringIntoRows(text, { data }, locale)).toEqual(selected);
  });

  // A size that can be read in two ways fails only if the readings disagree about the condition.
  // "35K" is above 30 either way, but not clearly above 36. An unclear row does no harm when
  // another column rules it out (SHELF=C) or when an equality selects it anyway (SIZE=1.250).
  // Empty and wordy sizes match no comparison.
  test.each([
    ['SIZE>30', /condition holds for row 3 \(SIZE: "1\.250"\)\. /],
    ['SIZE<=30, SHELF=A', [0]],
    ['SIZE>30, SHELF=C', [4]],
    ['SIZE>36, SHELF=A', /condition holds for row 2 \(SIZE: "35K"\)\. /],
    ['SIZE>12, SIZE=1.250', [1, 2, 4]],
    ['SHELF=A', [0, 1]],
  ])('%j with unclear sizes gives %s', (text, expected) => {
    const sizes = ['12', '35K', '1.250', '', '40', 'n/a'];
    const data = sizes.map((SIZE, row) => ({ SIZE, SHELF: 'AABBCC'[row]! }));
    const select = () => parseRowStringIntoRows(text, { data }, 'fr');
    if (expected instanceof RegExp) expect(select).toThrow(expected);
    else expect(select()).toEqual(expected);
  });

  // "3-5" counts as 3 and so is below 4, but "1/2" is refused for "<1", where 1 and a half give
  // different answers.
  test.each([
    ['SIZE>10', [2]],
    ['SIZE<1', /row 1 \(SIZE: "1\/2"\)/],
    ['SIZE<4', [0, 1]],
  ])('of fractions and ranges, the leading number counts: %s', (text, expected) => {
    const data = ['1/2', '3-5', '12'].map((SIZE) => ({ SIZE }));
    const select = () => parseRowStringIntoRows(text, { data }, 'en');
    if (expected instanceof RegExp) expect(select).toThrow(expected);
    else expect(select()).toEqual(expected);
  });

  // Prices such as 4.99 show that the file writes a decimal point, so 1.250 is below 2. Without
  // the data source, the same rows stay unclear and the comparison is refused.
  test('the other columns of a text file tell how its weights are written where the language does not', () => {
    const data = [
      { WEIGHT: '1.250', PRICE: '4.99' },
      { WEIGHT: '0', PRICE: '7.50' },
    ];
    const dataSource = DataSourceRecord({ resource: 'filename', config: { path: 'cheese.csv' } });
    expect(parseRowStringIntoRows('WEIGHT<2', { data, dataSource }, 'fr')).toEqual([0, 1]);
    expect(() => parseRowStringIntoRows('WEIGHT<2', { data }, 'fr')).toThrow('row 1 (WEIGHT: "1.250")');
  });

  // Each text is small to write but costly to carry out. Of the ranges, ten fill the limit exactly
  // with 10 x 100000 labels, and the eleventh throws before its rows are added.
  test.each([
    ['a search without end', 'COL=/(a+)+$/', 'RegExp Timeout: /(a+)+$/'],
    ['copies', '1(x999999999)', 'more than 1000000 labels'],
    ['ranges', Array(100_000).fill('1-100000').join(), 'more than 1000000 labels'],
    ['comparisons', Array.from({ length: 1000 }, (_, n) => `NO>${n}`).join(), 'Too many conditions'],
    ['values', Array.from({ length: 100_000 }, (_, n) => `NO=${n}`).join(), 'No matching rows'],
    ['letters', 'A'.repeat(1_000_000), 'Invalid row number'],
    ['blanks', `${'A '.repeat(500_000)}${' '.repeat(500_000)}`, 'Invalid row number'],
    ['slashes', `NO=${'/'.repeat(500_000)}x`, 'No matching rows'],
    ['brackets', `NO: ${'['.repeat(500_000)}`, 'Bad format'],
  ])('too many %s neither hang nor fill the memory', (_, text, message) => {
    vi.spyOn(console, 'error').mockReturnValueOnce();
    // Forty letters and a final "b" make the nested repetition of the search try a huge number of
    // splits before it can fail.
    const many = Array.from({ length: 100_000 }, () => ({ COL: `${'a'.repeat(40)}b`, NO: 'x' }));
    const work = workOf(() =>
      expect(() => parseRowStringIntoRows(text, { data: many }, 'en')).toThrow(message),
    );
    expect(work).toBeLessThan(2500);
  });
});

// A title that two columns share is refused by name, since either could be meant. "Serial No."
// finds SERIAL_NO although no title is given for it.
test('columns are known by their titles, too, unless two have one', () => {
  const data = ['Λάδι 9,90', 'Μέλι 12,50', 'Λάδι 12,50'].map((row, index) => {
    const [COL_A, PREO] = row.split(' ') as [string, string];
    return { COL_A, PREO, COL_C: '', COL_D: '', SERIAL_NO: `A${index}` };
  });
  const columnTitles = { COL_A: 'Είδος (νέο)', COL_C: 'Σημείωση', COL_D: 'Σημείωση' };
  const config = { columnTitles, wholeTitles: { PREO: 'Preço' } };
  const list = { data, dataSource: DataSourceRecord({ resource: 'filename', config }) };
  expect(parseRowStringIntoRows('Είδος (νέο)=Λάδι, Preço > 10', list, 'el')).toEqual([2]);
  expect(parseRowStringIntoRows('Serial No.=A1', list, 'el')).toEqual([1]);
  expect(() => parseRowStringIntoRows('Σημείωση=x', list, 'el')).toThrow('Σημείωση');
});

// The stored grams are 3.25 and 12.5, so only the second is above 3.5, and both are below 100,000.
test('digits of all scripts are the same in conditions: a scanner writes 18 for ۱۸', () => {
  const data = ['۱۸ ۳٫۲۵', '۲۱ ۱۲٫۵'].map((row) => {
    const [CARAT, GRAMS] = row.split(' ');
    return { CARAT, GRAMS };
  });
  const rows = ['CARAT=18', 'GRAMS>۳٫۵', 'GRAMS < ۱۰۰٬۰۰۰'].map((text) =>
    parseRowStringIntoRows(text, { data }, 'fa'),
  );
  expect(rows).toEqual([[0], [1], [0, 1]]);
});

// Writing in order joins only equal neighbours. Consolidating sorts first and joins successive
// rows only if their counts agree: 1 and 2, twice each, become "1-2(x2)", and the single 3 starts
// anew.
test('row numbers are written in their order or sorted into ranges', () => {
  expect(stringifyRowNumbers([1, 1, 2, 3, 3, 3])).toBe('1(x2), 2, 3(x3)');
  expect(consolidateRowNumbers([9, 5, 1, 2, 3])).toBe('1-3, 5, 9');
  expect(consolidateRowNumbers([1, 1, 2, 2, 3, 10])).toBe('1-2(x2), 3, 10');
  expect([stringifyRowNumbers(null), consolidateRowNumbers([])]).toEqual(['', '']);
});

// Row 20 is dropped and 8-99 is cut at row 10 as long as other rows remain; "20" alone selects
// nothing, so the text is returned unchanged.
test.each([
  ['3, 1, 2, 20, 8-99', '1-3, 8-10'],
  ['all', 'all'],
  ['COL = 5', 'COL = 5'],
  ['2, x', '2, x'],
  ['20', '20'],
  [null, ''],
])('%j is tidied to %j', (text, tidied) => {
  expect(consolidateRowString(text, { data: rows(10) }, 'en')).toBe(tidied);
});
