import { type CellObject, read, type WorkBook, type WorkSheet } from '@e965/xlsx';
import { strFromU8, strToU8, unzipSync, type Zippable, zipSync } from 'fflate';
import type { ReadingOptions } from '../readingOptions';
import type { FileContent, Records } from './rows';
import { decodeText } from './text';

/** More than this computer could hold while it is read. */
const MOST_UNPACKED_BYTES = 512 * 1024 * 1024;

/** One sheet of a workbook, with its cells as the spreadsheet shows them. */
export const readWorkbook = (bytes: Uint8Array, options: ReadingOptions): FileContent => {
  const { importIndex: wanted = 0, ignoreHeader = false, headerRow } = options;
  const file = workbookFile(bytes);
  let workbook = readSheet(file, wanted);
  const importIndex = Math.min(wanted, workbook.SheetNames.length - 1);
  if (importIndex !== wanted) workbook = readSheet(file, importIndex);
  const sheet = workbook.Sheets[workbook.SheetNames[importIndex]!];
  return {
    records: sheet ? recordsOf(sheet) : [],
    config: { importIndex, indexNames: workbook.SheetNames, ignoreHeader, headerRow },
  };
};

const readSheet = (file: Uint8Array | string, index: number): WorkBook =>
  read(file, {
    type: typeof file === 'string' ? 'string' : 'array',
    sheets: index,
    dense: true,
    // Tells which rows and columns are hidden.
    cellStyles: true,
    cellHTML: false,
    cellFormula: false,
    raw: true,
  });

/** Some programs save web pages and plain texts under the name of a workbook. */
const workbookFile = (bytes: Uint8Array): Uint8Array | string => {
  const start = strFromU8(bytes.subarray(0, 4), true);
  if (start.startsWith('PK')) return sanitizeXlsx(bytes);
  const isBinary = start === '\xd0\xcf\x11\xe0' || /^\x09[\0\x02\x04\x08]/.test(start);
  return isBinary ? bytes : decodeText(bytes);
};

const WITHOUT_CELLS = /^xl\/(media|embeddings|charts|drawings|pivotCache|externalLinks|printerSettings)\//;

/** The parts of a workbook that hold cells, without compression. Refuses one that would fill the memory. */
const sanitizeXlsx = (bytes: Uint8Array): Uint8Array => {
  let size = 0;
  const parts: Zippable = unzipSync(bytes, {
    filter: ({ name, originalSize }) => {
      if (WITHOUT_CELLS.test(name)) return false;
      size += originalSize;
      if (size > MOST_UNPACKED_BYTES) throw new Error('It holds too much data.');
      return true;
    },
  });
  for (const [name, part] of Object.entries(parts))
    if (/^xl\/worksheets\/sheet\d+\.xml$/i.test(name))
      parts[name] = withUpperCaseReferences(part as Uint8Array);
  return zipSync(parts, { level: 0 });
};

/** Some programs write "a1" for "A1", which the library would not find. */
const withUpperCaseReferences = (sheet: Uint8Array): Uint8Array => {
  const start = strFromU8(sheet.subarray(0, 64 * 1024), true);
  if (!/<c [^>]*\br="[a-z]+\d/.test(start)) return sheet;
  const upperCase = (_: string, before: string, reference: string) => before + reference.toUpperCase();
  return strToU8(strFromU8(sheet, true).replace(/(<c [^>]*\br=")([A-Za-z]+)(?=\d+")/g, upperCase), true);
};

/** The cells that are to be seen, from the first column to the last that hold anything. */
const recordsOf = (sheet: WorkSheet): Records => {
  const rows: (CellObject | undefined)[][] = sheet['!data'] ?? [];
  const records = rows.flatMap((row, index) => {
    const fields = sheet['!rows']?.[index]?.hidden ? [] : Array.from(row ?? [], textOf);
    return fields.some(Boolean) ? [fields] : [];
  });
  const first = Math.min(...new Set(records.map((fields) => fields.findIndex(Boolean))));
  const last = Math.max(...new Set(records.map((fields) => fields.findLastIndex(Boolean))));
  const columns = Array.from({ length: records.length && last - first + 1 }, (_, index) => first + index);
  const shown = columns.filter((column) => !sheet['!cols']?.[column]?.hidden);
  return records.map((fields) => shown.map((column) => fields[column] ?? ''));
};

const textOf = (cell: CellObject | undefined): string => {
  if (!cell || cell.t === 'z') return '';
  // Shown whole, as it was typed: an article number is no 4.00638E+12.
  if (cell.t === 'n' && Number.isInteger(cell.v) && /E\+/.test(cell.w ?? '') && cell.z === 'General')
    return BigInt(cell.v as number).toString();
  return (cell.w ?? String(cell.v ?? '')).replaceAll('\r\n', '\n').trim();
};
