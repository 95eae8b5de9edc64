/** How long the processor works at something, in milliseconds. Other programs on a busy machine don't count. */
export const workOf = (run: () => void): number => {
  const begun = process.cpuUsage();
  run();
  const { user, system } = process.cpuUsage(begun);
  return (user + system) / 1000;
};
