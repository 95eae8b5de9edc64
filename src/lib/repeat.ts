/** Does something again and again for as long as the page lives. The same failure is logged once in a row. */
export const repeat = (name: string, pauseMs: number, action: () => Promise<unknown>): void => {
  let told = '';
  const next = async (): Promise<void> => {
    try {
      await action();
      told = '';
    } catch (error) {
      const { message } = error as Error;
      if (message !== told) console.error(`${name}: ${message}`);
      told = message;
    }
    setTimeout(next, pauseMs);
  };
  void next();
};
