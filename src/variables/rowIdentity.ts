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
  const records = new Set(before);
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

  const whole = sameTexts(before, after, columns, () => true);
  const named = sameTexts(before, after, columns, isNamingIn(before));
  return (index) => {
    if (!(index in before)) return null;
    if (index < head) return index;
    if (index >= tail) return index + added;
    const { earlier, later } = whole(index);
    const now = later[earlier.indexOf(index)];
    if (now !== undefined) return now;
    // A name that stands in several rows tells nothing.
    const namesakes = named(index);
    return namesakes.earlier.length === 1 && namesakes.later.length === 1 ? namesakes.later[0]! : null;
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

/** The rows of both tables that have the same texts, by their indexes. */
interface Group {
  readonly earlier: readonly number[];
  readonly later: readonly number[];
  isAsked?: boolean;
  parts?: ReadonlyMap<string, Group>;
}

const NONE: Group = { earlier: [], later: [] };

/**
 * Gives the rows that have the same texts as one of the earlier table, in the columns that tell rows apart. Somebody
 * waits, and mostly for one row of a long list: it looks no further than the rows that are asked for need it.
 */
const sameTexts = (
  before: readonly Row[],
  after: readonly Row[],
  columns: readonly string[],
  tells: (name: string) => boolean,
): ((index: number) => Group) => {
  let all: Group | null = null;
  let ordered: readonly string[] = [];

  const part = (group: Group, name: string, text: string): Group => {
    const of = (rows: readonly Row[], indexes: readonly number[]) =>
      indexes.filter((index) => cell(rows[index]!, name) === text);
    if (!group.isAsked) {
      group.isAsked = true;
      const later = of(after, group.later);
      return later.length > 0 ? { earlier: of(before, group.earlier), later } : NONE;
    }
    group.parts ??= parts(group, before, after, name);
    return group.parts.get(text)!;
  };

  return (index) => {
    const row = before[index]!;
    if (!all) {
      all = { earlier: before.map((_, place) => place), later: after.map((_, place) => place) };
      // A text that changed is mostly in no row any more, which is clear soonest.
      const stands = (name: string) => Number(cell(after[index] ?? {}, name) === cell(row, name));
      ordered = [...columns].sort((a, b) => stands(a) - stands(b));
    }
    let group = all;
    for (const name of ordered) {
      const text = cell(row, name);
      const isOne = group.earlier.length === 1 && group.later.length === 1;
      if ((isOne && cell(after[group.later[0]!]!, name) === text) || !tells(name)) continue;
      if (isOne) return NONE;
      group = part(group, name, text);
      if (group.later.length === 0) return NONE;
    }
    return columns.some((name) => cell(row, name) && tells(name)) ? group : NONE;
  };
};

const parts = (
  group: Group,
  before: readonly Row[],
  after: readonly Row[],
  name: string,
): ReadonlyMap<string, Group> => {
  const found = new Map<string, { earlier: number[]; later: number[] }>();
  for (const index of group.earlier) {
    const text = cell(before[index]!, name);
    const known = found.get(text);
    if (known) known.earlier.push(index);
    else found.set(text, { earlier: [index], later: [] });
  }
  for (const index of group.later) found.get(cell(after[index]!, name))?.later.push(index);
  return found;
};

const LONGEST_NAME = 40;

/** Tells the columns of names, and of numbers as long as those of articles and patients. Descriptions and prices change. */
const isNamingIn = (rows: readonly Row[]): ((name: string) => boolean) => {
  const known = new Map<string, boolean>();
  return (name) => {
    let isNames = known.get(name);
    if (isNames === undefined) {
      const text = (row: Row) => cell(row, name).trim();
      isNames = isMost(rows, text, isNaming) && isMost(rows, text, isNew());
      known.set(name, isNames);
    }
    return isNames;
  };
};

const isNaming = (text: string): boolean =>
  text.length <= LONGEST_NAME && (/^\d+$/.test(text) ? text.length >= 5 : /\p{L}/u.test(text));

const isNew = (): ((text: string) => boolean) => {
  const known = new Set<string>();
  return (text) => known.size < known.add(text).size;
};

/** Whether it holds for more than half of the texts there are. Lists are long: it stops where that is clear. */
const isMost = (
  rows: readonly Row[],
  textOf: (row: Row) => string,
  holds: (text: string) => boolean,
): boolean => {
  let [yes, no] = [0, 0];
  for (const row of rows) {
    const text = textOf(row);
    if (!text) continue;
    if (holds(text)) yes++;
    else no++;
    if (yes * 2 > rows.length) return true;
    if (no * 2 >= rows.length) return false;
  }
  return yes > no;
};
