import type { CellChange } from '../../actions/data/table';
import { splitCsv } from '../../import/readers/csv';

/** Whether a text holds several cells, as spreadsheets copy them. */
export const isBlock = (text: string): boolean => /[\t\n]/.test(text.trimEnd());

/**
 * The cells that a pasted block fills, from one cell of the data on. Lines go down in data order, whatever order a
 * table shows; empty ones take no row, and what reaches beyond the last column is dropped.
 */
export const cellsOfBlock = (
  text: string,
  from: { readonly index: number; readonly column: number },
  header: readonly string[],
): readonly CellChange[] =>
  [...splitCsv(text, '\t')]
    .filter((fields) => fields.some(Boolean))
    .flatMap((fields, line) =>
      fields
        .slice(0, header.length - from.column)
        .map((value, at) => ({ index: from.index + line, header: header[from.column + at]!, value })),
    );
