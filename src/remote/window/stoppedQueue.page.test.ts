/*
 * Drives a StoppedQueue with a hand-made store and a stubbed `request`, and checks which commands
 * hear of a stop. `show` replaces queue values and calls the subscribed listener, and `told`
 * collects the references in the order they were sent.
 */
import { expect, test, vi } from 'vitest';
import { PrintJobRecord, PrintQueueRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { StoppedQueue } from './stoppedQueue';

const told: string[] = [];

vi.mock('../../messages/window/messages', () => ({
  notify: () => {},
  request: async (_: string, { requestRef }: { requestRef: string }) => {
    told.push(requestRef);
    // With true, the class would finish the failed job through `dispatch`, which this store lacks.
    return false;
  },
}));

test('A command hears of each stop after a label of it came out, and those that wait behind it only once', async () => {
  let printQueue = PrintQueueRecord({});
  let changed = () => {};
  const store = {
    getState: () => ({ printQueue }),
    subscribe: (listener: () => void) => {
      changed = listener;
    },
  };
  new StoppedQueue(store as unknown as Store, { has: () => true });
  const show = (values: Partial<PrintQueueRecord>) => {
    printQueue = { ...printQueue, ...values };
    changed();
  };
  const [first, second, other] = ['long', 'long', 'other'].map((id) => PrintJobRecord({ id }));
  const stop = { error: 'Media out', isJobFault: false };
  const goOn = { error: null };

  show({ job: first, queue: [first!, second!, other!], ...stop });
  await vi.waitFor(() => expect(told).toEqual(['long', 'other']));
  // Tried again, in vain.
  show(goOn);
  show(stop);
  // Gives a wrong further request time to show up; `waitFor` would pass at once.
  await new Promise((resolve) => setTimeout(resolve));
  expect(told).toEqual(['long', 'other']);
  // The printed label's id is `long`, so that entry is forgotten, while `other` stays told.
  show({ ...goOn, lastJob: first, job: second, queue: [second!, other!] });
  show(stop);
  await vi.waitFor(() => expect(told).toEqual(['long', 'other', 'long']));
});
