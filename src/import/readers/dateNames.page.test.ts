/*
 * Loads the names of one language, then writes the same serial number through a cell format and
 * compares the text letter by letter.
 */
import { expect, test } from 'vitest';
import { AllLocales } from '../../home/settings/AllLocales';
import { formatsOf } from './cellFormats';
import { loadNames } from './dateNames';
import { misreadDates } from './testing/misreadDates';

test.each([
  ['is-IS', 'd. mmmm yyyy', '4. janúar 2027'],
  ['is-IS', '[$-F800]dddd, d. mmmm yyyy', 'mánudagur, 4. janúar 2027'],
  ['mk-MK', 'd mmm yyyy', '4 јан 2027'],
  ['be-BY', 'd mmmm', '4 студзеня'],
  ['de-DE', 'd. mmmm yyyy', '4. Januar 2027'],
])(
  'In %s, a cell with the format %s holds %s, also where the browser lacks the names',
  async (locale, format, text) => {
    await loadNames(locale);
    // Serial 46391 is 4 January 2027, a Monday. Behind a day the month takes its other form, as in
    // "4 студзеня".
    expect(formatsOf(false, locale)(format).write(46391)).toBe(text);
  },
);

test('The date of a cell is read as the same day in every locale of the browser, too', async () => {
  expect(await misreadDates(AllLocales)).toEqual([]);
});
