/*
 * Checks the way of the pairs through their three forms: CSV text, stored maps and a block pasted
 * from a spreadsheet. The cases pin down how spaces, quotes, empty lines and repeated keys are
 * treated.
 */
import { expect, test } from 'vitest';
import { KV_DATA_KEY, KV_DATA_KEY_LC } from '../../../model/variableKinds';
import { csvStringToRows, type Pair, rowsToCsvString } from './keyValueCsv';
import { settingsOf, withBlock } from './pairs';

test('Pairs come back from their text without a changed cell', () => {
  // Cells that need quoting to survive: separators, outer spaces, line breaks and quotes, with
  // plain non-ASCII text besides.
  const pairs: Pair[] = [
    ['A, B', 'a "word"'],
    ['  a ', '\ttab'],
    ['two\nlines', '1\n\n"2"\n'],
    ['"', ''],
    ['5" nail', 'x'],
    ['Ünï', '日本'],
  ];
  expect(csvStringToRows(rowsToCsvString(pairs))).toEqual(pairs);
});

test.each([
  ['one', [['one', '']]],
  [
    'a , b , more\r\n\r\n   \nc,d',
    [
      ['a', 'b'],
      ['c', 'd'],
    ],
  ],
  ['"  a  " ,x', [['  a  ', 'x']]],
  // A quote that nobody closes takes its own line only.
  [
    'a,"1\nb,2\n"c","3"',
    [
      ['a', '1'],
      ['b', '2'],
      ['c', '3'],
    ],
  ],
])('What people type: %j', (text, pairs) => expect(csvStringToRows(text)).toEqual(pairs));

test('A key that comes again keeps its place and takes the later value, whatever its case in the second map', () => {
  const settings = settingsOf([
    ['Red', '1'],
    ['b', '2'],
    ['red', '3'],
    ['b', '4'],
    ['', 'x'],
  ]);
  expect([...settings[KV_DATA_KEY]]).toEqual([
    ['Red', '1'],
    ['b', '4'],
    ['red', '3'],
  ]);
  // "Red" and "red" are one key here: it keeps the first place and takes the value '3'.
  expect([...settings[KV_DATA_KEY_LC]]).toEqual([
    ['red', '3'],
    ['b', '4'],
  ]);
});

test('A block of a spreadsheet fills the cells from the edited one on', () => {
  const rows: Pair[] = [
    ['a', '1'],
    ['', ''],
  ];
  // Unquoted spaces are trimmed, the empty line is skipped, "z" has no column to go to, and a row
  // is added for "y".
  expect(withBlock(rows, 1, 0, 'x\t 1 \r\n\r\ny\t2\tz\n')).toEqual([
    ['a', '1'],
    ['x', '1'],
    ['y', '2'],
  ]);
  // The paste starts in the value column, so "8" falls outside and the keys stay as they were.
  expect(withBlock(rows, 0, 1, '7\t8\n9')).toEqual([
    ['a', '7'],
    ['', '9'],
  ]);
  expect(withBlock(rows, 0, 0, 'only a word')).toBeNull();
  const keys: Pair[] = ['a', 'b', 'c', 'd'].map((key) => [key, '0']);
  // In a single column an empty line is an empty cell: it clears the value of "b". The final line
  // break adds no cell, so "d" keeps its '0'.
  expect(withBlock(keys, 0, 1, '1\n\n3\n')).toEqual([
    ['a', '1'],
    ['b', ''],
    ['c', '3'],
    ['d', '0'],
  ]);
});
