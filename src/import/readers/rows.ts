import type { ImportRecord } from '../../model/records';
import { strictVariableFromString } from '../../model/variableNames';
import { splitCsv } from './csv';

// The records of a data file become columns, which are variables, and rows, which are labels.

export interface ParserOptions {
  /** Every record is data, and the columns get generic names. */
  readonly ignoreHeader?: boolean;
  readonly delimeter?: string | null;
  /** Index of the record with the titles; it is looked for when this is absent. */
  readonly headerRow?: number;
}

export interface DataTable {
  /** The name of each column, in their order. */
  readonly header: readonly string[];
  /** The fields of each row, by column. There may be fewer or more of them than columns. */
  readonly records: readonly (readonly string[])[];
}

export type DataRows = ImportRecord['data'];

export const parseCSVString = (text: string, options: ParserOptions = {}): DataTable => {
  const { ignoreHeader = false, delimeter, headerRow } = options;
  const records = splitCsv(text, delimeter ?? ',');
  const headerIndex = headerRow ?? likelyHeader(records);
  const titles = records[headerIndex];
  if (!titles) return { header: [], records: [] };
  const names = titles.map((title) => (ignoreHeader ? null : strictVariableFromString(title)));
  const hasHeader = names.some(Boolean);
  return {
    header: names.map((name, index) => name || genericName(index)),
    records: records.slice(hasHeader ? headerIndex + 1 : 0).filter((fields) => fields.some(Boolean)),
  };
};

/** Titles may stand below a heading, but not far below. */
const HEADER_SEARCH = 11;

/** The record with the most names; the first one of them. */
const likelyHeader = (records: readonly (readonly string[])[]): number => {
  const counts = records
    .slice(0, HEADER_SEARCH)
    .map((fields) => fields.filter((field) => strictVariableFromString(field)).length);
  return Math.max(0, counts.indexOf(Math.max(...counts)));
};

const genericName = (index: number): string => `COL_${columnLetters(index)}`;

/** A, B, ... Z, AA, AB and so on, as spreadsheets name their columns. */
export const columnLetters = (index: number): string => {
  const letter = String.fromCharCode(65 + (index % 26));
  return index < 26 ? letter : columnLetters(Math.floor(index / 26) - 1) + letter;
};

/** Rows by column name. Of two columns with one name, the right one counts. */
export const rowsOf = (
  header: readonly string[],
  records: readonly (readonly string[])[],
): DataRows[number][] => {
  const patterns = new Map<number, Record<string, string>>();
  return records.map((fields) => {
    const names = fields.map((_, index) => header[index] ?? `field${index + 1}`);
    let pattern = patterns.get(fields.length);
    if (!pattern) {
      // Rows copied from a parsed object take a fifth of the memory of rows that grow field by field.
      pattern = JSON.parse(JSON.stringify(Object.fromEntries(names.map((name) => [name, '']))));
      patterns.set(fields.length, pattern!);
    }
    const row = { ...pattern };
    for (const [index, name] of names.entries()) row[name] = fields[index]!;
    return row;
  });
};
