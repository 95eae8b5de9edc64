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
  const texts = new Map(later.header.map((name) => [name, textsOf(later.data, name)]));
  for (const from of earlier.header) {
    const known = [...textsOf(earlier.data.slice(0, SAMPLE), from)];
    const found = (column: string) => known.filter((text) => texts.get(column)?.has(text)).length;
    if (known.length < FEWEST_TEXTS || found(from) > 0) continue;
    const to = later.header.find((column) => found(column) * 2 > known.length);
    if (to) return { from, to };
  }
  return null;
};

const textsOf = (rows: Table['data'], name: string): ReadonlySet<string> =>
  new Set(rows.flatMap((row) => row[name] || []));
