// A print uses what is stored. What the user has typed and not stored yet, and work that a print must wait for,
// is registered here.

type Flush = () => Promise<unknown>;

let pendingFlush: Flush | null = null;
const pendingOperations = new Set<Promise<unknown>>();

/** What stores the newest typed changes; it takes the place of any earlier one. */
export const registerPendingFlush = (flush: Flush): void => {
  pendingFlush = flush;
};

/** For whoever has stored those changes in the meantime. */
export const clearPendingFlush = (): void => {
  pendingFlush = null;
};

/** Prints wait until the operation has settled, whatever its outcome. */
export const registerPendingOperation = (operation: Promise<unknown>): void => {
  const settled = () => void pendingOperations.delete(operation);
  pendingOperations.add(operation);
  operation.then(settled, settled);
};

/** Resolves once everything typed is stored and nothing runs that a print must wait for. */
export const awaitPrintReadiness = async (): Promise<void> => {
  const flush = pendingFlush;
  pendingFlush = null;
  await flush?.();
  await Promise.allSettled(pendingOperations);
};
