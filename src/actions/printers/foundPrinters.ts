import type { NoticesToWindow } from '../../messages/toWindow';
import type { AppThunk } from '../../model/store';
import { enumerateSuccess } from './printers';

let taken: Promise<unknown> = Promise.resolve();

/** The printers that the main process knows. None at all means that it has yet to find them. */
export const takePrinters =
  (printers: NoticesToWindow['printerList']): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (printers.length === 0) return console.log('printerList is empty');
    taken = dispatch(enumerateSuccess(printers));
    await taken;
  };

/** Runs what chooses the window's first printer once the newest list is known, and has others wait for it. */
export const printersTakenAfter = (choose: () => Promise<void>): Promise<void> => {
  const chosen = printersTaken().then(choose);
  taken = chosen;
  return chosen;
};

/** Resolves once the window's design has followed the newest list. */
export const printersTaken = (): Promise<unknown> => taken.catch(() => {});
