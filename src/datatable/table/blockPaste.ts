import type { CellChange } from '../../actions/data/table';
import { splitCsv } from '../../import/readers/csv';
import type { ImportRecord } from '../../model/records';

/** Whether a text holds several cells, as spreadsheets copy them. */
export const isBlock = (text: string): boolean => /[\t\n]/.test(text.trimEnd());

export interface PastedBlock {
  readonly cells: readonly CellChange[];
  /** How many of its columns found no place. */
  readonly lostColumns: number;
}

/**
 * The cells that a pasted block fills, from one cell of the data on. Lines go down in data order, whatever order a
 * table shows, and what reaches beyond the last column is dropped. An empty line takes a row only where one is: a price
 * that is missing in a column of prices must not move the next ones up.
 */
export const cellsOfBlock = (
  text: string,
  from: { readonly index: number; readonly column: number },
  { header, data }: Pick<ImportRecord, 'header' | 'data'>,
): PastedBlock => {
  const lines = [...splitCsv(text, '\t')];
  const last = lines.findLastIndex((fields) => fields.some(Boolean));
  const width = Math.max(...lines.map(({ length }) => length));
  const filled = Math.max(...lines.map((fields) => fields.findLastIndex(Boolean) + 1));
  const room = header.length - from.column;
  const others = header.filter((_, column) => column < from.column || column >= from.column + width);
  const cells: CellChange[] = [];
  let { index } = from;
  for (const fields of lines.slice(0, last + 1)) {
    if (!fields.some(Boolean) && !others.some((name) => data[index]?.[name])) continue;
    for (const [at, value] of fields.slice(0, room).entries())
      cells.push({ index, header: header[from.column + at]!, value });
    index++;
  }
  return { cells, lostColumns: Math.max(0, filled - room) };
};
