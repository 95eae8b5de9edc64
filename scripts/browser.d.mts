/** The browser that tests and benchmarks drive on this machine. */
export const findBrowser: () => string | null;
