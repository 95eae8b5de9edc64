import type { ReadingOptions } from '../readingOptions';
import { SheetGone } from '../sheetNames';
import { splitCsv } from './csv';
import type { FileContent } from './rows';
import { decodeText } from './text';
import { readCards } from './vcard';

/** Begins the message of a failure after which the user should choose another file. */
export const ERROR_SHOW_IMPORT_FILE_DIALOG = 'ERROR_SHOW_IMPORT_FILE_DIALOG';
export const ERROR_NO_DATA = 'ERROR_NO_DATA';

/**
 * Reads a data file by the ending of its name. `known` are the columns that the design has from it, `locale` is the one
 * in which dates are written.
 */
export const readRecords = async (
  path: string,
  bytes: Uint8Array,
  given: ReadingOptions,
  known: readonly string[] = [],
  locale?: string,
): Promise<FileContent> => {
  const ending = path.slice(path.lastIndexOf('.') + 1).toLowerCase();
  if (ending.includes('xls')) return readSheet(bytes, given, locale);
  const { indexNames: _, delimeter, isDelimeterFound = false, ...options } = given;
  const text = decodeText(bytes);
  if (ending === 'vcf') return { records: readCards(text), config: options };
  if (delimeter && !isDelimeterFound)
    return { records: splitCsv(text, delimeter), config: { ...options, delimeter } };
  // A design that knows such a file as one column keeps that.
  const found = known.length === 1 ? ',' : separatorOf(text);
  if (found === ',') return { records: splitCsv(text), config: options };
  return { records: splitCsv(text, found), config: { ...options, delimeter: found, isDelimeterFound: true } };
};

/** Spreadsheets write semicolons where the comma belongs to the numbers, and some lists have tabs. */
const separatorOf = (text: string): string => {
  const beginning = text.slice(0, BEGINNING);
  const [titles = ''] = /\S.*/.exec(beginning) ?? [];
  const count = (sign: string) => titles.replace(/"[^"]*"/g, '').split(sign).length - 1;
  const commas = count(',');
  const isSeparator = (sign: string) => {
    const signs = count(sign);
    // A title such as "Price, net" has a comma of its own, and a heading may have a tab.
    return (
      signs > commas && ((commas === 0 && sign === ';') || signs === firstRow(beginning, sign).length - 1)
    );
  };
  return [';', '\t'].find(isSeparator) ?? ',';
};

/** Long enough for the titles and a row. */
const BEGINNING = 100_000;

/** What stands below the titles; an address may have several lines. */
const firstRow = (text: string, separator: string): readonly string[] => {
  let isBelow = false;
  for (const record of splitCsv(text, separator)) {
    if (!record.some(Boolean)) continue;
    if (isBelow) return record;
    isBelow = true;
  }
  return [];
};

const readSheet = async (
  bytes: Uint8Array,
  options: ReadingOptions,
  locale?: string,
): Promise<FileContent> => {
  // Takes longer to load than most files take to read.
  const { readWorkbook } = await import('./workbook');
  try {
    return readWorkbook(bytes, options, locale);
  } catch (error) {
    if (error instanceof SheetGone) throw new Error(`${ERROR_SHOW_IMPORT_FILE_DIALOG} ${error.message}`);
    throw new Error(
      `${ERROR_SHOW_IMPORT_FILE_DIALOG} There is something wrong with this XLSX file. Consider copy/pasting the data into a new spreadsheet file. Details: ${(error as Error).message}`,
    );
  }
};
