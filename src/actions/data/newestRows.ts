let takeNewestRows = async (): Promise<void> => {};

/** Names what takes in the rows that another program has just written: who prints means those. */
export const setNewestRows = (take: () => Promise<void>): void => {
  takeNewestRows = take;
};

/** Resolves also where they can't be read: the window then says so, and whoever prints has the rows before him. */
export const newestRowsTaken = (): Promise<void> => takeNewestRows();
