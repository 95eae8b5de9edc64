import type { GridRow } from './gridRows';

export type SortDirection = 'asc' | 'desc';

/** The field of the row numbers. No column of the data is named in small letters. */
export const ROW_FIELD = 'row';

export interface TableSort {
  readonly field: string;
  readonly dir: SortDirection;
}

/** The rows in the order in which a table shows them. Equal values stay in data order. */
export const sortRows = (rows: readonly GridRow[], sort: TableSort | null): readonly GridRow[] => {
  if (!sort) return rows;
  const { field, dir } = sort;
  if (field === ROW_FIELD) return dir === 'asc' ? rows : rows.toReversed();
  const texts = rows.map(({ values }) => values[field] ?? '');
  const order = texts.map((_, index) => index);
  const compare = texts.every((text) => !text || isNumber(text)) ? byNumber(texts) : byText(texts);
  const way = dir === 'asc' ? 1 : -1;
  order.sort((a, b) => way * compare(a, b) || a - b);
  return order.map((index) => rows[index]!);
};

type Compare = (a: number, b: number) => number;

const isNumber = (text: string): boolean => text.trim() !== '' && Number.isFinite(Number(text));

/** Empty cells come before all numbers. */
const byNumber = (texts: readonly string[]): Compare => {
  const numbers = Float64Array.from(texts, (text) => (text ? Number(text) : Number.NEGATIVE_INFINITY));
  return (a, b) => (numbers[a] === numbers[b] ? 0 : numbers[a]! - numbers[b]!);
};

const byText = (texts: readonly string[]): Compare => {
  const { compare } = new Intl.Collator(undefined, { numeric: true });
  return (a, b) => compare(texts[a]!, texts[b]!);
};
