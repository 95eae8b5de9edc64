/*
 * Pins down the log's path and lines as logLine makes them, where the folder is joined with the
 * name and the design has no part in it. A null path means that nothing is logged.
 */
import { expect, test } from 'vitest';
import { fixedLogLine, logFileStart, printLogPath } from './logLine';

// A name without an extension gets .csv. The search for "xls" heeds case, so log.XLSX passes and
// log.xlsx does not.
test.each([
  ['labels', '/logs/labels.csv'],
  ['log.txt', '/logs/log.txt'],
  ['log.XLSX', '/logs/log.XLSX'],
  ['log.xlsx', null],
  // What the system would start must not come from a design.
  ['../Startup/start.bat', null],
  ['start.CMD. ', null],
  ['start.exe:x.txt', null],
  ['', null],
])('a log named "%s" lies at %s', (filename, path) => {
  expect(printLogPath({ path: '/logs', filename }, 'Linux')).toBe(path);
});

test('a folder of Windows serves there only', () => {
  const log = { path: 'C:\\Logs\\2027', filename: 'labels' };
  expect(printLogPath(log, 'Win')).toBe('C:/Logs/2027/labels.csv');
  expect(printLogPath(log, 'Mac')).toBeNull();
  // A share, like a drive letter, is a Windows path and gives null on another platform.
  expect(printLogPath({ ...log, path: '\\\\server\\logs' }, 'Mac')).toBeNull();
});

test('only tables and texts begin with a header', () => {
  const header = 'DATETIME, DESIGN, COMPUTER, PRINTER, ROW, COPIES, VARIABLES\n';
  expect(['a.CSV', 'a.txt', 'a.dat'].map(logFileStart)).toEqual([header, header, '']);
});

test('a line keeps every value in its cell', () => {
  const context = {
    date: 'January 2, 2027 9:05:00 AM',
    design: ' 5" box.tqc',
    computer: '',
    printer: 'Warehouse - Model 5',
    row: 7,
    copies: '3',
    variables: { NOTE: 'left,\nright&nbsp; \t"up"', EMPTY: null },
  };
  // Quotes are escaped twice in the last cell, first by JSON and then by doubling for the CSV.
  expect(fixedLogLine(context)).toBe(
    '"January 2, 2027 9:05:00 AM"," 5"" box.tqc",,"Warehouse - Model 5","7","3",' +
      '"{""NOTE"":""left, right \\""up\\""""}"',
  );
});
