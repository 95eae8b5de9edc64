import type { ImportRecord } from '../../model/records';

/** A data row in a table. */
export interface GridRow {
  /** The row's index in the data, whatever the table's order. */
  readonly id: number;
  /** The number that people see. */
  readonly row: number;
  readonly values: ImportRecord['data'][number];
}

/** The data as rows of a table. Rows that haven't changed since the last time stay the same objects. */
export const toTableRows = (
  data: ImportRecord['data'],
  earlier: readonly GridRow[] = [],
): readonly GridRow[] =>
  data.map((values, id) => (earlier[id]?.values === values ? earlier[id] : { id, row: id + 1, values }));

/** The row numbers between two of them, as the table shows them; none when either isn't shown. */
export const computeDisplayRange = (
  shown: readonly number[],
  anchor: number,
  target: number,
): readonly number[] => {
  const from = shown.indexOf(anchor);
  const to = shown.indexOf(target);
  if (from < 0 || to < 0) return [];
  return shown.slice(Math.min(from, to), Math.max(from, to) + 1);
};
