import { movedRows, type Table } from './movedRows';

export type { Table };

/** Gives for a row of the earlier table its index in the later one; null for one that is gone. */
export const rowsNow = (earlier: Table, later: Table): ((index: number) => number | null) => {
  const places = movedRows(earlier, later);
  return (index) => ((places[index] ?? -1) === -1 ? null : places[index]!);
};
