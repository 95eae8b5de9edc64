import type { PrintJobRecord } from '../model/records';
import { type AppThunk, PRINTER_JOB_SET_ASIDE, PRINTER_JOB_TAKE_UP } from '../model/store';

/**
 * A printer that doesn't answer holds up only its own labels: the one on its way there steps aside for those that go
 * elsewhere. It is taken up again when none is left, or at once when it has failed.
 */
export const passSilentPrinters = (): AppThunk => (dispatch, getState) => {
  const { printers, printQueue } = getState();
  const { aside, error, job, queue } = printQueue;
  const isSilent = ({ printer }: PrintJobRecord) =>
    printers.some(({ id, notResponding }) => notResponding && id === printer.id);
  if (error !== null || (job && !isSilent(job))) return;
  const failed = aside.find((one) => one.error !== null);
  const next = queue.find((waiting) => !isSilent(waiting));
  if (failed) dispatch(PRINTER_JOB_TAKE_UP({ job: failed.job }));
  else if (next && (job || next !== queue[0])) dispatch(PRINTER_JOB_SET_ASIDE({ next }));
  else if (!next && !job && aside[0]) dispatch(PRINTER_JOB_TAKE_UP({ job: aside[0].job }));
};
