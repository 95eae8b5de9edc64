import { SSF } from '@e965/xlsx';
import { usableLocale } from '../../lib/locale';
import { localNames } from './dateNames';
import { attribute, tagsOf } from './xml';

// What spreadsheets show of a cell depends on its format. They show dates as the user's system writes them. The locale
// is that in which the program reads dates: with the browser's own, which knows few regions, the day became the month.

/** The locale's short date, as a format of spreadsheets: "dd.mm.yyyy". */
export const systemDateFormat = (locale = ''): string => {
  // In the Spanish of the USA the month comes first, which only spreadsheets know.
  const formatter = new Intl.DateTimeFormat(locale === 'es-US' ? 'en-US' : usableLocale(locale), {
    dateStyle: 'short',
    calendar: 'gregory',
    numberingSystem: 'latn',
  });
  const letters: Readonly<Record<string, string>> = { day: 'd', month: 'm' };
  return formatter
    .formatToParts(new Date(2003, 1, 1))
    .map(({ type, value }) => {
      if (type === 'year') return 'yyyy';
      const letter = letters[type];
      return letter ? letter.repeat(value.length) : `"${value.replace('\u200f', '')}"`;
    })
    .join('');
};

/** Writes a cell's value as the spreadsheet shows it. */
export type CellFormat = (value: number | string) => string;

/** Whole numbers are shown whole: an article number is no 4.00638E+12. */
const general: CellFormat = (value) =>
  typeof value === 'string' || (Number.isInteger(value) && Math.abs(value) < 1e15)
    ? String(value)
    : SSF.format('General', value);

const DATE = 14;
const DATE_AND_TIME = 22;

/** The format of each style that cells refer to by number. */
export const cellFormats = (styles: string, isFrom1904: boolean, given = ''): CellFormat[] => {
  const locale = usableLocale(given);
  const date = systemDateFormat(locale);
  const own = tagsOf(styles, 'numFmt').map((tag): [number, string] => [
    Number(attribute(tag, 'numFmtId')),
    withDateSeparators(attribute(tag, 'formatCode') ?? 'General', date),
  ]);
  const known = new Map([[0, 'General'], [DATE, date], [DATE_AND_TIME, `${date} h:mm`], ...own]);
  const [, cellStyles = ''] = /<(?:\w+:)?cellXfs[\s>](.*?)<\/(?:\w+:)?cellXfs>/s.exec(styles) ?? [];
  return tagsOf(cellStyles, 'xf').map((tag) => {
    const id = Number(attribute(tag, 'numFmtId'));
    return formatFor(known.get(id) ?? id, isFrom1904, locale);
  });
};

/** A slash in a date stands for the system's own sign; a point is only a point. */
const withDateSeparators = (format: string, date: string): string => {
  const [separator = '/'] = /"[^"]*"/.exec(date) ?? [];
  return format.replace(/(?<!am)(?<=[dmy])[./](?!0)/gi, (sign) => (sign === '/' ? separator : '"."'));
};

const formatFor = (format: string | number, isFrom1904: boolean, locale?: string): CellFormat => {
  if (format === 'General') return general;
  if (/\[\$-(?:F800|x-sysdate)\]/i.test(String(format))) return systemLongDate(isFrom1904, locale);
  const inItsLanguage = localNames(format, locale);
  return (value) => {
    try {
      return inItsLanguage(SSF.format(format, value, { date1904: isFrom1904 }));
    } catch {
      // One that only other programs understand.
      return general(value);
    }
  };
};

const systemLongDate = (isFrom1904: boolean, locale?: string): CellFormat => {
  const formatter = new Intl.DateTimeFormat(locale, { dateStyle: 'full' });
  return (value) => {
    const date = typeof value === 'number' ? SSF.parse_date_code(value, { date1904: isFrom1904 }) : null;
    return date ? formatter.format(new Date(date.y, date.m - 1, date.d)) : general(value);
  };
};
