/*
 * Turns a workbook's bytes into the records of one sheet. An archive goes to openXlsx first; where
 * that gives null, and for all other bytes, openOther hands the work to the xlsx library. Both
 * give the sheet names and a readSheet function, so that only the chosen sheet is turned into
 * texts. Hidden rows and columns and merged cells are dealt with while the sheet still has its own
 * row and column numbers, and usedPart trims the blank edges last.
 */
import { type CellObject, read, type WorkSheet } from '@e965/xlsx';
import { zipSync } from 'fflate';
import type { ReadingOptions } from '../readingOptions';
import { sheetIndex } from '../sheetNames';
import { type CellFormat, type DayPlace, type FindFormat, formatsOf } from './cellFormats';
import { loadCodePages } from './codePages';
import { withPlainSigns } from './html';
import { shownRows } from './mergedCells';
import type { FileContent } from './rows';
import { systemDateFormat } from './systemFormats';
import { decodeText } from './text';
import { noteDayPlace, openXlsx, type Sheet, unpackFiles, type Workbook } from './xlsx';

/** One sheet of a workbook, with its cells as the spreadsheet shows them. */
export const readWorkbook = (bytes: Uint8Array, options: ReadingOptions, locale?: string): FileContent => {
  const { ignoreHeader = false, headerRow } = options;
  const { sheetNames, readSheet } = (isArchive(bytes) && openXlsx(bytes, locale)) || openOther(bytes, locale);
  const importIndex = sheetIndex(sheetNames, options);
  // The index is -1 for a workbook without sheets, which gives no records. When the chosen sheet
  // is gone, sheetIndex throws before this.
  return {
    ...(importIndex < 0 ? { records: [] } : usedPart(readSheet(importIndex))),
    config: { importIndex, indexNames: sheetNames, ignoreHeader, headerRow },
  };
};

const startsWith = (bytes: Uint8Array, ...start: readonly number[]): boolean =>
  start.every((byte, index) => bytes[index] === byte);

const isArchive = (bytes: Uint8Array): boolean => startsWith(bytes, 0x50, 0x4b);

/** The form of Excel until 2003, and web pages that some programs save under the name of a workbook. */
const openOther = (given: Uint8Array, locale?: string): Workbook => {
  // unpackFiles limits the total size before the library sees the archive. Level 0 stores the
  // files without compressing them again.
  const bytes = isArchive(given)
    ? zipSync(
        unpackFiles(given, () => true),
        { level: 0 },
      )
    : given;
  const isBinary = isArchive(bytes) || startsWith(bytes, 0xd0, 0xcf, 0x11, 0xe0) || startsWith(bytes, 0x09);
  loadCodePages();
  const { SheetNames, Sheets, Workbook } = read(
    isBinary ? bytes : withPlainSigns(decodeText(bytes, locale)),
    {
      type: isBinary ? 'array' : 'string',
      dense: true,
      // Tells which rows and columns are hidden.
      cellStyles: true,
      cellHTML: false,
      cellFormula: false,
      // Texts stay texts: "01067" is no number.
      raw: true,
      dateNF: systemDateFormat(locale),
    },
  );
  const findFormat = formatsOf(Workbook?.WBProps?.date1904 ?? false, locale);
  return { sheetNames: SheetNames, readSheet: (index) => recordsOf(Sheets[SheetNames[index]!]!, findFormat) };
};

const recordsOf = (sheet: WorkSheet, findFormat: FindFormat): Sheet => {
  const dayPlaces: (DayPlace | 0)[] = [];
  const rows: (CellObject | undefined)[][] = sheet['!data'] ?? [];
  const used = rows
    .map((row, number) => {
      const isHidden = sheet['!rows']?.[number]?.hidden ?? false;
      for (const [column, cell] of row.entries())
        if (cell?.t === 'n') noteDayPlace(dayPlaces, column, formatOf(cell, findFormat)?.dayPlace ?? null);
      // Array.from fills the gaps of a row, so that a field's index stays its column. The row
      // number is kept because blank rows drop out next, while merges count in rows of the sheet.
      return { number, isHidden, fields: Array.from(row, (cell) => textOf(cell, findFormat)) };
    })
    .filter(({ fields }) => fields.some(Boolean));
  const merges = (sheet['!merges'] ?? []).map(({ s, e }) => ({ top: s.r, bottom: e.r, left: s.c }));
  const isShown = (_: unknown, column: number) => !sheet['!cols']?.[column]?.hidden;
  // Hidden columns go after the merges, whose left edge counts them too. Columns without dates are
  // gaps in dayPlaces, and filter skips gaps: without Array.from, later places would slide to the
  // left.
  return {
    rows: shownRows(used, merges).map((fields) => fields.filter(isShown)),
    dayPlaces: Array.from(dayPlaces).filter(isShown),
  };
};

const textOf = (cell: CellObject | undefined, findFormat: FindFormat): string => {
  if (!cell || cell.t === 'z') return '';
  const isPlain = cell.t === 'n' || cell.t === 's';
  // Only numbers and texts go through a format. The others, such as booleans, show the library's
  // own text, or else their bare value.
  const format = isPlain && cell.v !== undefined ? formatOf(cell, findFormat) : null;
  const shown = format ? format.write(cell.v as number | string) : (cell.w ?? String(cell.v ?? ''));
  return shown.replaceAll('\r\n', '\n').trim();
};

/**
 * "m/d/yy" is looked up as 14, but "0.00" goes on as it is.
 */
const formatOf = ({ z: code }: CellObject, findFormat: FindFormat): CellFormat | null =>
  code === undefined ? null : findFormat(systemCodes[code] ?? code);

/** The library gives the American codes of formats that only have a number. */
const systemCodes: Readonly<Record<string, number>> = {
  'm/d/yy': 14,
  'd-mmm-yy': 15,
  'd-mmm': 16,
  'mmm-yy': 17,
  'h:mm': 20,
  'h:mm:ss': 21,
  'm/d/yy h:mm': 22,
};

/** From the first column to the last that hold anything, without empty rows. */
const usedPart = ({ rows, dayPlaces }: Sheet): Pick<FileContent, 'records' | 'dayPlaces'> => {
  const used = rows.filter((fields) => fields.some(Boolean));
  // The Set keeps the arguments few: spreading one for each row of a long sheet could overflow the
  // stack. Filled columns 1 to 2 in one row and 2 to 3 in another give first 1, last 3 and width
  // 3.
  const first = Math.min(...new Set(used.map((fields) => fields.findIndex(Boolean))));
  const last = Math.max(...new Set(used.map((fields) => fields.findLastIndex(Boolean))));
  const width = last - first + 1;
  return {
    records: used.map((fields) => Array.from({ length: width }, (_, index) => fields[first + index] ?? '')),
    dayPlaces: used.length > 0 ? dayPlaces.slice(first) : [],
  };
};
