import { expect, test } from 'vitest';
import { baseName, extensionOf, folderOf, isAbsolute, joinPath } from './paths';

test.each([
  ['/home/ann/Shelf.TQC', '/home/ann', 'Shelf.TQC', '.TQC', true],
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
