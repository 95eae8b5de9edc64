import { createSelector } from '@reduxjs/toolkit';
import { readCount } from '../../lib/readNumber';
import { PRINTER_COPIES, PRINTER_ROWS, PRINTER_SETS } from '../../model/constants';
import type { AppStateRecord } from '../../model/records';
import { parseRowStringIntoRows } from '../../variables/rowText';
import { valuesLocale } from '../../variables/valuesLocale';
import { printValues } from '../printValues';

const field = (name: string) => (state: AppStateRecord) => printValues(state).fields[name];

/** How many labels the next print makes; what a variable decides counts as one. */
export const labelsToPrint = createSelector(
  [
    field(PRINTER_ROWS),
    field(PRINTER_COPIES),
    field(PRINTER_SETS),
    ({ dataImport }: AppStateRecord) => dataImport.data,
    valuesLocale,
  ],
  (rows, copies, sets, data, locale): number => {
    const times = (value: unknown) => readCount(value, locale).value || 1;
    return rowCount(rows, data, locale) * times(copies) * times(sets);
  },
);

const rowCount = (rows: string, data: AppStateRecord['dataImport']['data'], locale: string): number => {
  try {
    return parseRowStringIntoRows(rows, data, locale)?.length ?? 1;
  } catch {
    // Said beside the rows' field.
    return 1;
  }
};
