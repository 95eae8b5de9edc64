/*
 * Checks how rows get from data files to labels: by drop, from the command line, from a path saved
 * in the design, and from a shared link. Tests of the window compare the row or picture that it
 * shows, and tests of the server ask for a print and read the texts or barcodes of the answer.
 * Many steps rewrite a file while the app runs and then wait with until, so each new content must
 * differ visibly from the one before. Saved rows such as "Old" or "OLD" are never in the file,
 * which tells a fresh reading from a stale one.
 */
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { dirname, join } from 'node:path';
import { utils, write } from '@e965/xlsx';
import { expect, onTestFinished, test } from 'vitest';
import { wait } from '../src/lib/promises';
import { DataSourceRecord } from '../src/model/records';
import { cityDesign } from './designs';
import { startTavrel, testFolder, until } from './helper';
import { shownRow } from './labels';
import { barcodesOf, printEnded, printedPdfs, textsOf } from './printed';
import { startServers } from './servers';

test('A file dropped on a design prints a label for each row', async () => {
  const folder = testFolder();
  const design = cityDesign(folder);
  const cities = join(folder, 'Städte 東京.csv');
  // The zip code 01067 keeps its zero on the label only if the column is read as text and not as a
  // number.
  writeFileSync(cities, 'City,Zip\nKöln,01067\nBonn,53111\n');
  // As services start programs, and where the user's language isn't installed.
  const app = await startTavrel({ args: [design], env: { LANG: 'C', LC_ALL: '' } });
  const window = await app.design('Cities');
  await window.seeNot('Loading...');
  await window.drop('#label', [cities]);
  await window.fill('Data Rows', 'ALL');
  await window.click('Print');
  const [pdf] = await printedPdfs(app);
  expect(textsOf(pdf!)).toEqual(['Köln 01067', 'Bonn 53111']);
});

test('Each kind of data file is taken from the command line and by drop', async () => {
  const folder = testFolder();
  const sheet = utils.aoa_to_sheet([
    ['City', 'Zip', 'EAN'],
    ['Köln', '01067', 4006381333931],
  ]);
  const book = { SheetNames: ['One'], Sheets: { One: sheet } };
  const files: Record<string, string | Uint8Array> = {
    'list.xlsx': write(book, { type: 'buffer', bookType: 'xlsx' }),
    'list.XLS': write(book, { type: 'buffer', bookType: 'xls' }),
    'windows.csv': Buffer.from('City,Zip\nMünchen,80331\n', 'latin1'),
    'contacts.vcf': 'BEGIN:VCARD\nFN:Jörg Groß\nTEL;TYPE=CELL:+49 1\nEND:VCARD\n',
  };
  // In the order of the files above, which Object.keys keeps. The first is taken at the start, so
  // the file at index 0 of the others belongs to shown[1].
  const shown = [
    'Köln, 01067, 4006381333931',
    'Köln, 01067, 4006381333931',
    'München, 80331',
    'Jörg Groß, +49 1',
  ];
  for (const [name, content] of Object.entries(files)) writeFileSync(join(folder, name), content);
  const [first, ...others] = Object.keys(files).map((name) => join(folder, name));
  // Without a design they get a new one.
  const app = await startTavrel({ args: [first!, others[0]!] });
  const window = await app.design('', 'Data');
  await until(async () => (await shownRow(window)) === shown[0], 'Not taken from the command line');
  // One design takes one data file: of two on the command line the first counts, and the other is
  // named instead of being dropped silently.
  await window.see('"list.xlsx" was taken, and not "list.XLS".');
  await window.click('OK');
  writeFileSync(join(folder, 'list.ods'), 'x');
  await window.drop('#label', [join(folder, 'list.ods')]);
  await window.see(`"list.ods" can't be used here.`);
  await window.click('OK');
  for (const [index, file] of others.entries()) {
    await window.drop('#label', [file]);
    await until(async () => (await shownRow(window)) === shown[index + 1], `Not taken: ${file}`);
  }
});

test('A data file that is written anew changes the label, and the chosen row stays', async () => {
  const folder = testFolder();
  const cities = join(folder, 'cities.csv');
  writeFileSync(cities, 'City,Zip\nKöln,01067\nBonn,53111\n');
  const app = await startTavrel({ args: [cityDesign(folder), cities] });
  const window = await app.design('Cities');
  const onLabel = () =>
    window.evaluate(() => document.querySelector<HTMLCanvasElement>('#canvas-id-user')!.toDataURL());
  await window.seeNot('Loading...');
  // The count must match exactly, so an import too many fails here just as a missing one does.
  const imported = (count: number) =>
    until(
      () =>
        window.evaluate((wanted) => performance.getEntriesByName('rows imported').length === wanted, count),
      `Not ${count} imports`,
    );
  // The first import has to be over before a picture is taken, or its own change of the label
  // would pass for the one that timeToFollow waits for.
  await imported(1);
  // Gives the milliseconds from the renaming to the first changed picture. The rows must differ
  // from those on the label, or the picture stays the same and the wait fails.
  const timeToFollow = async (rows: string) => {
    const before = await onLabel();
    // Written beside it and renamed, as most programs do.
    writeFileSync(`${cities}.new`, `City,Zip\n${rows}`);
    // The clock starts after the new file is written, so only the renaming and what follows it are
    // measured.
    const begun = Date.now();
    renameSync(`${cities}.new`, cities);
    await until(async () => (await onLabel()) !== before, 'The label did not follow');
    return Date.now() - begun;
  };
  const rows = 'Kassel,1\nMainz,2\n';
  // On a busy computer not every change is followed quickly.
  const quickest = async () => {
    const first = await timeToFollow(rows);
    // A slow first try gets two more, one after the other, and the best counts. Kassel, Ulm and
    // Kassel again take turns so that each try changes the label. Both ways end with Kassel, which
    // the print below expects.
    return first < 2000 ? first : Math.min(await timeToFollow('Ulm,3\nTrier,4\n'), await timeToFollow(rows));
  };
  expect(await quickest()).toBeLessThan(2000);
  await window.click('Print');
  const [pdf] = await printedPdfs(app);
  expect(textsOf(pdf!)).toEqual(['Kassel 1']);
  // Without a word, the labels would go on without their codes.
  writeFileSync(cities, 'City,Code\nKassel,1\n');
  await window.see('The data has no column ZIP any more.');
  writeFileSync(cities, 'City,Zip\nKassel,1\n');
  await window.seeNot('The data has no column ZIP any more.');
  // Today's export has no rows: yesterday's must not print.
  writeFileSync(cities, 'City,Zip\n');
  const emptied = 'cities.csv is empty. The label shows a row that it had before.';
  await window.see(emptied);
  // The old row is still on the label as a sample, but ALL counts the rows of the file, and of
  // these there are none.
  await window.fill('Data Rows', 'ALL');
  await window.click('Print');
  await window.see('No matching rows');
  await window.click('OK');
  writeFileSync(cities, 'City,Zip\nFulda,6\n');
  await window.seeNot(emptied);
  await window.click('Print');
  // The PDF of the first print is still counted, so two are awaited and the first is skipped.
  const [, later] = await printedPdfs(app, 2);
  expect(textsOf(later!)).toEqual(['Fulda 6']);
});

test('A file that changed while its design was closed is read as it was before', async () => {
  const folder = testFolder();
  const cities = join(folder, 'cities.csv');
  writeFileSync(cities, 'Rome;1\n');
  // With ignoreHeader the first line is a row and not a title, so "Rome;1" has to show up as data,
  // under the columns COL_A and COL_B.
  const config = { path: 'cities.csv', ignoreHeader: true, delimeter: ';', cacheKey: 'old' };
  const dataSource = DataSourceRecord({ resource: 'filename', config });
  const old = { COL_A: 'Old', COL_B: '0' };
  // The saved row is in neither version of the file. If the window went on with what the design
  // holds, it would show "Old, 0".
  const design = cityDesign(folder, { dataSource, header: Object.keys(old), data: [old], selectedRow: 0 });
  const app = await startTavrel({ args: [design] });
  const window = await app.design('Cities', 'Data');
  await until(async () => (await shownRow(window)) === 'Rome, 1', 'Not read when opened');
  writeFileSync(cities, 'Oslo;2\n');
  await until(async () => (await shownRow(window)) === 'Oslo, 2', 'Not read again');
  // The title is compared as a whole, so any mark added to it by the two readings would fail.
  expect(await window.evaluate(() => document.title)).toBe('Cities.tqc');
});

test('A list that another one of the same time and size has replaced is read again, also on another computer', async () => {
  const folder = testFolder();
  const prices = join(folder, 'prices.csv');
  // Size and time must be the same for each list. The cities therefore need four letters each, as
  // Bonn, Kiel and Rome have, which makes 16 bytes every time. The time is set before the
  // renaming, so the list never appears under its own name with another one.
  const writeAsBefore = (city: string) => {
    const time = new Date('2027-01-01');
    writeFileSync(`${prices}.new`, `City,Zip\n${city},1\n`);
    utimesSync(`${prices}.new`, time, time);
    renameSync(`${prices}.new`, prices);
  };
  writeAsBefore('Bonn');
  const design = cityDesign(folder);
  const app = await startTavrel({ args: [design, prices] });
  const window = await app.design('Cities', 'Data');
  const shows = (row: string) => until(async () => (await shownRow(window)) === row, `Not shown: ${row}`);
  await shows('Bonn, 1');
  writeAsBefore('Kiel');
  await shows('Kiel, 1');
  await window.press('Ctrl+S');
  // The design must hold Kiel before the app ends. The next start then has saved rows that look
  // current by size and time, and are not.
  await until(async () => readFileSync(design, 'utf8').includes('"Kiel"'), 'Not saved');
  // The first app has to be gone before the list changes, so that it can't take in Rome and leave
  // it for the second.
  await app.end();

  writeAsBefore('Rome');
  const other = await (await startTavrel({ args: [design] })).design('Cities', 'Data');
  await until(async () => (await shownRow(other)) === 'Rome, 1', 'Shows the rows of yesterday');
});

test('Rows that are chosen or typed in stay where they are, whatever happens to their file meanwhile', async () => {
  const folder = testFolder();
  const cities = join(folder, 'cities.csv');
  writeFileSync(cities, 'City,Zip\nBonn,1\nUlm,2\n');
  const app = await startTavrel({ args: [cityDesign(folder)] });
  const window = await app.design('Cities');
  await window.drop('#label', [cities]);
  await window.click('[aria-label="Choose Rows"]');
  await window.click('Ulm');
  await window.see('Print 1 Row');
  // The new first line moves Ulm from row 2 to row 3. If the choice were kept as a mere number and
  // applied to the new list, Bonn would be printed.
  writeFileSync(cities, 'City,Zip\nRome,0\nBonn,1\nUlm,2\n');
  // Longer than it takes to read the file again.
  await wait(2500);
  await window.click('Print 1 Row');
  const [pdf] = await printedPdfs(app);
  expect(textsOf(pdf!)).toEqual(['Ulm 2']);

  // Escape would close the progress of the print.
  await printEnded(app);
  await window.seeNot('[aria-label=Printing]');
  await window.press('Escape');
  await window.showTab('Data');
  // The file had two rows when it was dropped. Three of them show that the change held back during
  // the choice has been taken in since.
  await window.click('3 Rows');
  await window.click('Edit');
  await window.see('Edit Imported Data');
  await window.click('Ulm', { count: 2 });
  await window.type('Ulm am Rhein');
  // This time the file has Ulm second, while the table being edited has it third. Taking the file
  // in now would put the typed text in another row or lose it.
  writeFileSync(cities, 'City,Zip\nBonn,1\nUlm,2\nRome,0\n');
  await wait(2500);
  await window.press('Enter');
  await window.see('Ulm am Rhein');
  // The text of a table row is that of its cells without gaps: row number 3, the typed city and
  // zip code 2 give "3Ulm am Rhein2".
  const typedIn = () =>
    [...document.querySelectorAll('tr')].find((row) => row.textContent?.includes('Rhein'))?.textContent;
  expect(await window.evaluate(typedIn)).toBe('3Ulm am Rhein2');
});

test('A design tells when its data file is gone, and whose rows its labels show', async () => {
  // No file prices.csv is written in this test, so the design opens with its source missing from
  // the start.
  const dataSource = DataSourceRecord({ resource: 'filename', config: { path: 'prices.csv' } });
  const rows = { header: ['CITY'], data: [{ CITY: 'Bonn' }], selectedRow: 0, dataSource };
  const folder = testFolder();
  const app = await startTavrel({ args: [cityDesign(folder, rows)] });
  const window = await app.design('Cities');
  await window.see('Missing here: the data file prices.csv. The labels show its rows.');
  writeFileSync(join(folder, 'new.csv'), 'CITY\nUlm\n');
  await window.drop('#label', [join(folder, 'new.csv')]);
  await window.seeNot('Missing here: the data file prices.csv');
  // Also of one that goes later.
  rmSync(join(folder, 'new.csv'));
  await window.see('Missing here: the data file new.csv. The labels show its rows of');
  // The message has to leave by itself once the file is back, without another drop.
  writeFileSync(join(folder, 'new.csv'), 'CITY\nUlm\n');
  await window.seeNot('Missing here: the data file new.csv');
});

/** Gives a design an order that was read from "orders.csv" when it was saved. */
const writeOldOrder = (design: string, autoImport: boolean): void => {
  const saved = JSON.parse(readFileSync(design, 'utf8'));
  const dataSource = DataSourceRecord({ resource: 'filename', config: { path: 'orders.csv' } });
  const old = { BIN: 'OLD', ORDER: '1' };
  // It was saved while the rows to print were chosen.
  const selecting = true;
  const rows = { header: Object.keys(old), data: [old], selectedRow: 0 };
  // This replaces the import part of the design as a whole; everything else in it stays as it was
  // saved.
  const dataImport = { ...rows, autoImport, dataSource, selecting };
  writeFileSync(design, JSON.stringify({ ...saved, dataImport }));
};

test('A program gets what its data file holds, also when the design was closed or the file has just been written', async () => {
  const { app, data, get } = await startServers();
  writeOldOrder(join(data, 'A.tqc'), true);
  const print = () => get('print', { design: 'A', rows: 'ALL', window: 'show' });
  // Without its last line break, a file looks cut off at first.
  for (const [order, end] of ['\n', '', '\n'].entries()) {
    // The round gives the order number, so NEW-0, NEW-1 and NEW-2 are awaited in turn. No round
    // can pass with the rows of the one before.
    writeFileSync(join(data, 'orders.csv'), `Bin,Order\nNEW,${order}${end}`);
    expect(await barcodesOf(await print())).toContain(`NEW-${order}`);
  }
  // Somebody has gone home while he chose rows: these don't move.
  const window = await app.design('A');
  await window.click('[aria-label="Choose Rows"]');
  await window.see('Rows to Print');
  writeFileSync(join(data, 'orders.csv'), 'Bin,Order\nNEW,7\n');
  // The open dialog holds back the rows of the window, but the program still gets order 7 from the
  // file.
  expect(await barcodesOf(await print())).toContain('NEW-7');
  await window.press('Escape');

  // A file with titles alone must end in an error. Printing the rows known from before would
  // repeat order 7.
  writeFileSync(join(data, 'orders.csv'), 'Bin,Order\n');
  // Nor later, when it is no news any more.
  for (let attempt = 0; attempt < 2; attempt++)
    expect(await (await print()).json()).toEqual({ error: 'Oops, there are no rows to load.' });
  // Given values need no rows.
  expect((await get('print', { design: 'A', variables: "NAME:'Ann Lee'" })).status).toBe(200);
  writeFileSync(join(data, 'orders.csv'), 'Shelf,Order\nNEW,8\n');
  expect(await (await print()).json()).toEqual({
    error: 'The data has no column BIN any more, which the label shows.',
  });
  // Without its titles for once, its first row would stand for them from then on.
  writeFileSync(join(data, 'orders.csv'), 'NEW,Nine\nNEXT,Ten\n');
  expect((await print()).status).toBe(500);
  // With its titles back, the same list prints again. This works only if the refused reading has
  // not made "NEW" and "Nine" the names of the columns.
  writeFileSync(join(data, 'orders.csv'), 'Bin,Order\nNEW,Nine\n');
  expect(await barcodesOf(await print())).toContain('NEW-Nine');
});

test('A list that is written anew line by line prints for no program before it is whole', async () => {
  const { data, get } = await startServers();
  writeOldOrder(join(data, 'A.tqc'), true);
  // Writes into the file itself, without a renaming, so a reader can meet it half done.
  const write = (rows: string) => writeFileSync(join(data, 'orders.csv'), `Bin,Order\n${rows}`);
  // The last row tells whether the list was whole: one read after its first line would give RED-1
  // instead of RED-3.
  const printLast = async () => barcodesOf(await get('print', { design: 'A', rows: 'LAST' }));
  write('RED,1\nRED,2\nRED,3\n');
  expect(await printLast()).toContain('RED-3');
  // The list stops once after its first row and once after its titles, where it looks like an
  // empty one.
  for (const begun of ['RED,1\n', '']) {
    write(begun);
    // Not awaited here, because the request has to be waiting while the list is still incomplete.
    // The rest is written before the answer is looked at.
    const printed = printLast();
    // Longer than a file rests that was written at once.
    await wait(1500);
    write('RED,1\nRED,2\nRED,3\n');
    expect(await printed).toContain('RED-3');
  }
});

test('Rows that were saved for others print without their list, but none of a list that has gone since', async () => {
  // Each key is a part of the error that is expected for its source when the data must be read
  // again. The second path is one of Windows, which has to be named whole.
  const sources: Record<string, Partial<DataSourceRecord>> = {
    'no file': { resource: 'filename', config: { path: 'prices.csv' } },
    'no file C:\\Lists\\prices.csv': {
      resource: 'filename',
      config: { path: 'C:\\Lists\\prices.csv' },
    },
    'Shared import not found': { id: 'sheet of an office', resource: 'filename_shared' },
  };
  const folder = testFolder();
  const pinnedDocs = Object.values(sources).map((source, index) => {
    const dataSource = DataSourceRecord(source);
    const data = [{ CITY: 'Old', ZIP: '1' }];
    const design = cityDesign(folder, { dataSource, header: ['CITY', 'ZIP'], data, selectedRow: 0 });
    const path = join(folder, `${index}.tqc`);
    // The designs become 0.tqc, 1.tqc and 2.tqc, and print asks for them by these numbers.
    renameSync(design, path);
    return path;
  });
  const { app, get } = await startServers({ settings: { pinnedDocs } });
  // Gives the texts of the labels as a list, or the error as a string. A failed print therefore
  // never equals a list of labels, and toContain looks for a part of the message.
  const print = async (design = '0', more = {}) => {
    const response = await get('pdf', { design, rows: 'ALL', window: 'show', ...more });
    if (!response.ok) return (await response.json()).error;
    const pdf = join(folder, 'labels.pdf');
    writeFileSync(pdf, Buffer.from(await response.arrayBuffer()));
    return textsOf(pdf);
  };
  for (const [index, reason] of Object.keys(sources).entries()) {
    expect(await print(String(index))).toEqual(['Old 1']);
    // The same design that has just printed its saved row must fail once fresh data is demanded,
    // and say why.
    expect(await print(String(index), { reloadData: 'true' })).toContain(reason);
  }
  const window = await app.design('0.tqc');
  await window.see('Missing here: the data file prices.csv. The labels show its rows.');

  // Written anew, it is gone for a moment.
  const list = join(folder, 'prices.csv');
  writeFileSync(list, 'City,Zip\nBonn,1\n');
  expect(await print()).toEqual(['Bonn 1']);
  await wait(500);
  rmSync(list);
  // The request begins while the list is gone and is left open. The list comes back half a second
  // later, and its new row is expected instead of an error or the old Bonn.
  const printed = print();
  await wait(500);
  writeFileSync(list, 'City,Zip\nKiel,2\n');
  expect(await printed).toEqual(['Kiel 2']);
  rmSync(list);
  // Now nothing brings the list back. Kiel was read from it before, but must not be printed from
  // memory.
  expect(await print()).toContain('There is no file');

  // Another list counts at once, saved or not.
  writeFileSync(list, 'City,Zip\nKiel,2\n');
  writeFileSync(join(folder, 'tried.csv'), 'City,Zip\nOslo,3\n');
  await window.drop('#label', [join(folder, 'tried.csv')]);
  // String turns the list of one label into "Oslo 3" and leaves an error as it is, so both can be
  // compared while the window is still reading.
  await until(async () => String(await print()) === 'Oslo 3', 'Not the list of the window');
});

test('A command that wants the data read again prints it, or fails with the reason', async () => {
  const { data, get } = await startServers();
  // The design doesn't read its file by itself here, so only reloadData can bring the new order.
  writeOldOrder(join(data, 'A.tqc'), false);

  const print = () => get('print', { design: 'A', rows: 'ALL', reloadData: 'true' });
  const failed = await print();
  expect([failed.status, await failed.json()]).toEqual([
    500,
    { error: expect.stringContaining(`There is no file ${join(data, 'orders.csv')}.`) },
  ]);
  writeFileSync(join(data, 'orders.csv'), 'Bin,Order\nNEW,2\n');
  expect(await barcodesOf(await print())).toContain('NEW-2');
});

test('A shared file that changed online is on the label when the design opens; without a server it is the last one', async () => {
  // The server answers each request with what this holds at that moment. Assigning to it is how
  // the test changes the file online.
  let content = 'City,Zip\nRome,1\n';
  const server = createServer((_, response) => response.end(content)).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  // With port 0 the system picks a free one, and the address is known only once the server
  // listens.
  await until(async () => server.listening, 'No server');
  const { port } = server.address() as AddressInfo;
  const { app, data: folder, get } = await startServers({ designs: { Later: 'Shipping label' } });
  const home = await app.home();
  await home.see('New Label');
  await home.evaluate(
    async (link) =>
      void (await fetch('/rpc/createSharedSource', { method: 'POST', body: JSON.stringify(link) })),
    `http://127.0.0.1:${port}/cities.csv`,
  );
  // The record of the link is a file named after its id. The design refers to it by that id, so
  // the link has to be added first.
  const [record] = readdirSync(join(folder, 'SHARED_IMPORT')).filter((name) => name.endsWith('.json'));
  const dataSource = DataSourceRecord({ id: record!.replace('.json', ''), resource: 'filename_shared' });
  const old = { CITY: 'Old', ZIP: '0' };
  const design = cityDesign(folder, { dataSource, header: Object.keys(old), data: [old], selectedRow: 0 });
  // Each name but the first gets a copy of the design, so a new window opens and has to fetch the
  // file itself. All copies hold the saved row "Old", which must not be what they show.
  const shownIn = async (name: string, wanted: string) => {
    const path = join(folder, name);
    if (path !== design) copyFileSync(design, path);
    await home.evaluate(
      async (filePath) =>
        void (await fetch('/rpc/openDesign', { method: 'POST', body: JSON.stringify({ filePath }) })),
      path,
    );
    const window = await app.design(name, 'Data');
    await until(async () => (await shownRow(window)) === wanted, `${name} doesn't show ${wanted}`);
    return window;
  };
  await shownIn('Cities.tqc', 'Rome, 1');
  content = 'City,Zip\nOslo,2\n';
  await shownIn('Second.tqc', 'Oslo, 2');
  await home.evaluate(
    async (sharedImportId) =>
      void (await fetch('/rpc/newWindow', { method: 'POST', body: JSON.stringify({ sharedImportId }) })),
    dataSource.id,
  );
  const untitled = await app.design('Untitled', 'Data');
  await until(async () => (await shownRow(untitled)) === 'Oslo, 2', 'A new label has no rows');
  // A login page comes with status 200 like a real file, so only its content tells that it holds
  // no rows.
  content = '<!doctype html><title>Sign in</title><form><input type="password"></form>';
  const reason = 'The link leads to no data file but the web page "Sign in".';
  const signedOut = await shownIn('Signed out.tqc', 'Oslo, 2');
  await signedOut.see(reason);
  // Reloading by hand reports the failure in a dialog, and the last good row must still be there
  // afterwards.
  await signedOut.click('cities');
  await signedOut.click('Reload Now');
  await signedOut.see('Import Error');
  await signedOut.click('OK');
  expect(await shownRow(signedOut)).toBe('Oslo, 2');
  copyFileSync(design, join(folder, 'Later.tqc'));
  // The window may go on with the last rows because it shows the reason. A program would not see
  // that, so its print is refused.
  const refused = await get('print', { design: 'Later', rows: 'ALL' });
  expect(await refused.json()).toEqual({ error: expect.stringContaining(reason) });
  server.close();
  // Closing only stops new connections. Those kept open from earlier requests could still get an
  // answer, so they are cut as well.
  server.closeAllConnections();
  const window = await shownIn('Third.tqc', 'Oslo, 2');
  await window.see('The shared data may be outdated.');
});

test('A design that is saved elsewhere still finds its data file', async () => {
  const folder = testFolder();
  const cities = join(folder, 'cities.csv');
  writeFileSync(cities, 'City,Zip\nRome,1\n');
  const design = cityDesign(folder);
  const app = await startTavrel({ args: [design, cities] });
  const window = await app.design('Cities');
  // Saving before the import is over could write a design without its data source, and there would
  // be no path to compare.
  await until(
    () => window.evaluate(() => performance.getEntriesByName('rows imported').length === 1),
    'Not imported',
  );
  const storedPath = (path: string) =>
    JSON.parse(readFileSync(path, 'utf8')).dataImport.dataSource?.config.path;
  await window.press('Ctrl+S');
  await until(async () => storedPath(design) === 'cities.csv', 'Not saved');
  // With its file gone, the design can't be saved in place, and the next saving asks for a name.
  rmSync(design);
  await window.press('Ctrl+S');
  const elsewhere = join(folder, 'further/Moved.tqc');
  mkdirSync(dirname(elsewhere));
  await window.fill('Name', elsewhere);
  await window.press('Enter');
  await until(async () => existsSync(elsewhere), 'Not saved elsewhere');
  // The path is stored relative to the design. One folder further down, "cities.csv" has to become
  // "../cities.csv", or the moved design would look for the list beside itself.
  expect(storedPath(elsewhere)).toBe('../cities.csv');
});
