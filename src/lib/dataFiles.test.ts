/*
 * Runs `hasHiddenWay` on pairs of folder and file as Linux, Windows and macOS write them.
 */
import { expect, test } from 'vitest';
import { hasHiddenWay } from './dataFiles';

// Hidden parts of the folder's own path don't count. After `C:\` the rest is `ProgramData\a.xml`,
// with no separator in front, so the pattern must also match at its beginning.
test.each([
  ['/home/ann', '/home/ann/logs/a.csv', false],
  ['/home/ann', '/home/ann/.config/settings.json', true],
  ['/home/ann/.labels', '/home/ann/.labels/logs/a.csv', false],
  ['/home/ann/.labels', '/home/ann/.labels/.git/a.csv', true],
  ['C:\\Users\\Ann', 'C:\\Users\\Ann\\AppData\\Roaming\\a.xml', true],
  ['C:\\', 'C:\\ProgramData\\a.xml', true],
  ['C:\\ProgramData\\Labels', 'C:\\ProgramData\\Labels\\a.csv', false],
  ['/Users/ann', '/Users/ann/Library/Preferences/a.xml', true],
  ['/Users/ann', '/Users/ann/Library/CloudStorage/Drive/a.csv', false],
  ['/Users/ann/Library/Labels', '/Users/ann/Library/Labels/logs/a.csv', false],
])('from %s to %s a hidden part lies between: %s', (folder, file, expected) => {
  expect(hasHiddenWay(folder, file)).toBe(expected);
});
