/*
 * Requests that one setting be stored under a printer's id, provided that the window lists this
 * printer.
 */
import { request } from '../../messages/window/messages';
import type { AppThunk } from '../../model/store';

/** Stores a setting of one printer, for all designs. */
export const setPrinterSetting =
  (id: string, key: string, value: unknown): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    if (!getState().printers.some((printer) => printer.id === id)) {
      console.warn(`setPrinterSetting no printer ${id}`);
      return;
    }
    // A failure is only logged: the promise resolves all the same, and callers don't learn of it.
    await request('printerSettingsSet', { [id]: { [key]: value } }).catch((error) =>
      console.error('setPrinterSetting error:', error),
    );
  };
