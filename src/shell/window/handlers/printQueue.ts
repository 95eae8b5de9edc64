import { PRINTER_JOB_WAITS, type Store } from '../../../model/store';
import { failJob, finishJob } from '../../../printjobs/queue';
import type { MessageHandlers } from '../installHandlers';

/** What becomes of the labels and pages that a window has sent to a printer. */
export const printQueueHandlers = ({ dispatch }: Store): MessageHandlers => ({
  jobFinished: ({ id, isGivenUp }) => dispatch(finishJob({ id }, isGivenUp)),
  jobWaits: (waiting) => dispatch(PRINTER_JOB_WAITS(waiting)),
  queueError: ({ id, error }) => dispatch(failJob(id, error)),
});
