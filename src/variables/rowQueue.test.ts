/*
 * Checks the print queue, a map from row number to copies whose insertion order is the print
 * order. Texts are parsed into queues against a table of twelve rows, changed by clicks, drags and
 * moves, and written back. Results are spread into arrays because the order of the entries matters
 * as much as the counts.
 */
import { expect, test } from 'vitest';
import {
  addCopy,
  addRows,
  commitRange,
  emptyQueue,
  isRowStringForAnySheet,
  keepRows,
  queueForRowString,
  queueSummary,
  removeCopy,
  reorderRows,
  rowStringForQueue,
  toggleRow,
} from './rowQueue';

const data = Array.from({ length: 12 }, (_, index) => ({ CITY: index % 2 ? 'Rome' : 'Oslo' }));
const queued = (text: string) => queueForRowString(text, { data }, 'en');
const written = (text: string) => rowStringForQueue(queued(text), data.length);

// Only single rows that follow each other upwards join into a range, so "5, 4" stays. A repeated
// row adds to its first place: "2, 1, 2" gives "2(x2), 1".
test.each([
  ['3, 4, 5, 1', '3-5, 1'],
  ['5, 4', '5, 4'],
  ['1, 2(x2), 3', '1, 2(x2), 3'],
  ['7, 8', '7-8'],
  ['2, 1, 2', '2(x2), 1'],
  ['1-3(x5), 4(x10)', '1(x5), 2(x5), 3(x5), 4(x10)'],
  ['1-12', 'ALL'],
  ['2, 1, 3-12', '2, 1, 3-12'],
  ['LAST', '12'],
  ['CITY=Rome', '2, 4, 6, 8, 10, 12'],
  ['', null],
  ['nonsense', null],
])('"%s" is kept as %s', (text, kept) => {
  expect(written(text)).toBe(kept);
});

test('A click takes a row in and out, but never throws away its copies', () => {
  const once = toggleRow(emptyQueue, 3);
  expect([...once]).toEqual([[3, 1]]);
  expect(toggleRow(once, 3).size).toBe(0);
  expect([...toggleRow(addCopy(once, 3), 3)]).toEqual([[3, 2]]);
});

test('A row that left joins again at the end', () => {
  const left = removeCopy(queued('3, 5'), 3);
  expect([...addRows(left, [5, 3]).keys()]).toEqual([5, 3]);
});

// Row 2 was queued and leaves with all three copies, while 1 and 3 join behind 9.
test('A range turns its rows over; with Ctrl it only adds', () => {
  const before = queued('2(x3), 9');
  expect([...commitRange(before, [1, 2, 3], false)]).toEqual([
    [9, 1],
    [1, 1],
    [3, 1],
  ]);
  expect([...commitRange(before, [1, 2, 3], true)]).toEqual([
    [2, 3],
    [9, 1],
    [1, 1],
    [3, 1],
  ]);
});

// Row 7 isn't queued and drops out, so 4, 3, 1 fill the places of 1, 3, 4; hidden row 2 stays
// second, and counts travel with their rows.
test('Hidden rows keep their places when others are moved, and are counted', () => {
  const queue = queued('1, 2(x4), 3, 4');
  expect([...reorderRows(queue, [4, 7, 3, 1])]).toEqual([
    [4, 1],
    [2, 4],
    [3, 1],
    [1, 1],
  ]);
  expect(queueSummary(queue, new Set([1, 3, 4]))).toEqual({ totalCopies: 7, uniqueRows: 4, hiddenCount: 1 });
  expect([...keepRows(queue, new Set([1, 3, 99])).keys()]).toEqual([1, 3]);
});

test.each([
  [' odd ', true],
  ['CITY=Rome', true],
  ['3, 5', false],
])('"%s" on another sheet', (text, stays) => {
  expect(isRowStringForAnySheet(text)).toBe(stays);
});
