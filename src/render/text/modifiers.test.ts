/*
 * Checks what prints once the settings have made capitals, picked characters or cut empty lines,
 * and that style ranges move along with their letters.
 */
import { expect, test } from 'vitest';
import { printedDocument, safeText } from './modifiers';

test.each([
  ['a\n\n\nb\n', {}, 'a\nb'],
  ['\n\na', {}, 'a'],
  // Rows from data files end their lines with CR LF.
  ['Ann\r\n\r\nRome\r\n', {}, 'Ann\nRome'],
  ['Name\n, ,\n  - item', { removeEmptyLinesIgnorePunct: true }, 'Name\nitem'],
  ['a;\n;\n-\nb', { removeEmptyLinesIgnorePunct: true }, 'a;\n;\nb'],
])('%j without its empty lines', (text, config, expected) => {
  expect(printedDocument(text, { removeEmptyLines: true, ...config }).text).toBe(expected);
});

test('styles stay with their characters when lines before them go', () => {
  // The italic range holds only a line feed that is cut: its start and end both move to 7, so it
  // is dropped.
  const { text, ranges } = printedDocument('\n\nan <b>old</b>\n\n<i>\n</i>oak', { removeEmptyLines: true });
  expect(text).toBe('an old\noak');
  expect(ranges.map(({ start, end, style }) => [text.slice(start, end), style])).toEqual([
    ['old', { bold: true }],
  ]);
});

test('capitals come before the markup', () => {
  const config = { capitalize: true };
  expect(printedDocument('<b>straße</b>', config)).toEqual({
    text: 'STRASSE',
    ranges: [{ start: 0, end: 7, style: { bold: true } }],
  });
  // The closing tag becomes /COLOR, which doesn't pair with the lower-case name kept for opening
  // colour tags, so both stay as typed.
  expect(printedDocument('<color red>x</color>', config).text).toBe('<COLOR RED>X</COLOR>');
});

test('characters are picked of those that can be seen, with their styles', () => {
  // Places count from 1, negative ones from the end: 4 gives 7, 1 gives 2, 9 gives nothing and -3
  // gives 0.
  expect(printedDocument('<b>20</b>27', { substring: '4,1,9,-3' })).toEqual({
    text: '720',
    ranges: [
      { start: 1, end: 2, style: { bold: true } },
      { start: 2, end: 3, style: { bold: true } },
    ],
  });
});

test('a typed text loses what fonts draw as boxes', () => {
  expect(safeText('a\u{E000}b\u{1F4E6}c\u{1F600}')).toBe('abc\u{1F600}');
});
