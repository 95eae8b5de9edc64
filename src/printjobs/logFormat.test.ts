/*
 * Pins down where the print log lies and what a line of it looks like. The first two tests send
 * folder, name, platform and design through printLogPath, where null means that nothing is logged;
 * the others look at the header and at a whole line.
 */
import { expect, test } from 'vitest';
import { fixedLogLine, logFileStart, printLogPath } from './logFormat';

const design = '/home/ann/Labels/Bin.tqc';

// The folder gets forward slashes and the name its ending before both are resolved from the folder
// of the design, so ".." leads from /home/ann/Labels to /home/ann. The test for spreadsheets heeds
// case, which is why log.XLSX passes and log.xlsx does not.
test.each([
  ['/logs', 'labels', '/logs/labels.csv'],
  ['/logs', 'log.txt', '/logs/log.txt'],
  ['/logs', 'log.XLSX', '/logs/log.XLSX'],
  ['/logs', 'log.xlsx', null],
  ['/logs', '', null],
  // From the design's folder, not from where the program was started.
  ['logs\\2027', 'labels', '/home/ann/Labels/logs/2027/labels.csv'],
  ['..', 'labels', '/home/ann/labels.csv'],
  ['.', 'labels', '/home/ann/Labels/labels.csv'],
  ['/home/ann/.labels', 'labels', '/home/ann/.labels/labels.csv'],
  // A design may come from anyone: nothing that runs, or that a program takes its orders from.
  ['/logs', '.tmux.conf', null],
  ['/logs', '.hidden.csv', null],
  ['/logs', 'evil.pth', '/logs/evil.pth.csv'],
  ['/logs', 'start.CMD. ', '/logs/start.CMD. .csv'],
  ['/logs', 'Prints 2027.01', '/logs/Prints 2027.01.csv'],
  ['/logs', 'log.v2', '/logs/log.v2.csv'],
  ['/logs', 'start.exe:x.txt', null],
  ['/logs', '../Startup/start.txt', null],
])('a log in %j named %j lies at %j', (path, filename, place) => {
  expect(printLogPath({ path, filename }, { platform: 'Linux', design })).toBe(place);
});

test('a folder of Windows serves there only', () => {
  const log = { path: 'C:\\Logs\\2027', filename: 'labels' };
  const shared = { ...log, path: '\\\\server\\logs' };
  const hidden = { ...log, path: 'C:\\ProgramData\\Labels' };
  const pathOn = (platform: string) => (entry: typeof log) => printLogPath(entry, { platform, design: '' });
  expect([log, shared, hidden].map(pathOn('Win'))).toEqual([
    'C:/Logs/2027/labels.csv',
    '//server/logs/labels.csv',
    'C:/ProgramData/Labels/labels.csv',
  ]);
  // A drive letter and a network share both count as Windows paths, and elsewhere they give null
  // before the name is even looked at.
  expect([log, shared].map(pathOn('Mac'))).toEqual([null, null]);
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
  // Each run of blanks, line breaks and &nbsp; becomes one space. JSON writes the quotes in NOTE
  // as \", and the cell then doubles them to \"". The null of EMPTY is dropped, and the empty
  // computer leaves nothing between its commas.
  expect(fixedLogLine(context)).toBe(
    '"January 2, 2027 9:05:00 AM"," 5"" box.tqc",,"Warehouse - Model 5","7","3",' +
      '"{""NOTE"":""left, right \\""up\\""""}"',
  );
});
