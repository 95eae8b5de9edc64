import type { ImportRecord } from '../model/records';

type Table = Pick<ImportRecord, 'header' | 'data'>;

/** So many rows tell what a column holds. */
const SAMPLE = 1000;
/** So many texts are no chance. */
const FEWEST_TEXTS = 3;

/**
 * Without titles, a column is known by its place alone. Gives one whose texts stand in another by now: prices would print as
 * names. Null where nothing says so: each day's orders have other texts.
 */
export const movedColumn = (earlier: Table, later: Table): { from: string; to: string } | null => {
  for (const from of earlier.header) {
    const known = new Set(earlier.data.slice(0, SAMPLE).flatMap((row) => row[from] || []));
    const isKnown = (text = '') => known.has(text);
    if (known.size < FEWEST_TEXTS || later.data.some((row) => isKnown(row[from]))) continue;
    const hasMost = ({ data }: Table, column: string) =>
      new Set(data.map((row) => row[column]).filter(isKnown)).size * 2 > known.size;
    // A column that counts the rows has had most amounts before.
    const to = later.header.find((column) => hasMost(later, column) && !hasMost(earlier, column));
    if (to) return { from, to };
  }
  return null;
};
