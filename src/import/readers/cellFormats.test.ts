import { beforeAll, expect, test } from 'vitest';
import { AllLocales } from '../../home/settings/AllLocales';
import { loadDates, parseToDate, setDateLocale } from '../../variables/dates';
import { cellFormats } from './cellFormats';

beforeAll(loadDates);

const shown = (format: string, locale: string): string => {
  const styles = `<numFmts><numFmt numFmtId="164" formatCode="${format}"/></numFmts>
    <cellXfs count="3"><xf numFmtId="0"/><xf numFmtId="14"/><xf numFmtId="164"/></cellXfs>`;
  return cellFormats(styles, false, locale)
    .map((write) => write(46_053.5))
    .join(' | ');
};

test('Dates are written as the user of the spreadsheet sees them', () => {
  expect(shown('dd/mm/yyyy;@', 'en-US')).toBe('46053.5 | 1/31/2026 | 31/01/2026');
  expect(shown('dd/mm/yyyy;@', 'de')).toBe('46053.5 | 31.01.2026 | 31.01.2026');
  expect(shown('d. mmm yyyy h:mm', 'sv')).toBe('46053.5 | 2026-01-31 | 31. jan 2026 12:00');
  const last = (format: string, locale: string) => shown(format, locale).split(' | ')[2];
  expect(last('m/d/yyyy h:mm AM/PM', 'en-US')).toBe('1/31/2026 12:00 PM');
  expect(last('dddd, d. mmmm yyyy', 'de')).toBe('Samstag, 31. Januar 2026');
  expect(last('[$-40C]d mmm yy', 'de')).toBe('31 janv 26');
  expect(last('[$-F800]dddd, mmmm dd, yyyy', 'de')).toBe('Samstag, 31. Januar 2026');
  expect(last('[$-409]mmm-yy', 'de')).toBe('Jan-26');
  expect(last('d mmmm', 'ru')).toBe('31 января');
});

test('The date of a cell is read as the same day in every locale', () => {
  const locales = [...AllLocales.map(({ value }) => value), 'en-DE', 'en-HK', 'es-US', 'zh-Hans-CN'];
  const misread = locales.flatMap((locale) => {
    setDateLocale(locale);
    const styles = '<cellXfs count="2"><xf numFmtId="14"/><xf numFmtId="22"/></cellXfs>';
    const texts = cellFormats(styles, false, locale).map((write) => write(46_480.5));
    return texts.filter((text) => parseToDate(text)?.toDateString() !== 'Sat Apr 03 2027');
  });
  expect(misread).toEqual([]);
});
