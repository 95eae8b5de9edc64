/*
 * Checks the helpers behind the file dialogs with made-up entries and fixed times. One helper
 * turns bare names into entries, reading a trailing slash as a folder, and another turns the shown
 * entries back into names, so that filtering and order are compared as plain lists.
 */
import { expect, test } from 'vitest';
import { allowedExtensions, completeName, dateText, type Entry, shownEntries } from './fileList';

const entries = (names: readonly string[]): Entry[] =>
  names.map((name) => ({ name, kind: name.endsWith('/') ? 'folder' : 'file', mtimeMs: 0 }));
const names = (shown: readonly Entry[]) => shown.map(({ name }) => name);

test('Folders come first, numbers count as numbers, other and hidden files stay out', () => {
  const all = entries(['b10.TQC', 'b9.tqc', 'a.png', '.git/', 'Z/', '.x.tqc', 'archive/']);
  // Plain text order would put b10 before b9 and Z before archive; the numeric collator that
  // ignores case does neither.
  expect(names(shownEntries(all, ['.tqc']))).toEqual(['archive/', 'Z/', 'b9.tqc', 'b10.TQC']);
  expect(names(shownEntries(all, 'folders'))).toEqual(['archive/', 'Z/']);
  expect(names(shownEntries(all, []))).toContain('a.png');
});

// In the third row ".2" is no allowed extension, so the first allowed one is added after it.
test.each([
  ['/a/Bin 7', ['.tqc'], '/a/Bin 7.tqc'],
  ['/a/Bin 7.TQC', ['.tqc'], '/a/Bin 7.TQC'],
  ['/a/v1.2', ['.tqc', '.tqt'], '/a/v1.2.tqc'],
  ['/a/x', [], '/a/x'],
])('%s with %j becomes %s', (path, allowed, complete) => {
  expect(completeName(path, allowed)).toBe(complete);
});

test('A filter for every file lets all through', () => {
  const filters = [
    { name: 'Data', extensions: ['CSV'] },
    { name: 'All', extensions: ['*'] },
  ];
  expect(allowedExtensions(filters)).toEqual([]);
  expect(allowedExtensions(filters.slice(0, 1))).toEqual(['.csv']);
});

test('Files of today show their time', () => {
  // Months count from zero, so 2 is March and 0 below is January.
  const now = new Date(2027, 2, 11, 15, 0).getTime();
  // `\s` also accepts the narrow no-break space that some engines put before AM.
  expect(dateText(new Date(2027, 2, 11, 9, 14).getTime(), now, 'en-US')).toMatch(/^Today, 9:14\sAM$/);
  expect(dateText(new Date(2027, 0, 8, 9, 14).getTime(), now, 'en-US')).toBe('Jan 8, 2027');
});
