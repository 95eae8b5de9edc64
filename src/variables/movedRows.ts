import type { ImportRecord } from '../model/records';

// Rows have no names of their own: a list is sorted, gets rows and columns, and the third one is another article. What
// stands in a row tells which one it is.

export type Table = Pick<ImportRecord, 'header' | 'data'>;
type Rows = ImportRecord['data'];
type Row = Rows[number];
type Columns = readonly string[];

/** The shown row, the chosen ones and what was typed over them ask about the same two tables. */
const known = new WeakMap<Rows, WeakMap<Rows, Int32Array>>();

/** Where each row of the earlier table stands in the later one; -1 for one that is gone. */
export const movedRows = (earlier: Table, later: Table): Int32Array => {
  const answers = known.get(earlier.data) ?? new WeakMap<Rows, Int32Array>();
  const places = answers.get(later.data) ?? compare(earlier, later);
  known.set(earlier.data, answers.set(later.data, places));
  return places;
};

const compare = (earlier: Table, later: Table): Int32Array => {
  const [before, after] = [earlier.data, later.data];
  const places = new Int32Array(before.length).fill(-1);
  const isTaken = new Uint8Array(after.length);
  let open = Math.min(before.length, after.length);
  const take = (row: number, place = -1): boolean => {
    if (places[row] !== -1 || isTaken[place] !== 0) return false;
    places[row] = place;
    isTaken[place] = 1;
    open--;
    return true;
  };
  const eachOpen = (look: (row: Row, index: number) => void): void =>
    before.forEach((row, index) => {
      if (open > 0 && places[index] === -1) look(row, index);
    });

  const columns = comparedColumns(earlier, later);
  const records = placesOfRecords(before, after);
  if (records) eachOpen((row, index) => take(index, records.get(row)));
  else {
    // Most lists change in few places, and reading on from both ends is soonest done.
    const takeSame = (row: number, place: number) =>
      isSame(before[row], after[place], columns) && take(row, place);
    const added = after.length - before.length;
    let [head, tail] = [0, before.length - 1];
    while (takeSame(head, head)) head++;
    while (takeSame(tail, tail + added)) tail--;
  }

  if (open === 0 || columns.length === 0) return places;
  const lines = new Map<string, number[]>();
  for (let place = after.length - 1; place >= 0; place--) {
    if (isTaken[place]) continue;
    const line = textOf(after[place]!, columns);
    const equal = lines.get(line);
    if (equal) equal.push(place);
    else lines.set(line, [place]);
  }
  eachOpen((row, index) => take(index, lines.get(textOf(row, columns))?.pop()));

  for (const naming of open > 0 ? namingColumns(before, columns) : []) {
    const wanted = new Set<string>();
    eachOpen((row) => wanted.add(textOf(row, naming)));
    const now = singles(after, naming, wanted);
    for (const [name, row] of singles(before, naming, wanted)) take(row, now.get(name));
  }

  let moved = 0;
  for (let row = 0; row < before.length && open > 0; row++) {
    if (places[row] === -1 && isNearly(before[row]!, after[row + moved], columns)) take(row, row + moved);
    if (places[row] !== -1) moved = places[row]! - row;
  }
  return places;
};

const cell = (row: Row, name: string): string => {
  const text: unknown = row[name];
  if (typeof text === 'string') return text;
  return Object.hasOwn(row, name) ? String(text ?? '') : '';
};

const textOf = (row: Row, columns: Columns): string => columns.map((name) => cell(row, name)).join('\0');

const isSame = (before: Row | undefined, after: Row | undefined, columns: Columns): boolean => {
  if (!before || !after) return false;
  return (
    before === after ||
    (columns.length > 0 && columns.every((name) => cell(before, name) === cell(after, name)))
  );
};

/** An edited table keeps its records, which tell one of two equal rows from the other. Null for one that was read. */
const placesOfRecords = (before: Rows, after: Rows): ReadonlyMap<Row, number> | null => {
  const records = new Set(before);
  const isEdited = after.some((row, index) => row !== before[index] && records.has(row));
  return isEdited ? new Map(after.map((row, index) => [row, index])) : null;
};

/** The columns of both tables, but for those that only count the rows: a new first row changes all their numbers. */
const comparedColumns = (earlier: Table, later: Table): Columns => {
  const inBoth = new Set(later.header);
  return earlier.header.filter(
    (name) => inBoth.has(name) && !(counts(earlier.data, name) && counts(later.data, name)),
  );
};

const counts = (rows: Rows, name: string): boolean =>
  rows.length > 1 && rows.every((row, index) => cell(row, name) === String(index + 1));

/** Where these names stand. One that several rows have tells nothing. */
const singles = (rows: Rows, columns: Columns, wanted: ReadonlySet<string>): ReadonlyMap<string, number> => {
  const found = new Map<string, number>();
  const several = new Set<string>();
  rows.forEach((row, index) => {
    const name = textOf(row, columns);
    if (!wanted.has(name) || !/[^\0]/.test(name)) return;
    if (found.has(name)) several.add(name);
    found.set(name, index);
  });
  for (const name of several) found.delete(name);
  return found;
};

const MOST_LOOKED_AT = 1000;

/** No mere price, amount or date. */
const TEXT = /\p{L}|\d{5}|#\d/u;
const CODE = /^((?=.*(\d{5}|#\d))[\d#-]+|(?=.*\d)(?=.*\p{L})\S{5,})$/u;
const WORDS = /(?<![\p{L}\p{M}\d])[\p{L}\p{M}]+(?![\p{L}\p{M}\d])/gu;

/**
 * The columns that tell what a row is called: first all texts, then those whose words differ from row to row, with the
 * numbers of articles and orders before them. Lots and states change.
 */
const namingColumns = (rows: Rows, columns: Columns): readonly Columns[] => {
  const step = Math.ceil(rows.length / MOST_LOOKED_AT);
  const some = rows.filter((_, index) => index % step === 0);
  const isMostly = (name: string, pattern: RegExp) => {
    const texts = some.map((row) => cell(row, name).trim()).filter(Boolean);
    return texts.filter((text) => pattern.test(text)).length * 2 > texts.length;
  };
  const differs = (name: string) => {
    const { size } = new Set(some.flatMap((row) => cell(row, name).match(WORDS)?.join(' ') ?? []));
    return size === some.length || size ** 2 > some.length * 2;
  };
  const texts = columns.filter((name) => isMostly(name, TEXT));
  const first = texts.findIndex(differs);
  const names = texts.filter((name, index) => (index < first ? isMostly(name, CODE) : differs(name)));
  return [texts, names].filter(({ length }) => length > 0);
};

/** Whether a row in the same place is still the same: one price or amount is new there, or a word was put right. */
const isNearly = (before: Row, after: Row | undefined, columns: Columns): boolean => {
  if (!after) return false;
  const [changed, ...others] = columns.filter((name) => cell(before, name) !== cell(after, name));
  if (!changed || others.length > 0) return false;
  const [earlier, later] = [cell(before, changed), cell(after, changed)];
  if (!TEXT.test(earlier + later)) return columns.length > 1;
  const [words, wordsNow] = [earlier, later].map((text) => text.toLowerCase().split(/[\s\p{P}]+/u));
  return (
    words!.length === wordsNow!.length && words!.every((word, index) => isPutRight(word, wordsNow![index]!))
  );
};

const isPutRight = (word: string, now: string): boolean => {
  if (word === now) return true;
  const shorter = Math.min(word.length, now.length);
  let [head, tail] = [0, 0];
  while (head < shorter && word[head] === now[head]) head++;
  while (tail < shorter - head && word.at(-1 - tail) === now.at(-1 - tail)) tail++;
  const kept = head + tail;
  return kept >= 3 && Math.max(word.length, now.length) - kept <= 2 && !/\d/.test(word + now);
};
