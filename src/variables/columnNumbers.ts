import { DECIMAL_COMMAS, PLAIN } from '../lib/readNumber';
import type { ImportRecord } from '../model/records';

type Rows = ImportRecord['data'];

/** Numbers that have one meaning only, whatever stands before and behind them. */
const clear = {
  [PLAIN]: /^[^\d.,]*(?:0?\.\d+|\d+\.(?:\d\d?|\d{4,})|\d{4,}\.\d+|\d{1,3}(?:,\d{3})+\.\d+)(?![\d.,:/-])/,
  [DECIMAL_COMMAS]:
    /^[^\d.,]*(?:0?,\d+|\d+,(?:\d\d?|\d{4,})|\d{4,},\d+|\d{1,3}(?:\.\d{3})+,\d+)(?![\d.,:/-])/,
};

const known = new WeakMap<Rows, Map<string | null, string | null>>();

/**
 * A locale that writes numbers as a column does; null where nothing tells. Lists come from other programs: 0.750 tells that
 * 1.250 in the same column is no thousand, and in a text file 4.99 beside it tells the same.
 */
export const localeOfColumn = (
  column: string,
  { data, dataSource }: Pick<ImportRecord, 'data' | 'dataSource'>,
): string | null => {
  const locales = known.get(data) ?? new Map<string | null, string | null>();
  known.set(data, locales);
  const localeOf = (name: string | null): string | null => {
    if (!locales.has(name)) locales.set(name, findLocale(data, name));
    return locales.get(name)!;
  };
  const isText = /\.(?:csv|tsv|tab|txt)$/i.test(dataSource?.config.path ?? '');
  return localeOf(column) ?? (isText ? localeOf(null) : null);
};

/** Null is any column. */
const findLocale = (data: Rows, column: string | null): string | null => {
  const found = new Set<string>();
  for (const row of data) {
    for (const cell of column === null ? Object.values(row) : [row[column]])
      for (const [locale, pattern] of Object.entries(clear))
        if (!found.has(locale) && pattern.test(String(cell ?? ''))) found.add(locale);
    if (found.size > 1) return null;
  }
  const [locale = null] = found;
  return locale;
};
