import { PRINTER_JOB_START_FROM_QUEUE, type Store } from '../../model/store';
import { finishJob, QUEUE_PAUSED, queueError } from '../../printjobs/PrintQueueActions';
import { request } from '../../shell/messages/window/messages';

/** What stopped the window's print queue, unless that was the user. */
export const queueFault = (store: Store): string | null => {
  const { error } = store.getState().printQueue;
  return error === QUEUE_PAUSED ? null : error;
};

/**
 * A queue that has stopped waits for the user, but the programs whose labels are in it can't. They are told, and
 * their labels won't print any more; when it was one of them that failed, the queue goes on with the next.
 */
export const followStoppedQueue = (store: Store, onFailed: (requestRef: string) => void): void => {
  let known: string | null = null;
  store.subscribe(() => {
    const fault = queueFault(store);
    if (fault === known) return;
    known = fault;
    if (fault !== null)
      tellWaiting(store, fault, onFailed).catch((error) => console.error('followStoppedQueue:', error));
  });
};

const tellWaiting = async (
  store: Store,
  error: string,
  onFailed: (requestRef: string) => void,
): Promise<void> => {
  const { job, queue } = store.getState().printQueue;
  const failed = job ?? queue[0];
  if (!failed) return;
  onFailed(failed.id);
  const senderKnows = await request('commandFailed', { requestRef: failed.id, error });
  if (!senderKnows) {
    const others = new Set(queue.map(({ id }) => id));
    others.delete(failed.id);
    for (const requestRef of others) await request('commandFailed', { requestRef, error });
    return;
  }
  if (queueFault(store) === null) return;
  store.dispatch(queueError(null));
  if (!store.getState().printQueue.job) store.dispatch(PRINTER_JOB_START_FROM_QUEUE());
  await store.dispatch(finishJob(failed));
};
