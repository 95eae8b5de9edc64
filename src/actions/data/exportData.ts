/*
 * Turns the imported rows into one CSV table with a title line and hands it to the save dialog.
 */
import { writeCsv } from '../../import/readers/csv';
import { request } from '../../messages/window/messages';
import type { AppThunk } from '../../model/store';

/** Saves the rows as a CSV file where the user chooses. */
export const exportData = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const { data } = getState().dataImport;
  const columns = new Set<string>();
  for (const row of data) for (const name of Object.keys(row)) columns.add(name);
  const names = [...columns];
  const records = data.map((row) => names.map((name) => row[name] ?? ''));
  await request('saveData', {
    options: {
      title: 'Export Data as CSV',
      message: 'Save a copy of previously imported data.',
      buttonLabel: 'Export',
      filters: [{ name: 'CSV', extensions: ['csv'] }],
    },
    data: writeCsv([names, ...records]),
  });
};
