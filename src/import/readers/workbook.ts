import { type CellObject, read, type WorkSheet } from '@e965/xlsx';
import { zipSync } from 'fflate';
import type { ReadingOptions } from '../readingOptions';
import { sheetIndex } from '../sheetNames';
import { systemDateFormat } from './cellFormats';
import { shownRows } from './mergedCells';
import type { Fields, FileContent } from './rows';
import { decodeText } from './text';
import { openXlsx, unpackFiles, type Workbook } from './xlsx';

/** One sheet of a workbook, with its cells as the spreadsheet shows them. */
export const readWorkbook = (bytes: Uint8Array, options: ReadingOptions, locale?: string): FileContent => {
  const { ignoreHeader = false, headerRow } = options;
  const { sheetNames, readSheet } = (isArchive(bytes) && openXlsx(bytes, locale)) || openOther(bytes, locale);
  const importIndex = sheetIndex(sheetNames, options);
  return {
    records: importIndex < 0 ? [] : usedPart(readSheet(importIndex)),
    config: { importIndex, indexNames: sheetNames, ignoreHeader, headerRow },
  };
};

const startsWith = (bytes: Uint8Array, ...start: readonly number[]): boolean =>
  start.every((byte, index) => bytes[index] === byte);

const isArchive = (bytes: Uint8Array): boolean => startsWith(bytes, 0x50, 0x4b);

/** The form of Excel until 2003, and web pages and plain texts that some programs save under the name of a workbook. */
const openOther = (given: Uint8Array, locale?: string): Workbook => {
  const bytes = isArchive(given)
    ? zipSync(
        unpackFiles(given, () => true),
        { level: 0 },
      )
    : given;
  const isBinary = isArchive(bytes) || startsWith(bytes, 0xd0, 0xcf, 0x11, 0xe0) || startsWith(bytes, 0x09);
  const { SheetNames, Sheets } = read(isBinary ? bytes : decodeText(bytes), {
    type: isBinary ? 'array' : 'string',
    dense: true,
    // Tells which rows and columns are hidden.
    cellStyles: true,
    cellHTML: false,
    cellFormula: false,
    // Texts stay texts: "01067" is no number.
    raw: true,
    dateNF: systemDateFormat(locale),
  });
  return { sheetNames: SheetNames, readSheet: (index) => recordsOf(Sheets[SheetNames[index]!]!) };
};

const recordsOf = (sheet: WorkSheet): readonly Fields[] => {
  const rows: (CellObject | undefined)[][] = sheet['!data'] ?? [];
  const used = rows
    .map((row, number) => {
      const isHidden = sheet['!rows']?.[number]?.hidden ?? false;
      return { number, isHidden, fields: Array.from(row, textOf) };
    })
    .filter(({ fields }) => fields.some(Boolean));
  const merges = (sheet['!merges'] ?? []).map(({ s, e }) => ({ top: s.r, bottom: e.r, left: s.c }));
  return shownRows(used, merges).map((fields) =>
    fields.filter((_, column) => !sheet['!cols']?.[column]?.hidden),
  );
};

const textOf = (cell: CellObject | undefined): string => {
  if (!cell || cell.t === 'z') return '';
  // Shown whole, as it was typed: an article number is no 4.00638E+12.
  if (cell.t === 'n' && Number.isInteger(cell.v) && /E\+/.test(cell.w ?? '') && cell.z === 'General')
    return String(cell.v);
  return (cell.w ?? String(cell.v ?? '')).replaceAll('\r\n', '\n').trim();
};

/** From the first column to the last that hold anything, without empty rows. */
const usedPart = (records: readonly Fields[]): readonly Fields[] => {
  const used = records.filter((fields) => fields.some(Boolean));
  const first = Math.min(...new Set(used.map((fields) => fields.findIndex(Boolean))));
  const last = Math.max(...new Set(used.map((fields) => fields.findLastIndex(Boolean))));
  const width = last - first + 1;
  return used.map((fields) => Array.from({ length: width }, (_, index) => fields[first + index] ?? ''));
};
