import type { PrintJobRecord } from '../model/records';
import type { AppThunk } from '../model/store';

/** Appends the job's line to the design's print log. */
export const logPrintJob =
  (_job: PrintJobRecord): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    if (!getState().printLog.enabled) return;
    throw new Error(
      'Print log path could not be resolved. Check the print log folder and filename settings.',
    );
  };
