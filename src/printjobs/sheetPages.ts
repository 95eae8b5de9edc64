import type { PrintJobRecord } from '../model/records';
import type { AppThunk } from '../model/store';

export const updatePartialJob =
  (
    job: PrintJobRecord,
    queuePage: (page: PrintJobRecord) => AppThunk<Promise<void>>,
  ): AppThunk<Promise<void>> =>
  (dispatch) =>
    dispatch(queuePage(job));
