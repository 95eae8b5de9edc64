import { DECIMAL_COMMAS, PLAIN, readNumber } from '../lib/readNumber';
import type { Values } from '../lib/values';
import type { ImportRecord } from '../model/records';
import { columnFact } from './columnFact';

/** Rows, and where they came from. */
export interface List extends Pick<ImportRecord, 'data'>, Partial<Pick<ImportRecord, 'dataSource'>> {}

/** Numbers that have one meaning only, with a currency or unit. "Portland,97201" is none. */
const clear = {
  [PLAIN]:
    /^[^\d.,]{0,5}(?<!\p{L})(?:0?\.\d+|\d+\.(?:\d\d?|\d{4,})|\d{4,}\.\d+|\d{1,3}(?:,\d{3})+\.\d+)(?![\d.,:/-])\D{0,8}$/u,
  [DECIMAL_COMMAS]:
    /^[^\d.,]{0,5}(?<!\p{L})(?:0?,\d+|\d+,(?:\d\d?|\d{4,})|\d{4,},\d+|\d{1,3}(?:\.\d{3})+,\d+)(?![\d.,:/-])\D{0,8}$/u,
};

const localeOf = columnFact((cells): string | null => {
  const found = new Set<string>();
  for (const cell of cells)
    for (const [locale, pattern] of Object.entries(clear))
      if (!found.has(locale) && pattern.test(cell) && found.add(locale).size > 1) return null;
  return [...found][0] ?? null;
});

/**
 * A locale that writes numbers as a cell's column does; null where nothing tells. Lists come from other programs: 0.750 tells
 * that 1.250 in the same column is no thousand. The other columns of a text file tell the same by 4.99, but never against
 * what the design's own language knows.
 */
export const localeOfCell = (
  text: string,
  column: string,
  { data, dataSource }: List,
  locale: string,
): string | null => {
  const isText = /\.(?:csv|tsv|tab|txt)$/i.test(dataSource?.config.path ?? '');
  return localeOfTexts(column, data, isText && readNumber(text, locale).refused !== undefined);
};

/** `isText`: the other columns are written by the same program, in the same way. */
export const localeOfTexts = (column: string, data: readonly Values[], isText: boolean): string | null =>
  localeOf(data, column) ?? (isText ? localeOf(data, null) : null);
