import { PRINTER_JOB_WAITS, type Store } from '../../../model/store';
import { printJobFromJSON } from '../../../model/window/printJobTransfer';
import { queuePDFPaths } from '../../../printjobs/pdfJobs';
import { failJob, finishJob } from '../../../printjobs/queue';
import type { MessageHandlers } from '../installHandlers';

/** Every window has a print queue, Home for PDF files. */
export const printQueueHandlers = ({ dispatch }: Store): MessageHandlers => ({
  jobFinished: (text) => dispatch(finishJob(printJobFromJSON(text))),
  jobWaits: (waiting) => dispatch(PRINTER_JOB_WAITS(waiting)),
  queueError: ({ id, error }) => dispatch(failJob(id, error)),
  printPDFs: (files) => dispatch(queuePDFPaths(files)),
});
