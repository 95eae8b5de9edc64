/*
 * Checks paths as plain texts, so Windows and POSIX cases run alike on either system. The tables
 * go from taking one path apart, over joining, to the two functions that relate a path to a folder
 * and give null when it can't be reached from there.
 */
import { expect, test } from 'vitest';
import { baseName, extensionOf, folderOf, isAbsolute, joinPath, pathFromFolder, pathWithin } from './paths';

// After a leading slash a backslash belongs to the name, so "a\b.png" stays whole.
test.each([
  ['/home/ann/Shelf.TQC', '/home/ann', 'Shelf.TQC', '.tqc', true],
  ['/a\\b.png', '/', 'a\\b.png', '.png', true],
  ['/', '/', '', '', true],
  ['C:\\Labels\\a.b\\Bin 7', 'C:\\Labels\\a.b', 'Bin 7', '', true],
  ['C:\\a.tqc', 'C:\\', 'a.tqc', '.tqc', true],
  ['C:/Labels/a.tqc/', 'C:/Labels', 'a.tqc', '.tqc', true],
  ['\\\\server\\share\\a.csv', '\\\\server\\share', 'a.csv', '.csv', true],
  ['logos\\a.svg', 'logos', 'a.svg', '.svg', false],
  ['.hidden', '.', '.hidden', '', false],
])('%s', (path, folder, name, extension, absolute) => {
  expect([folderOf(path), baseName(path), extensionOf(path), isAbsolute(path)]).toEqual([
    folder,
    name,
    extension,
    absolute,
  ]);
});

// Steps above a root are dropped, while a relative path keeps those it can't resolve.
test.each([
  [['/home/ann', 'logos/../a.png'], '/home/ann/a.png'],
  [['/', '../../etc'], '/etc'],
  [['C:\\Labels', 'logos/a.png'], 'C:\\Labels\\logos\\a.png'],
  [['\\\\server\\share', 'a.png'], '\\\\server\\share\\a.png'],
  [['//server/share', 'a.png'], '//server/share/a.png'],
  [['logos', '..', '..', 'a.png'], '../a.png'],
  [['.', ''], '.'],
])('joinPath %j', ([first, ...others], joined) => {
  expect(joinPath(first, ...others)).toBe(joined);
});

// Whole folder names count, not beginnings of texts: "/labels2" is outside "/labels".
test.each([
  ['/labels', 'a.png', '/labels/a.png'],
  ['/labels/', '/labels/sub/../logos/a.png', '/labels/logos/a.png'],
  ['/labels', 'sub/../../secret.png', null],
  ['/labels', '/labels2/a.png', null],
  ['/labels', '/etc/a.png', null],
  ['/', '/a.png', '/a.png'],
  ['C:\\Labels', 'logos/a.png', 'C:\\Labels\\logos\\a.png'],
  ['C:\\Labels', 'D:\\a.png', null],
  ['C:\\Labels', '\\\\server\\share\\a.png', null],
  ['C:\\Labels', '//server/share/a.png', null],
])('within %s, %s is %s', (folder, path, full) => {
  expect(pathWithin(folder, path)).toBe(full);
});

// Drive letters match in either case.
test.each([
  ['/home/ann', '/home/ann/list.csv', 'list.csv'],
  ['/home/ann/designs', '/home/ann/data/list.csv', '../data/list.csv'],
  ['C:\\ann\\designs', 'c:\\ann\\list.csv', '..\\list.csv'],
  ['C:\\ann', 'D:\\list.csv', null],
  ['C:\\ann', '\\\\server\\share\\list.csv', null],
])('the way from %s to %s', (folder, path, way) => {
  expect(pathFromFolder(folder, path)).toBe(way);
});
