import type { PrintQueueRecord } from '../model/records';

/** Whether anything of a print is still to be drawn, waits for the printer or is on its way to it. */
export const isPrinting = ({ job, queue, spoolingProgress }: PrintQueueRecord): boolean =>
  job !== null || queue.length > 0 || spoolingProgress !== null;
