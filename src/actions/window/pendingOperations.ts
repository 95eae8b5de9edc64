const pending = new Set<Promise<unknown>>();

/** Prints wait until the operation has settled, whatever its outcome. */
export const registerPendingOperation = <T>(operation: Promise<T>): Promise<T> => {
  const settled = () => void pending.delete(operation);
  pending.add(operation);
  operation.then(settled, settled);
  return operation;
};

export const pendingOperationsEnded = async (): Promise<void> => {
  while (pending.size > 0) await Promise.allSettled(pending);
};
