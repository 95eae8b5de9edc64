/*
 * Checks the text that a cell's format makes of its value in different locales. The first test
 * goes through a piece of a workbook's styles, as a file would bring it, while the table of cases
 * asks formatsOf directly for a code or a number. The last one expects no misread date in any of
 * the locales.
 */
import { expect, test } from 'vitest';
import { AllLocales } from '../../home/settings/AllLocales';
import { cellFormats, formatsOf } from './cellFormats';
import { misreadDates } from './testing/misreadDates';

const shown = (format: string, locale: string): string => {
  // The cells' styles are, in order, a plain number, the system's own short date and the format
  // under test, whose code is found by its id 164.
  const styles = `<numFmts><numFmt numFmtId="164" formatCode="${format}"/></numFmts>
    <cellXfs count="3"><xf numFmtId="0"/><xf numFmtId="14"/><xf numFmtId="164"/></cellXfs>`;
  // Day 46053 is 31 January 2026, and the half is noon.
  return cellFormats(styles, formatsOf(false, locale))
    .map(({ write }) => write(46_053.5))
    .join(' | ');
};

test('Dates are written as the user of the spreadsheet sees them', () => {
  expect(shown('dd/mm/yyyy;@', 'en-US')).toBe('46053.5 | 1/31/2026 | 31/01/2026');
  // The slashes of the code give way to the separator of the locale, while the order of day and
  // month stays.
  expect(shown('dd/mm/yyyy;@', 'de')).toBe('46053,5 | 31.01.2026 | 31.01.2026');
  expect(shown('d. mmm yyyy h:mm', 'sv')).toBe('46053,5 | 2026-01-31 | 31. jan 2026 12:00');
  // The third style alone, since the first two don't depend on the format.
  const last = (format: string, locale: string) => shown(format, locale).split(' | ')[2];
  expect(last('m/d/yyyy h:mm AM/PM', 'en-US')).toBe('1/31/2026 12:00 PM');
  expect(last('dddd, d. mmmm yyyy', 'de')).toBe('Samstag, 31. Januar 2026');
  // A language named in the code wins over the locale: French here, English for 409 below. F800
  // leaves it to the system.
  expect(last('[$-40C]d mmm yy', 'de')).toBe('31 janv 26');
  expect(last('[$-F800]dddd, mmmm dd, yyyy', 'de')).toBe('Samstag, 31. Januar 2026');
  expect(last('[$-409]mmm-yy', 'de')).toBe('Jan-26');
  expect(last('d mmmm', 'ru')).toBe('31 января');
});

// Dates and times count in days: 0.0005 is 43.2 seconds, and 1.5 is 2160 minutes.
test.each<[format: string | number, value: number | string, locale: string, shown: string]>([
  // Calculated: 2.5 * 1.19, which is a little less than it reads.
  ['0.00', 2.9749999999999996, 'en', '2.98'],
  ['@', 4006381333931, 'en', '4006381333931'],
  ['d-mmm', 'Martin Mayer', 'de', 'Martin Mayer'],
  ['0.00', 'Month', 'en', 'Month'],
  ['"Lot "@', '7b', 'en', 'Lot 7b'],
  ['0;-0;"none"', 0, 'en', 'none'],
  ['[<1]0.0" g";0" kg"', 0.5, 'de', '0,5 g'],
  ['[>=1]0.0" L";0.000" L"', 0.1234, 'en', '0.123 L'],
  // Only a part for negative numbers alone leaves the minus to its writer.
  ['[=0]"";0.00', -5.5, 'en', '-5.50'],
  ['0.00;[Red]0.00', -5.5, 'en', '5.50'],
  ['[=0]"";General', 2.5, 'de', '2,5'],
  ['#,##0.##" kg"', 1234.5678, 'en', '1,234.57 kg'],
  ['#,##0.0##', 1234, 'en', '1,234.0'],
  ['(0) 00-00', 12345, 'en', '(1) 23-45'],
  ['000-000', 12345678, 'en', '12345-678'],
  ['#,##0.00 "€"', 1234567.5, 'en-IN', '12,34,567.50 €'],
  ['[$₹-4009] #,##0.00', 1234567.5, 'ja', '₹ 1,234,567.50'],
  ['# ??/??', -1.25, 'de', '-1  1/4'],
  // Formats that only have a number: each system has its own.
  [14, 46451, 'pl', '05.03.2027'],
  [15, 46451, 'de', '05. Mär 27'],
  [44, 9.9, 'de', '9,90 €'],
  [44, -9.9, 'en-US', '($9.90)'],
  [57, 46451, 'ja', 'R9.3.5'],
  ['[$-411]ggge"年"m"月"d"日"', 46451, 'en', '令和9年3月5日'],
  ['[$-1070409]d/m/yyyy', 46451, 'en', '5/3/2570'],
  ['dd.mm.yyyy', 46451, 'en', '05.03.2027'],
  ['h:mm AM/PM', 0.5, 'en', '12:00 PM'],
  ['mm:ss.0', 0.0005, 'de', '00:43,2'],
  ['[mm]:ss', 1.5, 'en', '2160:00'],
])('%s shows %s as in %s: %s', (format, value, locale, written) => {
  // Spaces with which a format pads its ends don't matter here; those inside do, as in "-1  1/4".
  expect(formatsOf(false, locale)(format).write(value).trim()).toBe(written);
});

test('The date of a cell is read as the same day in every locale', async () => {
  expect(await misreadDates(AllLocales)).toEqual([]);
});
