import { quotedField } from '../import/readers/csv';
import { isDataFile, isLogFile } from '../lib/dataFiles';
import {
  extensionOf,
  isWindowsAbsolutePath,
  joinPath,
  normalizeWindowsSeparators,
  pathFromFile,
} from '../lib/paths';
import type { Values } from '../lib/values';
import type { PrintLogRecord } from '../model/records';

// The print log's file and its lines in the fixed format.

export const PRINT_LOG_CSV_HEADER = 'DATETIME, DESIGN, COMPUTER, PRINTER, ROW, COPIES, VARIABLES\n';

/** Whether the log gets an ending of its own behind this name. */
export const becomesCsv = (filename: string): boolean => !logNameFault(filename) && !isDataFile(filename);

/** Why a log can't have this name; null when it can, also without an extension. */
export const logNameFault = (filename: string): string | null => {
  if (isSpreadsheet(filename)) return 'Excel spreadsheets are not supported';
  return isDataFile(withExtension(filename)) ? null : 'Please choose a name without \\, / and :';
};

/** The log's path; null when its folder or its name can't be used. */
export const printLogPath = (
  { path: folder, filename }: Pick<PrintLogRecord, 'path' | 'filename'>,
  { platform, design }: { readonly platform: string; readonly design: string },
): string | null => {
  if (!folder || !filename) return null;
  if (platform !== 'Win' && isWindowsAbsolutePath(folder)) {
    console.warn(`printLog: Windows absolute path cannot be used on this platform: ${folder}`);
    return null;
  }
  if (isSpreadsheet(filename)) {
    console.error('printLog unsupported xls extension');
    return null;
  }
  const path = pathFromFile(design, joinPath(normalizeWindowsSeparators(folder), withExtension(filename)));
  if (!path || !isLogFile(withExtension(filename))) {
    console.error(`printLog: nothing is logged to ${filename} in ${folder}`);
    return null;
  }
  return path;
};

/** Designs whose log has its ending in capitals have printed all along. */
const isSpreadsheet = (filename: string): boolean => /\.[^.]*xls[^.]*$/.test(filename);

/** "Prints 2027.01" and "log.v2" are names without one. */
const withExtension = (filename: string): string => (isDataFile(filename) ? filename : `${filename}.csv`);

/** What a new log of the fixed format begins with. */
export const logFileStart = (path: string): string =>
  ['.csv', '.txt'].includes(extensionOf(path)) ? PRINT_LOG_CSV_HEADER : '';

/** A job's line, from what the print log tells of it. */
export const fixedLogLine = (context: Values): string => {
  const { date, design, computer, printer, row, copies, variables } = context;
  const held = Object.entries(variables as Values)
    .filter(([, value]) => (value ?? null) !== null)
    .map(([name, value]) => [name, typeof value === 'string' ? inOneLine(value) : value]);
  return arrayToCSV([date, design, computer, printer, row, copies, JSON.stringify(Object.fromEntries(held))]);
};

const inOneLine = (text: string): string => text.replace(/(?:\s|&nbsp;)+/g, ' ');

export const arrayToCSV = (cells: readonly unknown[]): string => cells.map(sanitizeCSVCell).join(',');

/** A cell of one line; nothing at all for an empty one. */
export const sanitizeCSVCell = (cell: unknown): string => {
  const text = String(cell ?? '');
  return text && quotedField(inOneLine(text));
};
