import type { Operation } from './promises';

/** Runs operations one at a time, in the order in which they came. A failure does not stop the next one. */
export class SerialQueue {
  private last: Promise<unknown> = Promise.resolve();

  /** The operation's outcome. */
  add<T>(operation: Operation<T>): Promise<T> {
    const outcome = this.last.then(operation);
    // Results may be large: the queue keeps none.
    const forget = () => {};
    this.last = outcome.then(forget, forget);
    return outcome;
  }
}
