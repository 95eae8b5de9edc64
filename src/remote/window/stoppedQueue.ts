import { forgetOldest } from '../../lib/forgetOldest';
import { request } from '../../messages/window/messages';
import { PRINTER_JOB_START_FROM_QUEUE, type Store } from '../../model/store';
import { finishJob, QUEUE_PAUSED, queueError } from '../../printjobs/PrintQueueActions';
import { holdsUp, type Stop, stopsOf } from '../../printjobs/printerRows';

/** What stands still in the window's print queue, unless the user wants it to. */
const faultsOf = (store: Store): readonly Stop[] =>
  stopsOf(store.getState().printQueue).filter(({ error }) => error !== QUEUE_PAUSED);

/** What holds up the labels for a printer. */
export const faultFor = (store: Store, printerId: string): Stop | undefined =>
  faultsOf(store).find((stop) => holdsUp(stop, printerId));

export interface Commands {
  /** Whether a job of that id belongs to a command of another program. */
  has(id: string): boolean;
}

/**
 * Labels that stand still wait for the user, but the programs that sent them can't. They are told. Labels of a program
 * that waits for an answer won't print any more; when it was one of them that failed, the printer's next one follows.
 */
export class StoppedQueue {
  /**
   * Why its labels stand still, as the sender of a command knows it, by the command's reference. Each further command tries
   * the printer again, and fails for the same reason. Once a label of it has come out, the next stop is news.
   */
  private readonly told = new Map<string, string>();

  constructor(
    private readonly store: Store,
    private readonly commands: Commands,
  ) {
    let known: readonly Stop[] = [];
    let { lastJob } = store.getState().printQueue;
    store.subscribe(() => {
      const { lastJob: printed } = store.getState().printQueue;
      if (printed && printed !== lastJob) this.told.delete(printed.id);
      lastJob = printed;
      const before = known;
      known = faultsOf(store).map((stop) => before.find((one) => isSame(one, stop)) ?? stop);
      for (const stop of known)
        if (!before.includes(stop))
          this.tellWaiting(stop).catch((error) => console.error('StoppedQueue tellWaiting:', error));
    });
  }

  /** Answers whether the sender takes the command's labels for lost. */
  async tell(requestRef: string, stop: Stop): Promise<boolean> {
    if (this.told.get(requestRef) === stop.error) return false;
    this.told.set(requestRef, stop.error);
    forgetOldest(this.told);
    return request('commandFailed', { requestRef, error: stop.error, isQueued: true });
  }

  private async tellWaiting(stop: Stop): Promise<void> {
    const { store, commands } = this;
    const { queue } = store.getState().printQueue;
    const failed = stop.job ?? queue[0];
    if (!failed) return;
    const isGivenUp = commands.has(failed.id) && (await this.tell(failed.id, stop));
    if (!isGivenUp) {
      const held = queue.filter(({ printer }) => holdsUp(stop, printer.id));
      for (const id of new Set(held.map((waiting) => waiting.id)))
        if (commands.has(id)) await this.tell(id, stop);
      return;
    }
    if (!faultsOf(store).some((one) => isSame(one, stop))) return;
    const isCurrent = () => store.getState().printQueue.job === failed;
    if (!stop.job || isCurrent()) store.dispatch(queueError(null));
    if (!stop.job && !isCurrent()) store.dispatch(PRINTER_JOB_START_FROM_QUEUE());
    await store.dispatch(finishJob(failed));
  }
}

const isSame = (one: Stop, other: Stop): boolean => one.error === other.error && one.job === other.job;
