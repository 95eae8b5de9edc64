/** Keeps what a program that never ends remembers of each of its orders from filling the memory. */
export const forgetOldest = (entries: Map<unknown, unknown> | Set<unknown>, most = 100_000): void => {
  for (const key of entries.keys()) {
    if (entries.size <= most) return;
    entries.delete(key);
  }
};
