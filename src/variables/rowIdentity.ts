import type { ImportRecord } from '../model/records';

// Rows have no names of their own: a list is sorted, gets rows and columns, and the third one is another article. What
// stands in a row tells which one it is.

export type Table = Pick<ImportRecord, 'header' | 'data'>;
type Row = ImportRecord['data'][number];

/**
 * Gives for a row of the earlier table its index in the later one; null where that can't be told for certain. A row of
 * which a price or an amount was changed is still the same, one with another name isn't.
 */
export const rowsNow = (earlier: Table, later: Table): ((index: number) => number | null) => {
  const [before, after] = [earlier.data, later.data];
  if (before === after) return (index) => (index in before ? index : null);
  const records = new Map(before.map((row, index) => [row, index]));
  // An edited table keeps its records, which tell one of two equal rows from the other.
  if (after.some((row, index) => row !== before[index] && records.has(row))) {
    const places = new Map(after.map((row, index) => [row, index]));
    return (index) => places.get(before[index]!) ?? null;
  }

  const columns = comparedColumns(earlier, later);
  const isEqual = (a: Row, b: Row) => a === b || columns.every((name) => cell(a, name) === cell(b, name));
  const isSame = (a: number, b: number) => columns.length > 0 && isEqual(before[a]!, after[b]!);

  const shorter = Math.min(before.length, after.length);
  const added = after.length - before.length;
  let head = 0;
  while (head < shorter && isSame(head, head)) head++;
  let tail = before.length;
  while (tail > head && tail + added > head && isSame(tail - 1, tail - 1 + added)) tail--;

  const whole = once(() => pairs(before, after, columns));
  const named = once(() => pairs(before, after, namingColumns(before, columns), true));
  return (index) => {
    if (!(index in before)) return null;
    if (index < head) return index;
    if (index >= tail) return index + added;
    return whole().get(index) ?? named().get(index) ?? null;
  };
};

const once = <T>(make: () => T): (() => T) => {
  let made: { readonly value: T } | null = null;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
};

const cell = (row: Row, name: string): string => (Object.hasOwn(row, name) ? String(row[name] ?? '') : '');

/** The columns of both tables, but for those that only count the rows: a new first row changes all their numbers. */
const comparedColumns = (earlier: Table, later: Table): readonly string[] => {
  const known = new Set(later.header);
  return earlier.header.filter(
    (name) => known.has(name) && !(counts(earlier.data, name) && counts(later.data, name)),
  );
};

const counts = (rows: readonly Row[], name: string): boolean =>
  rows.length > 1 && rows.every((row, index) => cell(row, name) === String(index + 1));

/**
 * Which row is which by the texts of these columns. Equal rows follow each other as before; with `isAlone`, a text that
 * stands in several rows tells nothing.
 */
const pairs = (
  before: readonly Row[],
  after: readonly Row[],
  columns: readonly string[],
  isAlone = false,
): ReadonlyMap<number, number> => {
  const found = new Map<number, number>();
  if (columns.length === 0) return found;
  const later = placesByText(after, columns);
  for (const [text, places] of placesByText(before, columns)) {
    const now = later.get(text) ?? [];
    if (isAlone && (places.length > 1 || now.length > 1)) continue;
    for (const [turn, index] of places.entries()) if (turn < now.length) found.set(index, now[turn]!);
  }
  return found;
};

const placesByText = (
  rows: readonly Row[],
  columns: readonly string[],
): ReadonlyMap<string, readonly number[]> => {
  const places = new Map<string, number[]>();
  for (const [index, row] of rows.entries()) {
    const texts = columns.map((name) => cell(row, name));
    if (!texts.some(Boolean)) continue;
    const text = texts.join('\u0000');
    const known = places.get(text);
    if (known) known.push(index);
    else places.set(text, [index]);
  }
  return places;
};

const LONGEST_NAME = 40;

/** Names, and numbers as long as those of articles and patients. Descriptions and prices change. */
const namingColumns = (rows: readonly Row[], columns: readonly string[]): readonly string[] =>
  columns.filter((name) => {
    const texts = rows.map((row) => cell(row, name).trim()).filter(Boolean);
    return isMost(texts, isNaming) && isMost(texts, isNew());
  });

const isNaming = (text: string): boolean =>
  text.length <= LONGEST_NAME && (/^\d+$/.test(text) ? text.length >= 5 : /\p{L}/u.test(text));

const isNew = (): ((text: string) => boolean) => {
  const known = new Set<string>();
  return (text) => known.size < known.add(text).size;
};

/** Whether it holds for more than half of them. Lists are long: what the others are is not asked once that is clear. */
const isMost = (texts: readonly string[], holds: (text: string) => boolean): boolean => {
  let [yes, no] = [0, 0];
  for (const text of texts) {
    if (holds(text)) yes++;
    else no++;
    if (yes * 2 > texts.length) return true;
    if (no * 2 >= texts.length) return false;
  }
  return false;
};
