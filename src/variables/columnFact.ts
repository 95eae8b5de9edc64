import type { Values } from '../lib/values';

/** What is found out of a column of rows, which may be many, is found out once. */
export const columnFact = <Fact>(find: (cells: Iterable<string>) => Fact) => {
  const known = new WeakMap<readonly Values[], Map<string | null, Fact>>();
  /** Null is any column. */
  return (data: readonly Values[], column: string | null): Fact => {
    const facts = known.get(data) ?? new Map<string | null, Fact>();
    known.set(data, facts);
    if (!facts.has(column)) facts.set(column, find(cellsOf(data, column)));
    return facts.get(column)!;
  };
};

function* cellsOf(data: readonly Values[], column: string | null): Generator<string> {
  for (const row of data)
    for (const cell of column === null ? Object.values(row) : [row[column]]) yield String(cell ?? '');
}
