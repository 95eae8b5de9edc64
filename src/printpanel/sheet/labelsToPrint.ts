/*
 * Counts the labels of the next print as rows times copies times sets. The selectors are memoized,
 * so the row text is parsed again only when the rows, the copies of each, the imported data or the
 * locale change.
 */
import { createSelector } from '@reduxjs/toolkit';
import { readCount } from '../../lib/readNumber';
import { PRINTER_COPIES, PRINTER_ROWS, PRINTER_SETS } from '../../model/constants';
import type { AppStateRecord } from '../../model/records';
import type { List } from '../../variables/columnNumbers';
import { parseRowStringIntoRows } from '../../variables/rowText';
import { valuesLocale } from '../../variables/valuesLocale';
import { printValues } from '../printValues';

const field = (name: string) => (state: AppStateRecord) => printValues(state).fields[name];

/** How often each row prints; what a variable decides counts as once. */
export const copiesOfEach = createSelector(
  [field(PRINTER_COPIES), field(PRINTER_SETS), valuesLocale],
  (copies, sets, locale): number => {
    // A count of 0 is taken as 1, like a missing one: 2 copies without sets make 2.
    const times = (value: unknown) => readCount(value, locale).value || 1;
    return times(copies) * times(sets);
  },
);

/** How many labels the next print makes. */
export const labelsToPrint = createSelector(
  [field(PRINTER_ROWS), copiesOfEach, ({ dataImport }: AppStateRecord) => dataImport, valuesLocale],
  (rows, copies, list, locale): number => rowCount(rows, list, locale) * copies,
);

const rowCount = (rows: string, list: List, locale: string): number => {
  try {
    // No result counts as one row, but an empty list of rows stays 0 and makes the total 0.
    return parseRowStringIntoRows(rows, list, locale)?.length ?? 1;
  } catch {
    // Said beside the rows' field.
    return 1;
  }
};
