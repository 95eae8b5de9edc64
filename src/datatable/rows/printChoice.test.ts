/*
 * Checks printChoice against real queues: each case turns a row text into a queue, summarises it
 * for the rows on show and compares caption and printed text. Undefined in both places stands for
 * a null choice.
 */
import { expect, test } from 'vitest';
import { queueForRowString, queueSummary } from '../../variables/rowQueue';
import { printChoice } from './printChoice';

const rows = Array.from({ length: 9 }, (_, id) => ({ id, row: id + 1, values: {} }));

test.each([
  ['1-3', [1, 2, 3], 0, 'Print 3 Rows', '1-3'],
  ['2', [1], 1, 'Print 1 Row (1 Hidden)', '2'],
  ['2(x5), 4, 6', [2], 1, 'Print 7 Labels (3 Rows, 2 Hidden)', '2(x5), 4, 6'],
  ['', [7], 2, 'Print', '7'],
  ['', [8, 3], 1, 'Print Visible', '8, 3'],
  ['', [], 1, 'Print Visible', ''],
  ['', [8, 3], 2, undefined, undefined],
  ['', [1], 0, undefined, undefined],
])('"%s", with rows %j shown by %i filters', (text, shown, filterCount, caption, printed) => {
  // An empty text gives no copies, which leads to the filter cases.
  const queue = queueForRowString(text, { data: rows.map(({ values }) => values) }, 'en');
  const summary = queueSummary(queue, new Set(shown));
  // Shown rows count from 1, so [8, 3] picks ids 7 and 2.
  const choice = printChoice({ summary, text, shown: shown.map((row) => rows[row - 1]!), filterCount });
  expect([choice?.caption, choice?.rows]).toEqual([caption, printed]);
});
