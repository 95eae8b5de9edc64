/*
 * Runs saved sheets through the real readers and checks what comes out, with no reader replaced.
 * The first test takes a file through readRecords and tableOf and compares its first row with the
 * texts in the table below. The second goes on through rowsOf and dayPlacesOf into an import
 * record, from which dateOfRow and readDate get a day. There, the locale that reads the file and
 * the one that later reads the date vary independently.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { AppStateRecord, DataSourceRecord, ImportRecord } from '../../model/records';
import { dateOfRow } from '../../variables/columnDates';
import { loadDates, readDate } from '../../variables/dates';
import { readRecords } from './files';
import { dayPlacesOf, rowsOf, tableOf } from './rows';

// One list as LibreOffice Calc saves it on systems of three languages, with what its own window shows of each cell.

const locales = ['en-US', 'de-DE', 'pl-PL'];

/**
 * Entries stand in the order of the columns in the files, since the test pairs them by index. The
 * texts after each title follow the order of `locales`.
 */
const cells: readonly (readonly [title: string, ...shown: readonly string[]])[] = [
  ['Article', '4006381333931', '4006381333931', '4006381333931'],
  ['Number', '4006381333931', '4006381333931', '4006381333931'],
  ['Plain', '2.5', '2,5', '2,5'],
  ['Two decimals', '2.98', '2,98', '2,98'],
  ['Thousands', '1,234,567.50', '1.234.567,50', '1 234 567,50'],
  ['Whole', '-1,234,567', '-1.234.567', '-1 234 567'],
  ['Euro', '9.90 €', '9,90 €', '9,90 €'],
  ['Euro in German', '-1,234.50 €', '-1.234,50 €', '-1 234,50 €'],
  ['Accounting', '1,234.50 €', '1.234,50 €', '1 234,50 €'],
  ['Dollar', '$1,234.50', '$1.234,50', '$1 234,50'],
  ['Per cent', '19.5%', '19,5%', '19,5%'],
  ['Weight', '0.345 kg', '0,345 kg', '0,345 kg'],
  ['Zip', '01067', '01067', '01067'],
  ['Power', '1.23E+06', '1,23E+06', '1,23E+06'],
  ['Fraction', '1 1/2', '1 1/2', '1 1/2'],
  ['Points', '05.03.2027', '05.03.2027', '05.03.2027'],
  ['Slashes', '05/03/2027', '05.03.2027', '05.03.2027'],
  ['Year first', '2027-03-05', '2027-03-05', '2027-03-05'],
  ['Month', '5 March 2027', '5 März 2027', '5 marca 2027'],
  ['Weekday', 'Friday, 5. March 2027', 'Freitag, 5. März 2027', 'piątek, 5. marca 2027'],
  ['Best before', '03/2027', '03.2027', '03.2027'],
  ['Clock', '09:07', '09:07', '09:07'],
  ['Moment', '05.03.2027 09:07:12', '05.03.2027 09:07:12', '05.03.2027 09:07:12'],
  ['Duration', '36:00', '36:00', '36:00'],
  ['Name', 'Martin Mayer', 'Martin Mayer', 'Martin Mayer'],
];

/**
 * Applied to both sides, so a no-break space between groups of digits or before "€" equals a plain
 * one. A missing field becomes an empty text and shows up as a difference.
 */
const plainBlanks = (text = '') => text.replaceAll('\u00a0', ' ');

test.each(locales.flatMap((locale) => ['csv', 'txt', 'xlsx', 'xls'].map((ending) => `${locale}.${ending}`)))(
  'The labels show what the sheet shows: %s',
  async (name) => {
    const locale = name.slice(0, 5);
    const bytes = new Uint8Array(readFileSync(join(import.meta.dirname, 'saved', name)));
    const { records, config } = await readRecords(name, bytes, {}, [], locale);
    // Without any row, the comparison lists every cell as empty instead of throwing here.
    const [row = []] = [...tableOf(records, config).records];
    // The title takes place 0: "pl-PL" has index 2 in `locales`, so its texts are at 3.
    const column = locales.indexOf(locale) + 1;
    // Both sides take the title from `cells`. It only names the cell that differs; the titles in
    // the file aren't checked.
    expect(cells.map(([title], index) => [title, plainBlanks(row[index])])).toEqual(
      cells.map((cell) => [cell[0], plainBlanks(cell[column])]),
    );
  },
);

test.each(['en-US.xlsx', 'de-DE.xls'])('The dates of %s are the same day on each system', async (name) => {
  await loadDates();
  const bytes = new Uint8Array(readFileSync(join(import.meta.dirname, 'saved', name)));
  const days = ['en-US', 'en-GB', 'de-DE', 'fr-FR', 'sv-SE', 'en-ZA'].map(async (locale) => {
    const content = await readRecords(name, bytes, {}, [], locale);
    const { header, records } = tableOf(content.records, content.config);
    const data = rowsOf(header, [...records]);
    // Keyed by column name, so it needs the same header as the rows.
    const dataSource = DataSourceRecord({ config: { dayPlaces: dayPlacesOf(header, content) } });
    const dataImport = ImportRecord({ header, data, dataSource, selectedRow: 0 });
    // A colleague's computer, on which the design is opened later.
    return ['en-US', 'de-DE'].flatMap((other) =>
      ['POINTS', 'SLASHES', 'YEAR_FIRST', 'MONTH'].map((column) => {
        const text = dateOfRow(data[0]![column]!, column, AppStateRecord({ dataImport }));
        return readDate(text!, other).value?.toDateString();
      }),
    );
  });
  // Six reading locales, two later ones and four columns give 48 results that must collapse into
  // one. A date that can't be read adds undefined to the set and fails too.
  expect(new Set((await Promise.all(days)).flat())).toEqual(new Set(['Fri Mar 05 2027']));
});
