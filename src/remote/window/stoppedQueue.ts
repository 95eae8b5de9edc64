import { request } from '../../messages/window/messages';
import { PRINTER_JOB_START_FROM_QUEUE, type Store } from '../../model/store';
import { finishJob, QUEUE_PAUSED, queueError } from '../../printjobs/PrintQueueActions';

/** What stopped the window's print queue, unless that was the user. */
export const queueFault = (store: Store): string | null => {
  const { error } = store.getState().printQueue;
  return error === QUEUE_PAUSED ? null : error;
};

export interface Commands {
  /** Whether a job of that id belongs to a command of another program. */
  has(id: string): boolean;
}

/**
 * A queue that has stopped waits for the user, but the programs whose labels are in it can't. They are told. Labels
 * of a program that waits for an answer won't print any more; when it was one of them that failed, the queue goes
 * on with the next.
 */
export class StoppedQueue {
  /** References of the commands whose senders know of this stop. */
  private readonly told = new Set<string>();

  constructor(
    private readonly store: Store,
    private readonly commands: Commands,
  ) {
    let known: string | null = null;
    store.subscribe(() => {
      const fault = queueFault(store);
      if (fault === known) return;
      known = fault;
      this.told.clear();
      if (fault !== null)
        this.tellWaiting(fault).catch((error) => console.error('StoppedQueue tellWaiting:', error));
    });
  }

  /** Answers whether the sender takes the command's labels for lost. */
  async tell(requestRef: string, error: string): Promise<boolean> {
    if (this.told.has(requestRef)) return false;
    this.told.add(requestRef);
    return request('commandFailed', { requestRef, error, isQueued: true });
  }

  private async tellWaiting(error: string): Promise<void> {
    const { store, commands } = this;
    const { job, queue } = store.getState().printQueue;
    const failed = job ?? queue[0];
    if (!failed) return;
    const isGivenUp = commands.has(failed.id) && (await this.tell(failed.id, error));
    if (!isGivenUp) {
      for (const id of new Set(queue.map((waiting) => waiting.id)))
        if (commands.has(id)) await this.tell(id, error);
      return;
    }
    if (queueFault(store) === null) return;
    store.dispatch(queueError(null));
    if (!store.getState().printQueue.job) store.dispatch(PRINTER_JOB_START_FROM_QUEUE());
    await store.dispatch(finishJob(failed));
  }
}
