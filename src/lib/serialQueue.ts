import type { Operation } from './promises';

/** Runs operations one at a time, in the order in which they came. A failure does not stop the next one. */
export class SerialQueue {
  private last: Promise<unknown> = Promise.resolve();
  private waiting = 0;

  /** `limit`: how many operations may wait. */
  constructor(private readonly limit = Number.POSITIVE_INFINITY) {}

  /** The operation's outcome. */
  add<T>(operation: Operation<T>): Promise<T> {
    if (this.waiting >= this.limit) return Promise.reject(new Error('Queue limit reached'));
    this.waiting++;
    const outcome = this.last.then(() => {
      this.waiting--;
      return operation();
    });
    // Results may be large: the queue keeps none.
    const forget = () => {};
    this.last = outcome.then(forget, forget);
    return outcome;
  }
}
