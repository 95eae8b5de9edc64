import type { PrintJobRecord, PrintQueueRecord } from '../../model/records';
import type { Store } from '../../model/store';

const jobsOf = ({ job, aside, queue }: PrintQueueRecord, id: string): readonly PrintJobRecord[] =>
  [job, ...aside.map((one) => one.job), ...queue].filter((one) => one?.id === id) as PrintJobRecord[];

/**
 * Waits until none of a print's labels is left in the window, once all of them have been drawn. Answers whether the
 * printer has taken the last one; the user may have cancelled it.
 */
export const jobsPrinted = ({ getState, subscribe }: Store, id: string): Promise<boolean> =>
  new Promise((resolve) => {
    let waiting: readonly PrintJobRecord[] = [];
    const look = () => {
      const { printQueue } = getState();
      const left = jobsOf(printQueue, id);
      if (left.length > 0) {
        waiting = left;
        return;
      }
      unsubscribe();
      const { lastJob } = printQueue;
      // A print that was cancelled while it was drawn has no last label.
      const hasLast = lastJob?.id === id && !lastJob.moreLabelsToPrint;
      resolve(hasLast && (waiting.length === 0 || waiting.includes(lastJob)));
    };
    const unsubscribe = subscribe(look);
    look();
  });
