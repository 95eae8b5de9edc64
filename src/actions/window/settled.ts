import { retryOperation } from '../../lib/promises';
import { notify } from '../../messages/window/messages';
import type { AppThunk } from '../../model/store';

const CHECK_MS = 200;
const CHECKS = 40;

/** A window is settled when it knows its printers: what it was opened for may name one of them. */
export const tellSettled = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const check = async () => {
    if (getState().printers.length === 0) throw new Error('waiting for the printer list');
  };
  await retryOperation(check, CHECK_MS, CHECKS, 'settle').catch((error: Error) =>
    console.error(`tellSettled ${error.message}`),
  );
  notify('windowSettled');
};
