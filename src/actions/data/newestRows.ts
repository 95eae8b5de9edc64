let takeNewestRows = async (): Promise<void> => {};

/** Names what takes in the rows that another program has just written: who prints means those. */
export const setNewestRows = (take: () => Promise<void>): void => {
  takeNewestRows = take;
};

/** Fails when the rows were written anew and can't be read. */
export const newestRowsTaken = (): Promise<void> => takeNewestRows();
