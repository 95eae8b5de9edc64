import { strictVariableFromString } from '../../model/variableNames';

/** Titles of the columns that are named by a letter, by these names. */
export type ColumnTitles = Readonly<Record<string, string>>;

/** The columns of the file as it was before. */
export interface KnownColumns {
  readonly count: number;
  readonly titles: ColumnTitles;
}

/**
 * What variables the columns are. Titles that are no names, as those in Chinese or Russian, get one by their place, and
 * keep it when columns are inserted or moved: the labels would show what stands beside.
 */
export const columnNames = (
  titles: readonly string[],
  ignoreHeader = false,
  known: KnownColumns = { count: titles.length, titles: {} },
): string[] => {
  const valid = titles.map((title) => (ignoreHeader ? null : strictVariableFromString(title)));
  const lettered = namesByTitle(hasTitles(titles, known) ? known.titles : {});
  // Of "Preis" and "Preis ($)" the first has the name, as it had before the other came.
  const owner = (name: string | null): number => {
    const own = titles.findLastIndex((title) => title.toUpperCase() === name && !lettered.has(title));
    return own < 0 ? valid.lastIndexOf(name) : own;
  };
  // Of columns with one name only one has it, and the others are not lost.
  const names = valid.map((name, index) => (name && owner(name) === index ? name : null));
  for (const [index, title] of titles.entries()) {
    if (names[index] || ignoreHeader) continue;
    names[index] = lettered.get(title)?.shift() ?? null;
  }
  const taken = new Set(names);
  // In a file with as many columns, another title is a new one for the same column.
  if (known.count !== titles.length) for (const name of [...lettered.values()].flat()) taken.add(name);
  return names.map((name, index) => name || freeName(index, taken));
};

/** Without titles, the first row is data and changes from one file to the next. */
export const hasTitles = (titles: readonly string[], known: KnownColumns): boolean => {
  const earlier = Object.values(known.titles);
  return earlier.filter((title) => titles.includes(title)).length * 2 > earlier.length;
};

/** Several columns may have one title. */
const namesByTitle = (titles: ColumnTitles): Map<string, string[]> => {
  const names = new Map<string, string[]>();
  for (const [name, title] of Object.entries(titles)) names.set(title, [...(names.get(title) ?? []), name]);
  return names;
};

const freeName = (from: number, taken: Set<string | null>): string => {
  let index = from;
  while (taken.has(`COL_${columnLetters(index)}`)) index++;
  const name = `COL_${columnLetters(index)}`;
  taken.add(name);
  return name;
};

export const isLettered = (name: string): boolean => /^COL_[A-Z]+$/.test(name);

/** The titles by which such columns are found again. */
export const letteredTitles = (names: readonly string[], titles: readonly string[]): ColumnTitles =>
  Object.fromEntries(
    names.flatMap((name, index) => (isLettered(name) && titles[index] ? [[name, titles[index]]] : [])),
  );

/** The titles of the other columns whose names have no room for all their letters. */
export const wholeTitles = (names: readonly string[], titles: readonly string[]): ColumnTitles =>
  Object.fromEntries(
    names.flatMap((name, index) => {
      const title = titles[index]?.trim() ?? '';
      return !isLettered(name) && /[^\0-\x7f]/.test(title) ? [[name, title]] : [];
    }),
  );

/** A, B, ... Z, AA, AB and so on, as spreadsheets name their columns. */
const columnLetters = (index: number): string => {
  const letter = String.fromCharCode(65 + (index % 26));
  return index < 26 ? letter : columnLetters(Math.floor(index / 26) - 1) + letter;
};
