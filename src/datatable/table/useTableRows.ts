import { useMemo, useRef } from 'react';
import { columnHeading } from '../../import/columnTitles';
import { useAppState } from '../../widgets/appStore';
import { createDataColumn } from './columns';
import type { GridColumn } from './gridLayout';
import { type GridRow, toTableRows } from './gridRows';
import { type SortDirection, sortRows, type TableSort } from './sortRows';

export interface TableRows {
  /** In data order. */
  readonly rows: readonly GridRow[];
  readonly sorted: readonly GridRow[];
  readonly sort: TableSort | null;
  /** Those of the data. */
  readonly columns: readonly GridColumn[];
}

/** The design's data as a table shows it: in the order that was last chosen in any table. */
export const useTableRows = (): TableRows => {
  const dataImport = useAppState((state) => state.dataImport);
  const { header, data, dataSource, sortField, sortDir } = dataImport;
  const earlier = useRef<readonly GridRow[]>([]);
  const rows = useMemo(() => {
    earlier.current = toTableRows(data, earlier.current);
    return earlier.current;
  }, [data]);
  const sort = useMemo(
    (): TableSort | null =>
      sortField && sortDir ? { field: sortField, dir: sortDir as SortDirection } : null,
    [sortField, sortDir],
  );
  // Neither widths nor order follow each changed cell: a row must not leap away from who types in it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  const columns = useMemo(
    () => header.map((name) => createDataColumn(name, rows, columnHeading(dataImport, name))),
    [header, dataSource],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  const order = useMemo(
    () => (sort ? sortRows(rows, sort).map(({ id }) => id) : null),
    [sort, dataSource, rows.length],
  );
  const sorted = useMemo(() => order?.map((id) => rows[id]!) ?? rows, [order, rows]);
  return { rows, sorted, sort, columns };
};

/** What a click on a column's sort button leads to: up, down, and back to data order. */
export const nextSort = (sort: TableSort | null, field: string): TableSort | null => {
  if (sort?.field !== field) return { field, dir: 'asc' };
  return sort.dir === 'asc' ? { field, dir: 'desc' } : null;
};
