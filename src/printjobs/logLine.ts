import { extensionOf, joinPath } from '../lib/paths';
import { isProgramFile } from '../lib/programFiles';
import type { Values } from '../lib/values';
import type { PrintLogRecord } from '../model/records';

// The print log's file and its lines in the fixed format.

export const PRINT_LOG_CSV_HEADER = 'DATETIME, DESIGN, COMPUTER, PRINTER, ROW, COPIES, VARIABLES\n';

/** The log's path; null when its folder or its name can't be used. */
export const printLogPath = (
  { path: folder, filename }: Pick<PrintLogRecord, 'path' | 'filename'>,
  platform: string,
): string | null => {
  if (!folder || !filename) return null;
  if (platform !== 'Win' && isWindowsAbsolutePath(folder)) {
    console.warn(`printLog: Windows absolute path cannot be used on this platform: ${folder}`);
    return null;
  }
  const extension = extensionOf(filename);
  if (extension.includes('xls')) {
    console.error('printLog unsupported xls extension');
    return null;
  }
  // A design from someone else could place a program where the system starts it.
  if (isProgramFile(filename)) {
    console.error(`printLog: ${filename} would be a program`);
    return null;
  }
  return joinPath(normalizeWindowsSeparators(folder), extension ? filename : `${filename}.csv`);
};

/** What a new log of the fixed format begins with. */
export const logFileStart = (path: string): string =>
  ['.csv', '.txt'].includes(extensionOf(path).toLowerCase()) ? PRINT_LOG_CSV_HEADER : '';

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
  return text && `"${inOneLine(text).replaceAll('"', '""')}"`;
};

export const isWindowsAbsolutePath = (path: string): boolean => /^(?:[a-zA-Z]:[\\/]|\\\\[^\\])/.test(path);

export const normalizeWindowsSeparators = (path: string): string => path.replaceAll('\\', '/');
