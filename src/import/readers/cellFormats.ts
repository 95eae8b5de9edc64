import { SSF } from '@e965/xlsx';
import { dateWriter } from './dateFormat';
import { numberWriter, withQuotedTexts, writeGeneral } from './numberFormat';
import { type SystemFormats, systemFormats } from './systemFormats';
import { attribute, tagsOf } from './xml';

// What spreadsheets show of a cell depends on its format, and on the system that they run on. The library writes as
// Americans do.

export interface CellFormat {
  /** Writes a cell's value as the spreadsheet shows it. */
  readonly write: (value: number | string) => string;
  readonly isDate: boolean;
  /** Which number of its dates is the day, as in 31/1/2027 or 1/31/2027; null where they have other forms. */
  readonly dayPlace: DayPlace;
}

export type DayPlace = 1 | 3 | null;

/** Finds the format of a code, or of a number that stands for one. */
export type FindFormat = (format: string | number) => CellFormat;

export const formatsOf = (isFrom1904: boolean, locale?: string): FindFormat => {
  const system = systemFormats(locale);
  const known = new Map<string | number, CellFormat>();
  return (format) => {
    const found = known.get(format) ?? cellFormat(format, isFrom1904, system);
    known.set(format, found);
    return found;
  };
};

/** The format of each style that cells refer to by number. */
export const cellFormats = (styles: string, find: FindFormat): CellFormat[] => {
  const own = new Map(
    tagsOf(styles, 'numFmt').map((tag) => [attribute(tag, 'numFmtId'), attribute(tag, 'formatCode')]),
  );
  const [, cellStyles = ''] = /<(?:\w+:)?cellXfs[\s>](.*?)<\/(?:\w+:)?cellXfs>/s.exec(styles) ?? [];
  return tagsOf(cellStyles, 'xf').map((tag) => {
    const id = attribute(tag, 'numFmtId');
    return find(own.get(id) ?? Number(id));
  });
};

const cellFormat = (format: string | number, isFrom1904: boolean, system: SystemFormats): CellFormat => {
  const code = typeof format === 'string' ? format : (system.codes[format] ?? 'General');
  const isDate = SSF.is_date(code);
  const write = isDate ? dateWriter(code, system.signs, isFrom1904) : numberWriter(code, system.signs);
  // Formats of numbers and dates are for those: "Martin" is no March.
  const isForTexts = code !== '@' && /@|;.*;.*;/s.test(code);
  return {
    isDate,
    dayPlace: isDate ? dayPlaceIn(code) : null,
    write: (value) => {
      if (typeof value === 'string' && !isForTexts) return value;
      try {
        return typeof value === 'string' ? SSF.format(code, value) : write(value);
      } catch {
        // One that only other programs understand.
        return typeof value === 'string' ? value : writeGeneral(value, system.signs);
      }
    },
  };
};

const dayPlaceIn = (code: string): DayPlace => {
  const order = withQuotedTexts(code).replace(/"[^"]*"|;.*|[^dmy]/gis, '');
  if (/^d{1,2}m{1,2}y/i.test(order)) return 1;
  return /^m{1,2}d{1,2}y/i.test(order) ? 3 : null;
};
