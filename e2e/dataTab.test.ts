/*
 * Works through the Data tab and the dialog that chooses rows as a user would, with clicks, keys,
 * drags and made-up paste events. All tests but the one that names columns begin with openDesign,
 * whose label shows just the city, so a printed text tells which row it came from. The tests for
 * choosing rows share one list of twelve cities and compare the count on the print button with the
 * labels in the PDF. Steps within a test build on each other: the focus, the chosen rows and the
 * table carry over from one to the next.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { DataSourceRecord, type ImportRecord } from '../src/model/records';
import { text, writeDesign } from './designs';
import { startTavrel, testFolder, until } from './helper';
import { shownRow } from './labels';
import { obstacles } from './obstacles';
import { printedPdfs, textsOf } from './printed';
import type { TestWindow } from './tavrel';

const openDesign = async (rows: Partial<ImportRecord> = {}) => {
  const folder = testFolder();
  const design = join(folder, 'Cities.tqc');
  writeDesign(design, [text('{CITY}', 0, 0)], { fullSVG: true }, rows);
  const app = await startTavrel({ args: [design] });
  const documents = join(app.data, 'home/Documents');
  mkdirSync(documents, { recursive: true });
  return { app, documents, window: await app.design('Cities', 'Data') };
};

const onLabel = (window: TestWindow) =>
  window.evaluate(() => document.querySelector<HTMLCanvasElement>('#canvas-id-user')!.toDataURL());

/**
 * The keys are parted by blanks, so the space bar has to be written as "Space". A lone "+" is a
 * key of its own.
 */
const press = async (window: TestWindow, keys: string) => {
  for (const key of keys.split(' ')) await window.press(key);
};

test('A file is chosen, its rows are searched, the label follows, and the letters of an old list are set right', async () => {
  const { documents, window } = await openDesign();
  const row = () => shownRow(window);
  writeFileSync(join(documents, 'cities.csv'), 'City,Zip\nKöln,50667\nBonn,53111\nMainz,55116\n');
  // Taken before the import, as the picture that the first row has to change.
  const empty = await onLabel(window);
  await window.see('Import File');
  await window.click('Import File');
  await window.click('cities.csv', { count: 2 });
  await until(async () => (await onLabel(window)) !== empty, 'The label shows no row');
  const first = await onLabel(window);
  await window.click('[aria-label=Row]');
  await window.see('Mainz, 55116');
  // Only Mainz has these digits in a row: 53111 and 50667 don't contain 5511.
  await window.type('5511');
  await window.press('Enter');
  await until(async () => (await onLabel(window)) !== first, 'The label did not follow');
  expect(await row()).toBe('Mainz, 55116');

  // One letter of an old program could be of several alphabets.
  writeFileSync(join(documents, 'cities.csv'), Buffer.from('City,Zip\nGda\xe4sk,80-001\n', 'latin1'));
  await until(async () => (await row()) === 'Gdaäsk, 80-001', 'The list was not read again');
  await window.click('cities.csv');
  await window.click('Letters');
  // Byte E4 is "ä" in Latin-1 and "ń" in the DOS alphabet for Central Europe, so this choice turns
  // "Gdaäsk" into "Gdańsk".
  await window.click('Central European (DOS)');
  await until(async () => (await row()) === 'Gdańsk, 80-001', 'The letters stay wrong');
});

test('The columns of a new table are named one after another', async () => {
  const app = await startTavrel();
  await (await app.home()).click('New Label');
  const design = await app.design('', 'Data');
  await design.click('New Table');
  await design.see('Add a column to get started...');
  // Nothing is clicked between the names, so the field has to be ready for the next one after each
  // Enter.
  for (const name of ['Product', 'Price', 'Unit']) {
    await design.type(name);
    await design.press('Enter');
    await design.see(name.toUpperCase());
  }
});

test('A table is typed and pasted into; undo takes back what was pasted', async () => {
  const { window } = await openDesign();
  // Leaves out the first cell, which holds the row number, and gives the next two. What is typed
  // or pasted further to the right doesn't show up here.
  const rows = () =>
    window.evaluate(() =>
      [...document.querySelectorAll('tbody tr')].map((row) =>
        [...row.querySelectorAll('td')].slice(1, 3).map((cell) => cell.textContent),
      ),
    );
  await window.click('New Table');
  await window.see('Table Editor');
  await window.click('Ingrid');
  await window.press('B');
  await window.type('onn');
  // Tab keeps "Bonn" and goes on to the next cell. Escape then drops "Rhine", so "Lindqvist" is
  // still there.
  await window.press('Tab');
  await window.type('Rhine');
  await window.press('Escape');
  expect(await rows()).toEqual([['Bonn', 'Lindqvist']]);
  await window.evaluate(() => {
    const clipboardData = new DataTransfer();
    // Tabs part the cells, the empty line counts for nothing, and the quotes keep a line break
    // inside one cell. Pasted into the second column, this changes the first row and adds one
    // whose first cell is empty.
    clipboardData.setData('text/plain', 'Nahe\t1\r\n\r\n"Mosel\nand Rhine"\t2\r\n');
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true });
    document.activeElement!.dispatchEvent(paste);
  });
  await window.see('Mosel and Rhine');
  expect(await rows()).toEqual([
    ['Bonn', 'Nahe'],
    ['', 'Mosel\nand Rhine'],
  ]);
  await window.press('Ctrl+Z');
  await window.seeNot('Mosel and Rhine');
  expect(await rows()).toEqual([['Bonn', 'Lindqvist']]);
  expect(await obstacles(window)).toEqual([]);

  await window.drag(await window.see('COMPANY'), await window.see('FIRST_NAME'));
  expect(await rows()).toEqual([['Northfield Dairy Cooperative', 'Bonn']]);
  await window.press('Ctrl+Z');
  await until(async () => (await rows())[0]![0] === 'Bonn', 'The column did not move back');

  // Enter goes on behind the last cell with a new row.
  await press(window, 'End F2');
  await window.type('Rome');
  await press(window, 'Enter');
  await window.type('Ulm');
  await press(window, 'Enter Escape');
  expect(await rows()).toEqual([
    ['Bonn', 'Lindqvist'],
    ['Ulm', ''],
  ]);
  await press(window, 'ArrowUp Shift+F10');
  await window.see('Delete Row');
  await window.press('Enter');
  await window.seeNot('Lindqvist');
  expect(await rows()).toEqual([['Ulm', '']]);

  // What is corrected in the last row stays, also after a key that would lead on.
  await press(window, 'ArrowLeft F2');
  await window.type('Bern');
  await press(window, 'ArrowDown F2');
  await window.type('Basel');
  await press(window, 'Enter Escape');
  expect(await rows()).toEqual([['Basel', '']]);
  // A new row waits to be typed in.
  await window.click('[class*=toolbar] > :first-child');
  // Typed without a click, so the new row must have the focus already.
  await window.type('Chur');
  await press(window, 'Enter Escape');
  expect(await rows()).toEqual([
    ['Basel', ''],
    ['Chur', ''],
  ]);
  await window.evaluate(() => {
    const clipboardData = new DataTransfer();
    // Twenty letters with a tab behind each make one line of 21 cells, the last one empty. That is
    // wider than the table, and what doesn't fit has to be reported.
    clipboardData.setData('text/plain', 'a\t'.repeat(20));
    document.activeElement!.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
  });
  await window.see('found no place');
  await window.press('Ctrl+Z');
  await press(window, 'ArrowDown Shift+F10');
  await window.click('Delete Row');
  await window.press('Escape');
  await window.see('1 Row');
});

const cities = 'Aachen Bonn Bremen Dresden Essen Hagen Jena Kassel Kiel Mainz Trier Ulm'.split(' ');
/**
 * Every third city from the first on lies in the East: Aachen, Dresden, Jena and Mainz. Bonn and
 * Kiel are in the West, so the filter used below hides both.
 */
const rows = (): Partial<ImportRecord> => ({
  header: ['CITY', 'SIDE'],
  data: cities.map((CITY, index) => ({ CITY, SIDE: index % 3 ? 'West' : 'East' })),
  selectedRow: 0,
  dataSource: DataSourceRecord({ resource: 'filename', config: { path: 'cities.csv' } }),
});

/** The cities in a table, from top to bottom. */
const shownRows = (window: TestWindow) =>
  window.evaluate(() =>
    [...document.querySelectorAll<HTMLTableRowElement>('tbody tr')]
      .sort((a, b) => Number(a.dataset.row) - Number(b.dataset.row))
      .map((row) => row.cells[2]!.textContent),
  );

test('Rows are chosen by clicks, dragging and filters, and what the button says is printed', async () => {
  const { app, window } = await openDesign(rows());
  await window.showTab('Print');
  await window.click('[aria-label="Choose Rows"]');
  await window.see('Rows to Print');
  const { y } = await window.see('Bonn');
  await window.click('Bonn');
  // Choosing a row must not move the table, or a second click at the same place would hit another
  // row.
  expect((await window.see('Bonn')).y).toBe(y);
  await window.click('[aria-label="One more of row 2"]');
  await window.click('Kiel');
  // Bonn counts twice and Kiel once, which makes three labels of two rows.
  await window.see('Print 3 Labels (2 Rows)');
  await window.click('[aria-label="Filter SIDE"]');
  await window.click('East');
  // A filter hides chosen rows without dropping them: the three labels still count, and would be
  // printed.
  await window.see('Print 3 Labels (2 Rows, 2 Hidden)');
  expect(await obstacles(window)).toEqual([]);
  await window.press('Escape');
  await window.seeNot('[placeholder=FILTERS]');
  await window.click('Reset Filters');
  await window.click('Only Selected');
  expect(await shownRows(window)).toEqual(['Bonn', 'Kiel']);
  expect(await obstacles(window)).toEqual([]);

  // Dragged with Shift, rows turn over: Kiel leaves, Bonn keeps its two labels with Ctrl.
  await window.click('Only Selected');
  await window.drag(await window.see('Jena'), await window.see('Mainz'), 'Shift');
  // The drag covers Jena, Kassel, Kiel and Mainz. Kiel was chosen and leaves, the other three join
  // the two labels of Bonn: five labels of four rows.
  await window.see('Print 5 Labels (4 Rows)');
  await window.drag(await window.see('Bremen'), await window.see('Aachen'), 'Ctrl+Shift');
  await window.see('Print 7 Labels (6 Rows)');
  await window.click('Print 7 Labels (6 Rows)');
  const [pdf] = await printedPdfs(app);
  // The labels come in the order of choosing, and not in that of the list. Within one drag the
  // list decides, so Aachen is before Bremen although the drag went upwards.
  expect(textsOf(pdf!)).toEqual(['Bonn', 'Bonn', 'Jena', 'Kassel', 'Mainz', 'Aachen', 'Bremen']);

  // What was typed last stays, however the dialog is left.
  await window.fill('Data Rows', '3-4');
  await window.see('Print 2 Rows');
  await press(window, 'Escape Escape');
  await window.seeNot('Rows to Print');
  await window.fill('Copies', '2');
  await window.click('[aria-label="Choose Rows"]');
  await window.see('Print 2 Rows');
  await window.see('2 copies of each');
  // It prints by its key, too, while the field still has the focus.
  await window.fill('Data Rows', '5');
  await window.see('Print 1 Row');
  await window.press('Ctrl+P');
  // Row numbers count from 1, so 5 is Essen. It comes twice because the two copies set before
  // still hold.
  expect(textsOf((await printedPdfs(app, 2))[1]!)).toEqual(['Essen', 'Essen']);
});

test('Rows are chosen, sorted, put in order and printed by keys alone', async () => {
  const { app, window } = await openDesign(rows());
  await window.showTab('Print');
  await window.click('Data Rows');
  await press(window, 'Tab Enter');
  await window.see('Rows to Print');
  // Chooses Aachen, goes two rows down to Bremen, chooses it and adds one more label of it.
  await press(window, 'Space ArrowDown ArrowDown Space +');
  await window.see('Print 3 Labels (2 Rows)');
  // Up to the heads of the columns, and there past what the first one offers to the button that sorts by row number.
  await press(window, 'ArrowUp ArrowUp ArrowUp ArrowRight ArrowRight ArrowRight Enter Enter');
  expect((await shownRows(window))[0]).toBe('Ulm');
  await press(window, 'ArrowDown Shift+Tab Enter Tab Home Alt+ArrowDown');
  expect(await shownRows(window)).toEqual(['Bremen', 'Aachen']);
  await press(window, 'Shift+Tab Shift+Tab Shift+Tab Enter');
  const [pdf] = await printedPdfs(app);
  // The order in the dialog is the order of the print, and Bremen takes its second label along to
  // the front.
  expect(textsOf(pdf!)).toEqual(['Bremen', 'Bremen', 'Aachen']);
});

test('A long print can be cancelled over the table that it was begun in', async () => {
  // So many labels keep the print going long enough to be cancelled.
  const data = Array.from({ length: 3000 }, (_, index) => ({ CITY: `City ${index}` }));
  const { window } = await openDesign({ ...rows(), header: ['CITY'], data });
  await window.showTab('Print');
  await window.click('[aria-label="Choose Rows"]');
  await window.see('Rows to Print');
  await window.click('Data Rows');
  await window.click('ALL');
  // Closes the help, and not the dialog.
  await window.press('Escape');
  await window.click('Print 3000 Rows');
  await window.see('Labels Remaining');
  await window.press('Escape');
  await window.click('Cancel');
  await window.seeNot('Cancelling');
  // The button still offers all rows, so cancelling has closed neither the dialog nor dropped the
  // choice.
  await window.see('Print 3000 Rows');
});

test('A file is shared by its link, used in a design, and another one takes its place when it is gone', async () => {
  const server = createServer(({ url }, response) => {
    // Any other address answers with a redirect that names no target, which is the error that the
    // alert below has to show.
    response.statusCode = url === '/cities.csv' ? 200 : 302;
    response.end('City,Zip\nRome,1\n');
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await until(async () => server.listening, 'No server');
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const { app, window } = await openDesign();
  await window.click('Shared');
  await window.type(`${address}/missing.csv`);
  await window.press('Enter');
  await window.see('[role=alert]');
  const alert = await window.evaluate(() => document.querySelector('[role=alert]')?.textContent);
  expect(alert).toMatch(/^Redirect response .*Location header$/);
  expect(await obstacles(window)).toEqual([]);
  // Replaces the refused link in the same form, which must still work after an error.
  await window.fill('URL', `${address}/cities.csv`);
  await window.click('Add');
  // As direct links are told apart.
  await window.see('127.0.0.1');
  await window.click('Use');
  await window.click('1 Row');
  await window.see('Reload Now');
  expect(await obstacles(window)).toEqual([]);
  await window.press('Escape');
  expect(await obstacles(window)).toEqual([]);
  await window.click('Home');
  const home = await app.home();
  expect(await obstacles(home)).toEqual([]);
  await home.click('Options');
  await home.click('Delete');
  // The design is still open while its source is deleted at home. Its window has to notice this by
  // itself and offer the field for another link.
  await window.see('Shared Import Unavailable');
  await window.see('Enter URL');
});
