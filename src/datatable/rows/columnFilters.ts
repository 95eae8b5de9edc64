import type { RowQueue } from '../../variables/rowQueue';
import type { GridRow } from '../table/gridRows';

/** The values to which rows are narrowed, by column. A column without values narrows nothing. */
export type ColumnFilters = Readonly<Record<string, readonly string[]>>;

export const activeFilters = (filters: ColumnFilters) =>
  Object.entries(filters).filter(([, values]) => values.length > 0);

/** The rows that hold one of the chosen values in every filtered column. */
export const filterRows = (rows: readonly GridRow[], filters: ColumnFilters): readonly GridRow[] => {
  const wanted = activeFilters(filters).map(([name, values]) => [name, new Set(values)] as const);
  if (wanted.length === 0) return rows;
  return rows.filter(({ values }) => wanted.every(([name, chosen]) => chosen.has(values[name] ?? '')));
};

export const toggleColumnFilter = (filters: ColumnFilters, name: string, value: string): ColumnFilters => {
  const values = filters[name] ?? [];
  const next = values.includes(value) ? values.filter((other) => other !== value) : [...values, value];
  return { ...filters, [name]: next };
};

export interface ValueOption {
  readonly value: string;
  /** Rows that hold it. */
  readonly rows: number;
}

/** Every value of a column but the empty one, in alphabetical order. */
export const distinctOptionsFor = (rows: readonly GridRow[], name: string): readonly ValueOption[] => {
  const counts = new Map<string, number>();
  for (const { values } of rows) {
    const value = values[name];
    if (value) counts.set(value, (counts.get(value) ?? 0) + 1);
  }
  const { compare } = new Intl.Collator(undefined, { numeric: true });
  return [...counts].map(([value, rows]) => ({ value, rows })).sort((a, b) => compare(a.value, b.value));
};

/** How many labels are queued for each value of a column. */
export const queuedByValue = (
  rows: readonly GridRow[],
  name: string,
  queue: RowQueue,
): ReadonlyMap<string, number> => {
  const counts = new Map<string, number>();
  for (const [row, count] of queue) {
    const value = rows[row - 1]?.values[name] ?? '';
    counts.set(value, (counts.get(value) ?? 0) + count);
  }
  return counts;
};
