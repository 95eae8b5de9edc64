/*
 * Checks where the cells of a pasted text land in a small table and how rows are sorted, each rule
 * as one row of input and expected result.
 */
import { expect, test } from 'vitest';
import { cellsOfBlock } from './blockPaste';
import { sortRows } from './sortRows';

const header = ['A', 'B', 'C'];
/** Only the third of its rows has anything in it. */
const data: Record<string, string>[] = [{}, {}, { C: 'x' }];

// Cells read as row index, column, value. An empty line writes nothing at row 4, below the data,
// but gives an empty 2A between two rows, where C holds a value.
test.each([
  ['reaches beyond the last column', 'a\tb\tc', { index: 0, column: 1 }, ['0B=a', '0C=b']],
  ['has an empty line', ' a \r\n\r\nb\r\n', { index: 4, column: 0 }, ['4A=a', '5A=b']],
  ['has a line break in a cell', '"a\nb"\t5" nail\n', { index: 1, column: 0 }, ['1A=a\nb', '1B=5" nail']],
  ['has an empty line beside a row', 'a\n\nb\n\n', { index: 1, column: 0 }, ['1A=a', '2A=', '3A=b']],
  ['clears a cell', 'a\t\tc', { index: 0, column: 0 }, ['0A=a', '0B=', '0C=c']],
])('A pasted block that %s', (_, text, from, cells) => {
  const block = cellsOfBlock(text, from, { header, data });
  expect(block.cells.map(({ index, header, value }) => `${index}${header}=${value}`)).toEqual(cells);
  // From column B only two of the three pasted columns fit, so one is lost.
  expect(block.lostColumns).toBe(text === 'a\tb\tc' ? 1 : 0);
});

test.each([
  ['numbers by value, empty cells first', ['10', '9', '', '-2.5'], ['', '-2.5', '9', '10']],
  ['texts as people read them', ['Box 10', 'box 9', 'Älg', 'Apple'], ['Älg', 'Apple', 'box 9', 'Box 10']],
  ['mixed values as texts', ['b', '10', '9'], ['9', '10', 'b']],
])('Sorted are %s', (_, values, sorted) => {
  const rows = values.map((value, id) => ({ id, row: id + 1, values: { A: value } }));
  const order = (dir: 'asc' | 'desc') => sortRows(rows, { field: 'A', dir }).map(({ values }) => values.A);
  // Descending is the exact reverse, empty cells last, because no case holds equal values.
  expect([order('asc'), order('desc')]).toEqual([sorted, sorted.toReversed()]);
});
