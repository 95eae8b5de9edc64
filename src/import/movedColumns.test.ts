/*
 * Checks on small tables without titles when movedColumn reports a column and when it must stay
 * silent.
 */
import { expect, test } from 'vitest';
import { movedColumn } from './movedColumns';

/**
 * Each line is a row with commas between its fields; the names of the columns reach to COL_C.
 */
const table = (...lines: readonly string[]) => {
  const rows = lines.map((line) => line.split(','));
  const header = rows[0]!.map((_, column) => `COL_${'ABC'[column]}`);
  return { header, data: rows.map((fields) => Object.fromEntries(fields.map((f, i) => [header[i]!, f]))) };
};

/**
 * Four texts in a column, so three of them must turn up elsewhere to be more than half.
 */
const known = table('Tea,1.50', 'Mate,2.50', 'Cola,3.50', 'Milk,4.50');

test.each([
  ['changed places', table('1.50,Tea', '2.50,Mate', '3.50,Cola', '9.50,Juice'), 'COL_A'],
  ['got another one before them', table('7,Tea,1.50', '8,Mate,2.50', '9,Cola,3.50'), 'COL_A'],
  ['got another one behind them', table('Tea,1.50,7', 'Mate,2.50,8', 'Cola,3.50,9'), undefined],
  ['have other prices in another order', table('Cola,5', 'Tea,6', 'Mate,7'), undefined],
  ['have other articles, some for an old price', table('Rum,1.50', 'Gin,8', 'Ale,9'), undefined],
])('columns without titles that %s', (_, later, moved) => {
  expect(movedColumn(known, later)?.from).toBe(moved);
});

test('amounts are not taken for the numbers of the rows', () => {
  // The amounts 2, 3 and 5 all stand in tomorrow's first column, but they stood in today's as
  // well, so nothing has moved.
  const today = table('1,Tea,2', '2,Mate,3', '3,Cola,5', '4,Milk,2', '5,Rum,3');
  const tomorrow = table('1,Tea,1', '2,Mate,4', '3,Cola,6', '4,Milk,1', '5,Rum,4');
  expect(movedColumn(today, tomorrow)).toBeNull();
});
