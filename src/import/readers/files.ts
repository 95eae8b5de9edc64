import { extensionOf } from '../../lib/paths';
import type { ReadingOptions } from '../readingOptions';
import { SheetGone } from '../sheetNames';
import { splitCsv } from './csv';
import { loadNames } from './dateNames';
import type { FileContent } from './rows';
import { separatorOf } from './separator';
import { decodeText, readText } from './text';
import { readCards } from './vcard';

/** The user should choose another file. */
export class UnreadableFile extends Error {
  constructor(readonly reason: string) {
    super(`ERROR_SHOW_IMPORT_FILE_DIALOG ${reason}`);
  }
}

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
  const ending = extensionOf(path);
  if (ending.includes('xls') && !isPlainText(bytes)) return readSheet(bytes, given, locale);
  const { indexNames: _, delimeter, isDelimeterFound = false, ...kept } = given;
  const { text, ...told } = readText(bytes, locale, given);
  const options = { ...kept, ...told };
  if (ending === '.vcf') return { records: readCards(text), config: options };
  if (delimeter && !isDelimeterFound)
    return { records: splitCsv(text, delimeter), config: { ...options, delimeter } };
  const found = separatorOf(text, known);
  if (found === ',') return { records: splitCsv(text), config: options };
  return { records: splitCsv(text, found), config: { ...options, delimeter: found, isDelimeterFound: true } };
};

/** Some programs save plain texts under the name of a workbook. Web pages with a table are none. */
const isPlainText = (bytes: Uint8Array): boolean =>
  !/^\s*(?:<|ID;)|[\0-\x08\x0e-\x1a]/.test(decodeText(bytes.subarray(0, 1024)));

const readSheet = async (
  bytes: Uint8Array,
  options: ReadingOptions,
  locale?: string,
): Promise<FileContent> => {
  // Takes longer to load than most files take to read.
  const [{ readWorkbook }] = await Promise.all([import('./workbook'), locale && loadNames(locale)]);
  try {
    return readWorkbook(bytes, options, locale);
  } catch (error) {
    if (error instanceof SheetGone) throw new UnreadableFile(error.message);
    throw new UnreadableFile(
      `There is something wrong with this XLSX file. Consider copy/pasting the data into a new spreadsheet file. Details: ${(error as Error).message}`,
    );
  }
};
