import type { PrintQueueRecord } from '../model/records';

/** Whether anything of a print is still to be drawn, waits for the printer or is on its way to it. */
export const isPrinting = ({ aside, job, queue, spoolingProgress }: PrintQueueRecord): boolean =>
  job !== null || aside.length > 0 || queue.length > 0 || spoolingProgress !== null;
