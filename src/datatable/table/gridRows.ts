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
