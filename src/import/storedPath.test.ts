/*
 * Checks how a stored path resolves on Windows and elsewhere, with and without a design's path.
 */
import { expect, test } from 'vitest';
import { resolveImportPathForCurrentPlatform } from './storedPath';

// An undefined result means unusable. In the fourth case, ".." climbs from /Users/a/designs to
// /Users/a, once the backslashes have become slashes.
test.each([
  ['C:\\Labels\\data.csv', null, true, 'C:\\Labels\\data.csv'],
  ['C:\\Labels\\data.csv', '/a/box.tqc', false, undefined],
  ['\\\\server\\share\\data.csv', null, false, undefined],
  ['..\\data\\list.csv', '/Users/a/designs/box.tqc', false, '/Users/a/data/list.csv'],
  ['../data/list.csv', 'C:\\designs\\box.tqc', true, 'C:\\data\\list.csv'],
  ['list.csv', null, false, 'list.csv'],
  ['/Volumes/Share/list.csv', 'C:\\box.tqc', true, '/Volumes/Share/list.csv'],
])('%s in %s leads to its file', (path, design, isWindows, resolvedPath) => {
  const resolution = resolveImportPathForCurrentPlatform(path, design, isWindows);
  expect(resolution.resolvedPath).toBe(resolvedPath);
  expect(resolution.isUsable).toBe(resolvedPath !== undefined);
});
