import { notify } from '../../messages/window/messages';
import type { AppStateRecord } from '../../model/records';
import type { AppThunk, Store } from '../../model/store';
import { serviceQueue, tryAgain } from '../../printjobs/PrintQueueActions';
import { holdsUp, type Stop, stopsOf } from '../../printjobs/printerQueues';

/** What stands still in the window's print queue, unless the user wants it to. */
const faultsOf = ({ printQueue }: AppStateRecord): readonly Stop[] =>
  stopsOf(printQueue).filter(({ kind }) => kind !== 'pause');

/**
 * Tells the main process which labels stand still, and why: programs that sent them don't see the window. `commands` gives
 * those whose labels are still to be drawn: a pause holds them, too.
 */
export const tellStandstill = (store: Store, commands: () => readonly string[]): void => {
  let told = '';
  store.subscribe(() => {
    const { printQueue } = store.getState();
    const waiting = stopsOf(printQueue).map((stop) => {
      const held = printQueue.queue.filter(({ printer }) => holdsUp(stop, printer.id));
      const isPaused = stop.kind === 'pause';
      const queued = [stop.job, ...held].flatMap((job) => job?.id ?? []);
      return { error: stop.error, ids: [...new Set([...queued, ...(isPaused ? commands() : [])])], isPaused };
    });
    const text = JSON.stringify(waiting);
    if (text === told) return;
    told = text;
    for (const labels of waiting) notify('labelsWait', labels);
  });
};

/** Tries the printer again where another program's label holds it up: nobody may sit at this window to do it. */
export const resumePrinting =
  (printerId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const fault = faultsOf(getState()).find((stop) => holdsUp(stop, printerId));
    const { job, queue } = getState().printQueue;
    if (!fault || !(fault.job ?? job ?? queue[0])?.isCommanded) return;
    await dispatch(tryAgain(fault));
    await dispatch(serviceQueue());
  };
