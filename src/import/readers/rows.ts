import { isEqual } from '../../lib/values';
import type { ImportRecord } from '../../model/records';
import { strictVariableFromString } from '../../model/variableNames';
import type { ReadingOptions } from '../readingOptions';
import type { DayPlace } from './cellFormats';
import {
  type ColumnTitles,
  columnNames,
  hasTitles,
  type KnownColumns,
  letteredTitles,
  wholeTitles,
} from './columnNames';

// The records of a data file become columns, which are variables, and rows, which are labels.

/** The texts of one line. */
export type Fields = readonly string[];

/** What stands in a data file, line by line. It may be read once only. */
export type Records = Iterable<Fields>;

export interface FileContent {
  readonly records: Records;
  /** How the file was read, to be kept with its source. */
  readonly config: ReadingOptions;
  /** For each column, where the day stands in the dates of a workbook; 0 where cells differ. */
  readonly dayPlaces?: readonly (DayPlace | 0)[];
}

export interface DataTable {
  /** The name of each column, in their order. */
  readonly header: readonly string[];
  readonly titles: ColumnTitles;
  readonly wholeTitles: ColumnTitles;
  /** The line below the titles that is no row; empty when there is none. */
  readonly units: Fields;
  /** The fields of each row, by column. There may be fewer or more of them than columns. */
  readonly records: Records;
}

export type DataRows = ImportRecord['data'];

/** Finds the titles, unless the options say where they are, or that every record is data. `known` were the columns. */
export const tableOf = (
  records: Records,
  options: ReadingOptions = {},
  known: readonly string[] = [],
): DataTable => {
  const { ignoreHeader = false, headerRow, columnTitles = {}, titlesInAllLetters = true } = options;
  const columns = { count: known.length, titles: columnTitles };
  const left = withinWidth(records);
  const first: Fields[] = [];
  for (let count = headerRow === undefined ? HEADER_SEARCH : headerRow + 1; count > 0; count--) {
    const { value, done } = left.next();
    if (done) break;
    first.push(value);
  }
  const isTitle = titlesInAllLetters ? isTitleInAnyLetters : isName;
  const earlier = ignoreHeader ? null : knownHeader(first, known, columns, isTitle);
  const headerIndex = headerRow ?? earlier ?? likelyHeader(first, isTitle);
  const titles = first[headerIndex];
  if (!titles) return { header: [], titles: {}, wholeTitles: {}, units: [], records: [] };
  // Whoever has no titles has people there, with their years or numbers.
  const hasHeader =
    !ignoreHeader && (titles.some(isName) || (titles.some(isTitle) && !titles.some(isNumeric)));
  const header = columnNames(titles, ignoreHeader, columns);
  const rows = first.slice(hasHeader ? headerIndex + 1 : 0).filter((fields) => fields.some(Boolean));
  const unitsLine = unitsOf(titles, rows, hasHeader ? options.unitsLine : (options.unitsLine ?? []));
  const hasUnits = unitsLine.length > 0 && isEqual(rows[0], unitsLine);
  return {
    header,
    titles: hasHeader || (!ignoreHeader && !titlesInAllLetters) ? letteredTitles(header, titles) : {},
    wholeTitles: hasHeader ? wholeTitles(header, titles) : {},
    units: unitsLine,
    records: filled(hasUnits ? rows.slice(1) : rows, left),
  };
};

/** Where the day stands in the dates of a column, by its name. */
export const dayPlacesOf = (
  header: readonly string[],
  { dayPlaces = [] }: Pick<FileContent, 'dayPlaces'>,
): Readonly<Record<string, DayPlace>> =>
  Object.fromEntries(
    header.flatMap((name, column) => (dayPlaces[column] ? [[name, dayPlaces[column]]] : [])),
  );

/** As many as spreadsheets have. Each becomes a variable, and millions of them would never be ready. */
const MOST_COLUMNS = 16_384;

function* withinWidth(records: Records): Generator<Fields> {
  for (const fields of records) {
    if (fields.length > MOST_COLUMNS) throw new Error('A line has more than 16,384 columns.');
    yield fields;
  }
}

function* filled(first: Records, left: Iterator<Fields>): Generator<Fields> {
  yield* first;
  for (let next = left.next(); !next.done; next = left.next()) if (next.value.some(Boolean)) yield next.value;
}

/** Titles may stand below a heading, but not far below. */
const HEADER_SEARCH = 11;

type IsTitle = (field: string) => boolean;

const isName: IsTitle = (field) => Boolean(strictVariableFromString(field));

/** What would be a name if it were written in Latin letters. */
const isTitleInAnyLetters: IsTitle = (field) => isName(field) || isName(field.replace(/\p{L}\p{M}*/gu, 'X'));

/** A file that is read again has its titles where they were, whatever its rows hold by now. */
const knownHeader = (
  records: readonly Fields[],
  known: readonly string[],
  columns: KnownColumns,
  isTitle: IsTitle,
): number | null => {
  const named = records.findIndex(
    (fields) => fields.some(isName) && isEqual(columnNames(fields, false, columns), known),
  );
  if (named >= 0) return named;
  const titled = isTitle === isName ? -1 : records.findIndex((fields) => hasTitles(fields, columns));
  return titled < 0 ? null : titled;
};

const filledOf = (fields: Fields = []): number => fields.filter(Boolean).length;

/**
 * The record with the most titles. One above it that may be a label is taken instead: people whose titles are in letters
 * that names can't have would lose all rows down to the first that says "5F".
 */
const likelyHeader = (records: readonly Fields[], isTitle: IsTitle): number => {
  const counts = records.map((fields) => fields.filter(isTitle).length);
  const most = Math.max(0, counts.indexOf(Math.max(...counts)));
  const isHeading = headingTest(records, most);
  const above = records.slice(0, most).findIndex((fields) => fields.some(Boolean) && !isHeading(fields));
  return above < 0 ? most : above;
};

/** Those that were known, unless the list has others by now. Designs that count them as their first row know of none. */
const unitsOf = (titles: Fields, rows: readonly Fields[], known?: Fields): Fields => {
  if (known && (known.length === 0 || isEqual(rows[0], known))) return known;
  const found = unitsBelow(titles, rows);
  return found.length > 0 ? found : (known ?? []);
};

/**
 * The first of the rows, if it has words where all others have numbers, and no name where they have theirs: "kg" and "€"
 * are no article.
 */
const unitsBelow = (titles: Fields, [line = [], ...rows]: readonly Fields[]): Fields => {
  // A title may be merged with the cell below it.
  const units = line.map((field, column) =>
    /^[-–—]*$/.test(field) || field === titles[column] ? '' : field,
  );
  const numeric = new Set(numericColumns([units, ...rows], 0));
  const hasOnlyUnits = units.some(Boolean) && units.every((field, column) => !field || numeric.has(column));
  const isNamed = (fields: Fields) => fields.some((field, column) => /\p{L}/u.test(field) && !units[column]);
  return rows.length > 1 && hasOnlyUnits && rows.every(isNamed) ? line : [];
};

/** Columns that have a word in this record, and numbers in all below it. */
const numericColumns = (records: readonly Fields[], index: number): readonly number[] => {
  const rows = records.slice(index + 1);
  return (records[index] ?? []).flatMap((title, column) => {
    const values = rows.map((fields) => fields[column]).filter(Boolean);
    return /^\D+$/.test(title) && values.length > 0 && values.every(isNumeric) ? [column] : [];
  });
};

/**
 * Tells headings from rows: they fill few columns, end early with "Report:" in them, or have words where all rows below the
 * titles have numbers.
 */
const headingTest = (records: readonly Fields[], titles: number): ((fields: Fields) => boolean) => {
  const width = filledOf(records[titles]);
  const end = endOf(records[titles]);
  const numeric = numericColumns(records, titles);
  return (fields) =>
    filledOf(fields) * 2 <= width ||
    (endOf(fields) < end && fields.some((field) => field.endsWith(':'))) ||
    numeric.some((column) => !isNumeric(fields[column]));
};

const endOf = (fields: Fields = []): number => fields.findLastIndex(Boolean);

const isNumeric = (field = ''): boolean => /^[^\p{L}]*\d[^\p{L}]*$/u.test(field);

/** Rows by column name. Of two columns with one name, the right one counts. Known rows that are the same are taken. */
export const rowsOf = (
  header: readonly string[],
  records: readonly Fields[],
  known: DataRows = [],
): DataRows[number][] => {
  const patterns = new Map<number, Pattern>();
  return records.map((fields, index) => {
    let pattern = patterns.get(fields.length);
    if (!pattern) {
      pattern = patternFor(header, fields.length);
      patterns.set(fields.length, pattern);
    }
    const { names, next, empty } = pattern;
    const same = known[index];
    if (same && !(next in same) && names.every((name, column) => same[name] === fields[column])) return same;
    const row: Record<string, string> = { ...empty };
    for (let column = 0; column < names.length; column++) row[names[column]!] = fields[column]!;
    return row;
  });
};

interface Pattern {
  readonly names: readonly string[];
  /** What a longer row would hold. */
  readonly next: string;
  readonly empty: DataRows[number];
}

const patternFor = (header: readonly string[], count: number): Pattern => {
  const nameOf = (index: number) => header[index] ?? `field${index + 1}`;
  const names = Array.from({ length: count }, (_, index) => nameOf(index));
  // Rows copied from a parsed object take a fifth of the memory of rows that grow field by field.
  const empty = JSON.parse(JSON.stringify(Object.fromEntries(names.map((name) => [name, '']))));
  return { names, next: nameOf(count), empty };
};
