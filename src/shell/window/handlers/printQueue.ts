import { PRINTER_JOB_WAITS, type Store } from '../../../model/store';
import { printJobFromJSON } from '../../../model/window/printJobTransfer';
import { failJob, finishJob } from '../../../printjobs/queue';
import type { MessageHandlers } from '../installHandlers';

/** What becomes of the labels and pages that a window has sent to a printer. */
export const printQueueHandlers = ({ dispatch }: Store): MessageHandlers => ({
  jobFinished: (text) => dispatch(finishJob(printJobFromJSON(text))),
  jobWaits: (waiting) => dispatch(PRINTER_JOB_WAITS(waiting)),
  queueError: ({ id, error }) => dispatch(failJob(id, error)),
});
