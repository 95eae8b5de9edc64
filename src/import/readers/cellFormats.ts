import { SSF } from '@e965/xlsx';
import { writtenAlike } from '../../lib/locale';
import { dateWriter } from './dateFormat';
import { isDateSection, readFormatCode, type Section, sectionFor } from './formatCode';
import { numberWriter } from './numberFormat';
import { type SystemFormats, systemFormats } from './systemFormats';
import { attribute, tagsOf } from './xml';

// What spreadsheets show of a cell depends on its format, and on the system that they run on.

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
  const sections = readFormatCode(code);
  const writers = new Map(
    sections.map((section) => [section, sectionWriter(section, code, isFrom1904, system)] as const),
  );
  const general = generalWriter(system);
  return {
    isDate: isDateSection(sections[0]!),
    dayPlace: dayPlaceIn(sections[0]!),
    write: (value) => {
      if (typeof value === 'string') return writeText(value, sections);
      const { section, isSigned } = sectionFor(sections, value);
      const text = writers.get(section)!(isDateSection(section) ? value : Math.abs(value));
      if (text === null) return general(value);
      return isSigned ? `-${text}` : text;
    },
  };
};

const dayPlaceIn = ({ parts }: Section): DayPlace => {
  const order = parts.map(({ kind, text }) => (kind === 'date' ? text[0] : '')).join('');
  if (parts.some(({ kind, text }) => kind === 'date' && /^[dm]{3}/.test(text))) return null;
  if (/^dmy/.test(order)) return 1;
  return /^mdy/.test(order) ? 3 : null;
};

/** Formats of numbers and dates are for those: "Martin" is no March. */
const writeText = (text: string, sections: readonly Section[]): string => {
  const section = sections[3] ?? sections.find(({ parts }) => parts.some(isTextPlace));
  return section ? section.parts.map((part) => (isTextPlace(part) ? text : part.text)).join('') : text;
};

const isTextPlace = ({ kind, text }: Section['parts'][number]): boolean => kind === 'sign' && text === '@';

type Writer = (value: number) => string | null;

const sectionWriter = (
  section: Section,
  code: string,
  isFrom1904: boolean,
  { signs }: SystemFormats,
): Writer => {
  const { parts, language = '' } = section;
  const tables = signs.locale && writtenAlike(signs.locale);
  // Another language has other names.
  if (/^(F800|x-sysdate)$/i.test(language) && tables === signs.locale)
    return systemWriter({ dateStyle: 'full' }, isFrom1904, tables);
  if (/^(F400|x-systime)$/i.test(language)) return systemWriter({ timeStyle: 'medium' }, isFrom1904, tables);
  if (isDateSection(section)) return dateWriter(section, signs, isFrom1904);
  if (parts.some(({ kind, text }) => kind === 'sign' && text === '/')) return fractionWriter(code);
  if (parts.some(({ kind }) => kind === 'digit')) return numberWriter(section, signs);
  const general = generalWriter({ signs });
  return (value) =>
    parts.map((part) => (part.kind === 'general' || isTextPlace(part) ? general(value) : part.text)).join('');
};

/** Whole numbers are shown whole: an article number is no 4.00638E+12. */
const generalWriter =
  ({ signs }: Pick<SystemFormats, 'signs'>) =>
  (value: number): string =>
    Number.isInteger(value) && Math.abs(value) < 1e15
      ? String(value)
      : SSF.format('General', value).replace('.', signs.decimal);

const fractionWriter =
  (code: string): Writer =>
  (value) => {
    try {
      return SSF.format(code, value);
    } catch {
      // One that only other programs understand.
      return null;
    }
  };

const systemWriter = (
  style: Intl.DateTimeFormatOptions,
  isFrom1904: boolean,
  locale: string | undefined,
): Writer => {
  const formatter = new Intl.DateTimeFormat(locale, {
    ...style,
    calendar: 'gregory',
    numberingSystem: 'latn',
  });
  return (value) => {
    const date = SSF.parse_date_code(value, { date1904: isFrom1904 });
    return date && formatter.format(new Date(date.y, date.m - 1, date.d, date.H, date.M, date.S));
  };
};
