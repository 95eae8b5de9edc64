import { columnNames } from './columnNames';
import { splitCsv } from './csv';

/** Long enough for a heading, the titles and a row. */
const BEGINNING = 100_000;

/**
 * What stands between the fields of a text. Spreadsheets write semicolons where the comma belongs to the numbers, and
 * some lists have tabs. `known` are the columns that the design has from the file.
 */
export const separatorOf = (text: string, known: readonly string[] = []): string => {
  const beginning = text.slice(0, BEGINNING);
  const found = [';', '\t'].find((sign) => isSeparator(beginning, sign)) ?? ',';
  // Some designs know such a list as one column, and print it so.
  return found !== ',' && known.length === 1 && isOneColumn(beginning, known[0]!) ? ',' : found;
};

const isSeparator = (beginning: string, sign: string): boolean => {
  const { titles, above } = titlesIn(beginning, sign);
  const count = (wanted: string) => titles.split(wanted).length - 1;
  const signs = count(sign);
  const commas = count(',');
  // A title such as "Price, net" has a comma of its own, and a heading may have a tab.
  return (
    signs > commas &&
    ((commas === 0 && sign === ';') || signs === rowBelow(beginning, sign, above).length - 1)
  );
};

/** The line with the titles, without what stands in quotes, and how many lines stand above it. */
const titlesIn = (beginning: string, sign: string): { readonly titles: string; readonly above: number } => {
  const lines = beginning
    .replace(/"[^"]*"/g, '')
    .trimStart()
    .split(/\r\n|\n|\r/);
  const [first = '', second = 'x'] = lines;
  // A heading has an empty line below it. What stands there may also be a text with a semicolon.
  const below = lines.slice(1).find((line) => line.trim()) ?? '';
  const isHeading = !/[;,\t]/.test(first) && !second.trim() && new RegExp(`${sign}(?! )`).test(below);
  return isHeading ? { titles: below, above: 1 } : { titles: first, above: 0 };
};

/** The first row below the titles; an address may have several lines. */
const rowBelow = (text: string, separator: string, above: number): readonly string[] => {
  let left = above + 1;
  for (const record of splitCsv(text, separator)) if (record.some(Boolean) && left-- === 0) return record;
  return [];
};

const isOneColumn = (beginning: string, known: string): boolean => {
  for (const record of splitCsv(beginning))
    if (record.some(Boolean)) return record.length === 1 && columnNames(record)[0] === known;
  return false;
};
