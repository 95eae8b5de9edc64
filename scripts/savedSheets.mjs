// Has a real spreadsheet program save one list on systems of several languages, for src/import/readers/savedSheets.test.ts:
//   node scripts/savedSheets.mjs
// It needs LibreOffice Calc as "soffice". What its window shows of each cell is printed, for the table in that test.
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { utils, write } from '@e965/xlsx';

/**
 * A day as spreadsheets count it: the whole part is the date and the fraction the time. 0.38 of 24
 * hours is 9.12 hours, so 09:07:12.
 */
const DAY = 46451.38;

/** Each with its format. */
const cells = [
  ['Article', 4006381333931, '@'],
  ['Number', 4006381333931, 'General'],
  ['Plain', 2.5, 'General'],
  ['Two decimals', 2.975, '0.00'],
  ['Thousands', 1234567.5, '#,##0.00'],
  ['Whole', -1234567, '#,##0'],
  ['Euro', 9.9, '#,##0.00\\ "€"'],
  ['Euro in German', -1234.5, '#,##0.00\\ [$€-407];[RED]-#,##0.00\\ [$€-407]'],
  ['Accounting', 1234.5, '_-* #,##0.00\\ "€"_-;-* #,##0.00\\ "€"_-'],
  ['Dollar', 1234.5, '[$$-409]#,##0.00'],
  ['Per cent', 0.195, '0.0%'],
  ['Weight', 0.345, '0.000" kg"'],
  ['Zip', 1067, '00000'],
  ['Power', 1234567, '0.00E+00'],
  ['Fraction', 1.5, '# ?/?'],
  ['Points', DAY, 'dd.mm.yyyy'],
  ['Slashes', DAY, 'dd/mm/yyyy'],
  ['Year first', DAY, 'yyyy-mm-dd'],
  ['Month', DAY, 'd mmmm yyyy'],
  ['Weekday', DAY, 'dddd, d. mmmm yyyy'],
  ['Best before', DAY, 'mm/yyyy'],
  ['Clock', DAY, 'hh:mm'],
  ['Moment', DAY, 'dd.mm.yyyy hh:mm:ss'],
  ['Duration', 1.5, '[h]:mm'],
  ['Name', 'Martin Mayer', 'd-mmm'],
];

/** The character set is that of the country's Windows, by the number that the spreadsheet gives it. */
const systems = [
  { locale: 'en-US', separator: ',', characterSet: 1 },
  { locale: 'de-DE', separator: ';', characterSet: 1 },
  { locale: 'pl-PL', separator: ';', characterSet: 33 },
];

/**
 * The saved files go straight into the folder of the test data and replace those of the same name.
 */
const folder = join(import.meta.dirname, '../src/import/readers/saved');
const work = mkdtempSync(join(tmpdir(), 'saved-sheets-'));
/**
 * The given list has a folder of its own: the program also writes a list.xlsx into `work`, which
 * would otherwise overwrite it before the next system's turn.
 */
const list = join(work, 'given/list.xlsx');
mkdirSync(join(work, 'given'));
/**
 * Two rows: the titles, and below them one value for each title.
 */
const sheet = utils.aoa_to_sheet([cells.map(([title]) => title), cells.map(([, value]) => value)]);
// Row 1 counts from 0, so the formats go to the values and the titles stay plain.
for (const [column, [, , format]] of cells.entries())
  sheet[utils.encode_cell({ r: 1, c: column })].z = format;
// Spreadsheets show ### for a number that is wider than its column.
sheet['!cols'] = cells.map(() => ({ wch: 30 }));
writeFileSync(
  list,
  write({ SheetNames: ['List'], Sheets: { List: sheet } }, { type: 'buffer', bookType: 'xlsx' }),
);

const table = [];
for (const { locale, separator, characterSet } of systems) {
  // A profile for each system carries its language setting, and keeps the runs apart from each
  // other and from the user's own settings.
  const profile = join(work, locale);
  mkdirSync(join(profile, 'user'), { recursive: true });
  writeFileSync(
    join(profile, 'user/registrymodifications.xcu'),
    `<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry">
<item oor:path="/org.openoffice.Setup/L10N"><prop oor:name="ooSetupSystemLocale" oor:op="fuse"><value>${locale}</value></prop></item>
</oor:items>`,
  );
  // With a name, the saved file moves to the test data under that name. Without one, its text is
  // returned.
  const save = (format, name) => {
    execFileSync(
      'soffice',
      [
        ...[`-env:UserInstallation=file://${profile}`, '--headless'],
        ...['--convert-to', format, '--outdir', work, list],
      ],
      { stdio: 'ignore' },
    );
    // The output is named after the input, with the part before the colon as its ending:
    // "xlsx:Calc MS Excel 2007 XML" gives list.xlsx.
    const saved = join(work, `list.${format.split(':')[0]}`);
    if (name) renameSync(saved, join(folder, name));
    else return readFileSync(saved, 'utf8');
  };
  // The filter wants characters as code numbers: a comma is 44, a semicolon 59, a tab 9, and 34 is
  // the double quote around texts.
  const text = (mark, set) =>
    `csv:Text - txt - csv (StarCalc):${mark.charCodeAt(0)},34,${set},1,,0,false,true`;
  const window = save('html');
  // Reads the cells of the HTML table in order, the titles first. A no-break space within a cell
  // stays one, so the table shows it as the program wrote it; only those at the ends are trimmed.
  const shown = [...window.matchAll(/<td[^>]*>(.*?)<\/td>/gis)].map(([, cell]) =>
    cell
      .replace(/<[^>]*>/g, '')
      .replaceAll('&nbsp;', '\u00a0')
      .trim(),
  );
  // The titles fill the first 25 places of `shown`, so the value of column 0 is at 25. Each system
  // adds one text, and a row ends up as title, en-US, de-DE, pl-PL.
  for (const [index, [title]] of cells.entries())
    table[index] = [...(table[index] ?? [title]), shown[cells.length + index]];
  save(text(separator, characterSet), `${locale}.csv`);
  save(text('\t', 65535), `${locale}.txt`);
  save('xls', `${locale}.xls`);
  save('xlsx:Calc MS Excel 2007 XML', `${locale}.xlsx`);
}
for (const row of table) console.log(JSON.stringify(row));
rmSync(work, { recursive: true });
