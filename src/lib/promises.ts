/** Starts some work and gives its outcome. */
export type Operation<T> = () => Promise<T>;

/** Resolves after the time. */
export const wait = (ms: number): Promise<void> =>
  new Promise((resolve) => {
    setTimeout(resolve, ms);
  });

/** Runs the operations one after another and collects their results; a list result adds its elements. */
export const serialize = async <T>(operations: readonly Operation<T | readonly T[]>[]): Promise<T[]> => {
  const results: T[] = [];
  for (const operation of operations) results.push(...([await operation()].flat(1) as T[]));
  return results;
};

/** Tries up to `attempts` times, without limit when that is negative; rejects with the last failure. */
export const retryOperation = async <T>(
  operation: Operation<T>,
  delay: number,
  attempts: number,
  name = '',
): Promise<T> => retry(operation, delay, attempts, name, () => false);

/** The operation's outcome, or a failure with the message when the time runs out first. */
export const promiseWithTimeout = <T>(ms: number, operation: Operation<T>, message = ''): Promise<T> =>
  new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(message)), ms);
    operation()
      .finally(() => clearTimeout(timer))
      .then(resolve, reject);
  });

/** The outcome, or the reason of the abortion as soon as there is one. */
export const unlessAborted = <T>(signal: AbortSignal, outcome: Promise<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    const abort = () => reject(signal.reason);
    if (signal.aborted) abort();
    signal.addEventListener('abort', abort, { once: true });
    outcome.then(resolve, reject).finally(() => signal.removeEventListener('abort', abort));
  });

/** Tries again until it succeeds or the time runs out; no attempt starts after that. */
export const retryForMs = async <T>(
  options: { timeoutMs: number; delay: number; name?: string; failureMessage?: string },
  operation: Operation<T>,
): Promise<T> => {
  let ended = false;
  const attempts = () => retry(operation, options.delay, -1, options.name ?? '', () => ended);
  try {
    return await promiseWithTimeout(options.timeoutMs, attempts, options.failureMessage);
  } finally {
    ended = true;
  }
};

const retry = async <T>(
  operation: Operation<T>,
  delay: number,
  attempts: number,
  name: string,
  ended: () => boolean,
): Promise<T> => {
  for (let left = attempts - 1; ; left--) {
    try {
      return await operation();
    } catch (failure) {
      if (ended() || (attempts >= 0 && left <= 0)) throw failure;
      console.warn(`retryOperation:${name} will retry ${left}x after ${delay}ms (${failure})`);
      await wait(delay);
      if (ended()) throw failure;
    }
  }
};
