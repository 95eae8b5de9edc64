import type { ImportRecord } from '../model/records';
import { columnOfPlainTitle } from '../model/variableNames';
import { isLettered } from './readers/columnNames';
import type { ReadingOptions } from './readingOptions';

// What the columns are called in the list itself.

type Source = Pick<ImportRecord, 'header' | 'dataSource'>;

const optionsOf = ({ dataSource }: Source): ReadingOptions => dataSource?.config ?? {};

/** Whether a line of the list names its columns, and is no row. */
export const hasTitleLine = (source: Source): boolean => {
  const { ignoreHeader = false } = optionsOf(source);
  return !ignoreHeader && !(source.header.every(isLettered) && Object.keys(titlesOf(source)).length === 0);
};

/** The title of a column whose name doesn't say it, such as "Цена" for COL_B and "Preço" for PREO. */
export const columnTitle = (source: Source, name: string): string | undefined =>
  titlesOf(source)[name] ?? optionsOf(source).wholeTitles?.[name];

/** The name of the column with this title; none where several have it. */
export const columnWithTitle = (source: Source, title: string): string | undefined => {
  const plain = (text = '') => text.normalize('NFC').trim().toLowerCase();
  const found = source.header.filter((name) => plain(columnTitle(source, name)) === plain(title));
  if (title && found.length > 0) return found.length === 1 ? found[0] : undefined;
  return columnOfPlainTitle(
    title,
    source.header.filter((name) => !columnTitle(source, name)),
  );
};

/** Name and title, as in "COL_B · Цена". */
export const columnHeading = (source: Source, name: string): string =>
  [name, columnTitle(source, name)].filter(Boolean).join(' · ');

/** Older designs have the titles as their first row. */
const titlesOf = (source: Source): Readonly<Record<string, string>> => {
  const { titlesInAllLetters, columnTitles = {} } = optionsOf(source);
  return titlesInAllLetters || !source.header.every(isLettered) ? columnTitles : {};
};
