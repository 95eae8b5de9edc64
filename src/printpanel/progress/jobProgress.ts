import type { AppStateRecord, PrinterRecord, PrintJobRecord, PrintQueueRecord } from '../../model/records';
import { type Stop, stopsOf } from '../../printjobs/printerQueues';

/** What the progress display says about the window's print queue. */
export interface JobProgress {
  readonly isOpen: boolean;
  /** Whether whoever sits here has asked for any of it. */
  readonly isAsked: boolean;
  readonly error: string | null;
  readonly errorKind: Stop['kind'] | undefined;
  /** The printer has something else to do. */
  readonly waitReason: string | null;
  /** Labels are still being rendered. */
  readonly isSpooling: boolean;
  /** In percent: how many labels are rendered. */
  readonly progress: number;
  /** Labels that still have to be rendered or sent to the printer. */
  readonly waiting: number;
}

export const jobProgress = (printQueue: PrintQueueRecord): JobProgress => {
  const { job, spoolingProgress, spoolingRemaining } = printQueue;
  const [stop] = stopsOf(printQueue);
  // Labels of other programs are nobody's business here until a printer needs somebody.
  const isTold = ({ isHidden }: PrintJobRecord) => !isHidden || stop !== undefined;
  const aside = printQueue.aside.filter((one) => isTold(one.job));
  const queue = printQueue.queue.filter(isTold);
  const jobs = [...(job && isTold(job) ? [job] : []), ...aside.map((one) => one.job), ...queue];
  const isOther = stop?.job && stop.job !== job;
  return {
    isOpen: jobs.length > 0 || spoolingProgress !== null,
    isAsked: spoolingProgress !== null || jobs.some(({ isCommanded }) => !isCommanded),
    // Another printer goes on: the reason needs a name.
    error: stop ? (isOther ? `${nameOf(stop.job.printer)}: ${stop.error}` : stop.error) : null,
    errorKind: stop?.kind,
    waitReason: printQueue.waitReason,
    isSpooling: spoolingProgress !== null,
    progress: Math.round((spoolingProgress ?? 1) * 100),
    waiting: (spoolingRemaining ?? 0) + countOf(queue) + aside.length,
  };
};

const countOf = (jobs: readonly PrintJobRecord[]): number =>
  jobs.reduce((count, { placed }) => count + (placed?.length ?? 1), 0);

const nameOf = ({ name, nickname }: PrinterRecord): string => nickname || name;

/** The printer that the label under way waits for in vain. */
export const silentPrinter = ({ printers, printQueue }: AppStateRecord): PrinterRecord | undefined =>
  printers.find(({ id, notResponding }) => notResponding && id === printQueue.job?.printer.id);
