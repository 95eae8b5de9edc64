const seen = new Set<string>();

/** For warnings that every label of a print would repeat. */
export const warnOnce = (warning: string): void => {
  if (seen.has(warning)) return;
  seen.add(warning);
  console.warn(warning);
};
