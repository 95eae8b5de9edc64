import type { CorrectionRecord, ImportRecord } from '../model/records';
import { movedRows, type Table } from './movedRows';

// What people correct in the program's copy of a list. The list is read again and again, and brings the old typos back: a
// correction stays until the source itself says something else there.

type Corrected = Pick<ImportRecord, 'header' | 'data' | 'corrections'>;
type Row = ImportRecord['data'][number];

/** The corrections once these cells have been typed in. A row that the source doesn't have is one as a whole. */
export const correctionsAfter = (
  { data, corrections }: Corrected,
  cells: readonly { readonly index: number; readonly header: string; readonly value: string }[],
): readonly CorrectionRecord[] => {
  // Those that wait for their rows have no place yet.
  const waiting = corrections.filter(({ row }) => row === null);
  const changed = new Map(
    corrections.filter(({ row }) => row !== null).map((entry) => [keyOf(entry), entry]),
  );
  for (const { index, header: column, value } of cells) {
    const key = keyOf({ row: index, column });
    const known = changed.get(key);
    const source = known ? known.source : data[index] ? (data[index][column] ?? '') : null;
    if (source === value) changed.delete(key);
    else changed.set(key, { row: index, column, source, value, home: null });
  }
  return [...waiting, ...changed.values()];
};

const keyOf = ({ row, column }: Pick<CorrectionRecord, 'row' | 'column'>): string => `${row} ${column}`;

/** The rows as their source has them. */
const asInSource = ({ header, data, corrections }: Corrected): Table => {
  const rows: Row[] = [...data];
  for (const { row, column, source } of corrections)
    if (row !== null && source !== null && rows[row]) rows[row] = { ...rows[row], [column]: source };
  return { header, data: rows };
};

/**
 * Newly read rows with the corrections that still hold. One whose row is gone for now, as from a file that is written in
 * two steps, waits for it.
 */
export const withCorrections = (before: Corrected, after: Table): Omit<Corrected, 'header'> => {
  if (before.corrections.length === 0) return { data: after.data, corrections: [] };
  const source = asInSource(before);
  const places = movedRows(source, after);
  const placeOf = (home: Row) => movedRows({ header: Object.keys(home), data: [home] }, after)[0]!;
  const rows: Row[] = [...after.data];
  const added = new Map<number, number>();
  const corrections = before.corrections.flatMap((correction): CorrectionRecord[] => {
    const { row, column, value } = correction;
    const home = correction.home ?? (row !== null && source.data[row]) ?? null;
    if (!after.header.includes(column) || !home) return [{ ...correction, row: null, home: home || null }];
    if (row !== null && isAdded(before, row)) {
      const place = added.get(row) ?? rows.push(emptyRow(after.header)) - 1;
      added.set(row, place);
      rows[place] = { ...rows[place], [column]: value };
      return [{ ...correction, row: place }];
    }
    const likely = row === null ? placeOf(home) : places[row]!;
    const isNamedAlike = namedAs(home, column);
    const index =
      after.data[likely] && isNamedAlike(after.data[likely]) ? likely : onlyOne(after.data, isNamedAlike);
    if (index === -1) return [{ ...correction, row: null, home }];
    if ((rows[index]![column] ?? '') !== correction.source) return [];
    rows[index] = { ...rows[index], [column]: value };
    return [{ ...correction, row: index, home: null }];
  });
  return { data: rows, corrections };
};

/**
 * Lists begin with the number or the name of what stands in a row. A customer's next order may be the same but for that, and
 * isn't corrected.
 */
const namedAs = (home: Row, corrected: string) => {
  const name = Object.keys(home).find((column) => column !== corrected);
  return (row: Row): boolean => name === undefined || home[name] === row[name];
};

const onlyOne = (rows: readonly Row[], isWanted: (row: Row) => boolean): number => {
  const index = rows.findIndex(isWanted);
  return index === rows.findLastIndex(isWanted) ? index : -1;
};

/** Typed behind the source's last row. */
const isAdded = ({ corrections }: Corrected, row: number): boolean =>
  corrections.some((entry) => entry.row === row && entry.source === null);

export const emptyRow = (header: readonly string[]): Row =>
  Object.fromEntries(header.map((name) => [name, '']));
