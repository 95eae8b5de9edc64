const pending = new Set<Promise<unknown>>();
const listeners = new Set<() => void>();

const notify = (): void => {
  for (const listener of listeners) listener();
};

/** Prints wait until the operation has settled, whatever its outcome, and the window says that it is busy. */
export const registerPendingOperation = <T>(operation: Promise<T>): Promise<T> => {
  const settled = () => {
    pending.delete(operation);
    notify();
  };
  pending.add(operation);
  notify();
  operation.then(settled, settled);
  return operation;
};

export const hasPendingOperations = (): boolean => pending.size > 0;

/** Calls back when operations begin or end. Returns how to stop that. */
export const followPendingOperations = (listener: () => void): (() => void) => {
  listeners.add(listener);
  return () => listeners.delete(listener);
};

export const pendingOperationsEnded = async (): Promise<void> => {
  while (pending.size > 0) await Promise.allSettled(pending);
};
