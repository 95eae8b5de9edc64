/*
 * Condenses a planned print into runs of rows, then tells from the number of labels already out
 * which rows are left.
 */
import { expect, test } from 'vitest';
import { plannedPrint, rowsAfter } from './rowRuns';

const labels = (rows: readonly (number | null)[], each = 1) => rows.map((row) => ({ row, labels: each }));

// With three copies each, 4 labels finish row 1 and begin row 2, so row 2 is told again in full:
// 2-3.
test.each([
  ['all in a row', labels([1, 2, 3, 4]), 2, '3-4'],
  ['chosen ones', labels([7, 2, 3, 9]), 1, '2-3, 9'],
  ['with three copies, in the middle of the second', labels([1, 2, 3], 3), 4, '2-3'],
  ['with copies drawn one by one', labels([1, 1, 2, 2, 3, 3]), 2, '2-3'],
  ['two sets', labels([1, 2, 3, 1, 2, 3]), 4, '2-3'],
  ['a set and its beginning', labels([1, 2, 3, 1, 2, 3]), 2, '3, 1-3'],
  ['all out', labels([1, 2]), 2, ''],
  ['of no row', labels([null, null]), 1, ''],
])('The rows whose labels are left: %s', (_, plan, count, left) => {
  const { rows } = plannedPrint(plan);
  expect(rowsAfter(count, rows)).toBe(left);
});
