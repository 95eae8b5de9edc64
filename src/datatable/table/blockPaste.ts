import type { CellChange } from '../../actions/data/table';
import { splitCsv } from '../../import/readers/csv';
import type { ImportRecord } from '../../model/records';

/** Whether a text holds several cells, as spreadsheets copy them. */
export const isBlock = (text: string): boolean => /[\t\n]/.test(text.trimEnd());

/**
 * The cells that a pasted block fills, from one cell of the data on. Lines go down in data order, whatever order a
 * table shows, and what reaches beyond the last column is dropped. An empty line takes a row only where one is: a price
 * that is missing in a column of prices must not move the next ones up.
 */
export const cellsOfBlock = (
  text: string,
  from: { readonly index: number; readonly column: number },
  { header, data }: Pick<ImportRecord, 'header' | 'data'>,
): readonly CellChange[] => {
  const lines = [...splitCsv(text, '\t')];
  const last = lines.findLastIndex((fields) => fields.some(Boolean));
  const width = lines.reduce((most, { length }) => Math.max(most, length), 0);
  const others = header.filter((_, column) => column < from.column || column >= from.column + width);
  const cells: CellChange[] = [];
  let { index } = from;
  for (const fields of lines.slice(0, last + 1)) {
    if (!fields.some(Boolean) && !others.some((name) => data[index]?.[name])) continue;
    for (const [at, value] of fields.slice(0, header.length - from.column).entries())
      cells.push({ index, header: header[from.column + at]!, value });
    index++;
  }
  return cells;
};
