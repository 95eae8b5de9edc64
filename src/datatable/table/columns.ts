import { columnWidth } from './columnWidths';
import type { GridColumn } from './gridLayout';
import type { GridRow } from './gridRows';
import { ROW_FIELD, type TableSort } from './sortRows';

/** The column of the row numbers. */
export const createRowNumberColumn = (width = 75): GridColumn => ({
  name: ROW_FIELD,
  width,
  align: 'center',
  isPinned: true,
  cell: ({ row }) => row,
});

/** A column of the data, as wide as its name and values need. Amounts stand below each other. */
export const createDataColumn = (name: string, rows: readonly GridRow[], heading = name): GridColumn => {
  const texts = sampled(rows).map(({ values }) => values[name] ?? '');
  return { name, heading, width: columnWidth(heading, texts), align: areAmounts(texts) ? 'end' : undefined };
};

const SAMPLES = 200;

/** Rows from all over the data. */
const sampled = (rows: readonly GridRow[]): readonly GridRow[] => {
  const step = Math.max(1, rows.length / SAMPLES);
  return Array.from({ length: Math.ceil(rows.length / step) }, (_, at) => rows[Math.floor(at * step)]!);
};

/** Numbers with a fraction. Whole numbers are as often codes. */
const areAmounts = (texts: readonly string[]): boolean =>
  texts.some(Boolean) && texts.every((text) => !text || /^-?\d+[.,]\d+$/.test(text));

/** The sorted column is tinted, unless it shows the rows in data order. */
export const isTinted = (name: string, sort: TableSort | null): boolean =>
  sort?.field === name && !(name === ROW_FIELD && sort.dir === 'asc');
