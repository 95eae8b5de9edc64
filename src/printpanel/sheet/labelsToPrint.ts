import { createSelector } from '@reduxjs/toolkit';
import { PRINTER_COPIES, PRINTER_ROWS, PRINTER_SETS } from '../../model/constants';
import type { AppStateRecord } from '../../model/records';
import { parseRowStringIntoRows } from '../../variables/rowText';
import { printValues } from '../printValues';

const field = (name: string) => (state: AppStateRecord) => printValues(state).fields[name];

/** How many labels the next print makes; what a variable decides counts as one. */
export const labelsToPrint = createSelector(
  [
    field(PRINTER_ROWS),
    field(PRINTER_COPIES),
    field(PRINTER_SETS),
    ({ dataImport }: AppStateRecord) => dataImport.data,
  ],
  (rows, copies, sets, data): number => {
    const times = (value: unknown) => Math.max(1, Number.parseInt(String(value), 10) || 1);
    return rowCount(rows, data) * times(copies) * times(sets);
  },
);

const rowCount = (rows: string, data: AppStateRecord['dataImport']['data']): number => {
  try {
    return parseRowStringIntoRows(rows, data)?.length ?? 1;
  } catch {
    // Said beside the rows' field.
    return 1;
  }
};
