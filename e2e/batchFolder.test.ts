/*
 * Puts data files into a folder that a design watches and checks that their rows are printed, in
 * which window, and when a file is removed. The tests read the result from the PDFs or from the
 * transfers to a simulated USB printer, and take the disappearance of a file as the sign that its
 * order is done. Several tests kill the program, unplug the printer or move the folder in the
 * middle, because a label must be neither lost nor printed twice then.
 */
import {
  appendFileSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { wait } from '../src/lib/promises';
import { DataSourceRecord, type PrintJobRecord } from '../src/model/records';
import { cityDesign } from './designs';
import { startTavrel, testFolder, until } from './helper';
import { shownRow } from './labels';
import { printedPdfs, textsOf } from './printed';
import { argox, simulatedUsb } from './usb';

/**
 * Names that begin with a dot are left out, so hidden files do not disturb the comparisons.
 */
const shownIn = (folder: string) => readdirSync(folder).filter((name) => !name.startsWith('.'));

test('Files in the batch folder print all their rows in their order, and are removed then', async () => {
  const folder = testFolder();
  const batch = join(folder, 'batch');
  mkdirSync(batch);
  // Present before the start, so it must be announced and left alone rather than printed.
  writeFileSync(join(batch, 'mine.csv'), 'City,Zip\nHere before,0\n');
  const rows = { header: ['CITY', 'ZIP'], data: [{ CITY: 'Old', ZIP: '0' }] };
  const app = await startTavrel({ args: [cityDesign(folder, { batchPath: batch, ...rows })] });
  const window = await app.design('Cities');
  await window.click('Allow');
  await window.see('1 data file was in the batch folder already.');
  // What somebody leaves here is meant for his own labels.
  await window.fill('Data Rows', '1');
  // Neither the single row nor the three copies may affect an order: below, both rows of each file
  // are expected once.
  await window.fill('Copies', '3');
  await new Promise((done) => setTimeout(done, 1000));
  // The number of files can be raised through the environment for a longer run.
  const count = Number(process.env.BATCH ?? 5);
  for (let i = 1; i <= count; i++)
    writeFileSync(join(batch, `order ${i}.csv`), `City,Zip\nOrder,${i}\nLast,${i}\n`);
  const pdfs = await printedPdfs(app, count);
  // The order of files and of rows both count: two files would give Order 1, Last 1, Order 2, Last
  // 2.
  expect(pdfs.flatMap(textsOf)).toEqual(
    Array.from({ length: count }, (_, i) => [`Order ${i + 1}`, `Last ${i + 1}`]).flat(),
  );
  writeFileSync(join(batch, 'faulty.xlsx'), 'PK\x03\x04 this is no workbook');
  writeFileSync(join(batch, 'other.csv'), 'Town;Street\nBonn;Elm 1\n');
  // The box about the workbook may stand in front of it.
  const notes = () => window.evaluate(() => document.querySelector('[role=status]')?.textContent ?? '');
  const fault = 'other.csv in the batch folder: The label shows none of its columns: TOWN, STREET.';
  await until(async () => (await notes()).includes(fault), 'Not told');
  await until(async () => shownIn(batch).length === 3, 'Not removed');
  // The printed orders are gone. What could not be printed stays, and so does the file that was
  // there first.
  expect(shownIn(batch)).toEqual(['faulty.xlsx', 'mine.csv', 'other.csv']);
  expect(app.log('renderer.log')).toMatch(/faulty\.xlsx was not printed/);
  await window.see('Import Error');
  await window.click('OK');
  await window.see('Choose File');
  // Writing the old file again makes it an order. The slice skips the PDFs of the first orders and
  // leaves the new one.
  writeFileSync(join(batch, 'mine.csv'), 'City,Zip\nWritten anew,0\n');
  expect((await printedPdfs(app, count + 1)).slice(count).flatMap(textsOf)).toEqual(['Written anew 0']);
});

test('An order prints beside the work in the window, as the design was saved, and leaves both as they are', async () => {
  const folder = testFolder();
  const batch = join(folder, 'batch');
  mkdirSync(batch);
  // The user's own data, with the second row, Bonn, selected. It is compared with the saved file
  // at the end.
  const own = {
    header: ['CITY', 'ZIP'],
    data: [
      { CITY: 'Ulm', ZIP: '89073' },
      { CITY: 'Bonn', ZIP: '53111' },
    ],
    dataSource: DataSourceRecord({ resource: 'table' }),
    selectedRow: 1,
  };
  const path = cityDesign(folder, { ...own, batchPath: batch });
  const app = await startTavrel({ args: [path] });
  const window = await app.design('Cities');
  await window.click('Allow');
  await window.seeNot('Allow');
  await wait(1000);
  await window.click('Data');
  // An edit that is not saved. The orders must not pick it up, and it must survive them.
  await window.fill('CITY', 'Köln');
  writeFileSync(join(batch, 'order 1.csv'), 'City,Zip\nOrder,1\nLast,2\n');
  await window.see('Printed from the batch folder: order 1.csv, 2 labels.');
  writeFileSync(join(batch, 'order 2.csv'), 'City,Street\nTown,Elm\n');
  await window.see('Printed from the batch folder: order 2.csv, 1 label.');
  await window.seeNot('order 1.csv');
  // The second order has no Zip column, so its label shows the city alone and no value from the
  // design's own rows.
  expect((await printedPdfs(app, 2)).flatMap(textsOf)).toEqual(['Order 1', 'Last 2', 'Town']);
  expect(await shownRow(window)).toContain('Bonn');
  await window.click('Print');
  await window.press('Ctrl+P');
  // The user's own print comes last and still has the city typed before the orders came.
  expect(textsOf((await printedPdfs(app, 3)).at(-1)!)).toEqual(['Köln']);
  const written = statSync(path).mtimeMs;
  await window.press('Ctrl+S');
  // The file is read after its modification time has changed, or the old content could be
  // compared.
  await until(async () => statSync(path).mtimeMs !== written, 'Not saved');
  // The rows of the orders must not have replaced the imported ones, nor moved the selected row.
  expect(JSON.parse(readFileSync(path, 'utf8')).dataImport).toMatchObject(own);
});

test('A copy of a design asks which of the two prints the orders, and each order comes out once', async () => {
  const folder = testFolder();
  const batch = join(folder, 'batch');
  mkdirSync(batch);
  // The copy is made from this file, so both designs name the same batch folder.
  const design = cityDesign(folder, { batchPath: batch });
  const copy = join(folder, 'Copy.tqc');
  copyFileSync(design, copy);
  const app = await startTavrel({ args: [design] });
  const first = await app.design('Cities');
  await first.click('Allow');
  await wait(1000);
  await first.drop('#label', [copy]);
  const second = await app.design('Copy');
  await second.click('Allow');
  await second.see('Cities prints the files that are put into the folder');
  // The choice takes the folder away from the first window, which is told so further down.
  await second.click('Only Copy');
  await wait(1000);
  const printed = async (count: number) =>
    (await printedPdfs(app, count)).map((pdf) => [/tv-preview-(\w+)/.exec(pdf)?.[1], ...textsOf(pdf)]);
  writeFileSync(join(batch, 'one.csv'), 'City,Zip\nRome,1\n');
  expect(await printed(1)).toEqual([['Copy', 'Rome 1']]);
  await first.see('Copy prints the files that are put into the folder');
  // The folder is given back, so that the change is tested in both directions.
  await first.click('Only Cities');
  await wait(4000);
  writeFileSync(join(batch, 'two.csv'), 'City,Zip\nOslo,2\n');
  await second.see('Cities prints the files that are put into the folder');
  await second.click('Only Cities');
  await until(async () => shownIn(batch).length === 0, 'Not removed');
  // The list holds everything printed so far: a second Rome or a second Oslo would show up here.
  expect(await printed(2)).toEqual([
    ['Copy', 'Rome 1'],
    ['Cities', 'Oslo 2'],
  ]);
});

test('A batch file stays while its labels wait for the printer, and when they are cancelled', async () => {
  const usb = simulatedUsb(argox);
  const folder = testFolder();
  // The batch folder is the one that holds the design itself.
  const app = await startTavrel({
    args: [cityDesign(folder, { batchPath: folder, header: ['CITY'], data: [{ CITY: 'Old' }] })],
    env: usb.env,
  });
  const window = await app.design('Cities');
  await window.click('Allow');
  await window.click('[aria-label=Printer]');
  await window.click('Argox CP-3140');
  await window.fill('Data Rows', 'ALL');
  // The first label is cut off in the middle, and then the cable is out.
  usb.plugIn({ ...argox, room: 1000 });
  const orders = join(folder, 'orders.csv');
  writeFileSync(orders, 'City,Zip\nRome,1\nOslo,2\n');
  // The tests recognize a label by this text in the bytes. Seeing it means that printing has begun
  // before the cable is pulled.
  await until(async () => usb.takeTransfers('A1').some(({ bytes }) => bytes.includes('GW0,0,')), 'No label');
  usb.unplug('A1');
  await window.see('The printer is no longer connected');
  await new Promise((done) => setTimeout(done, 4000));
  // Some seconds without a printer must not make the order count as done.
  expect(existsSync(orders)).toBe(true);
  usb.plugIn(argox);
  await window.click('Resume');
  // The file goes once the rest has been printed after Resume.
  await until(async () => !existsSync(orders), 'Not removed');

  // Most of its labels are still to be drawn when the user stops it.
  usb.takeTransfers('A1');
  const many = join(folder, 'many.csv');
  // Two thousand rows leave plenty of time to cancel after the first label has been seen.
  writeFileSync(many, `City,Zip\n${'Rome,1\n'.repeat(2000)}`);
  // The transfers of the first order were taken out before, so a label found here belongs to this
  // file.
  await until(async () => usb.takeTransfers('A1').some(({ bytes }) => bytes.includes('GW0,0,')), 'No label');
  await window.click('Cancel');
  await until(async () => app.log('renderer.log').includes('many.csv was not printed'), 'Taken for printed');
  // A cancelled order keeps its file, and the window offers to go on from a label.
  expect(existsSync(many)).toBe(true);
  await window.see('Print from Label');
});

test('An order that a sudden end cut off goes on with a click, and each of its labels comes out once', async () => {
  const usb = simulatedUsb(argox);
  const folder = testFolder();
  const path = cityDesign(folder, { batchPath: folder, header: ['CITY'], data: [{ CITY: 'Old' }] });
  const app = await startTavrel({ args: [path], env: usb.env });
  const window = await app.design('Cities');
  await window.click('Allow');
  await window.click('[aria-label=Printer]');
  await window.click('Argox CP-3140');
  const written = statSync(path).mtimeMs;
  // The chosen printer has to be in the file, because the second start reads the design from
  // there.
  await window.press('Ctrl+S');
  await until(async () => statSync(path).mtimeMs !== written, 'Not saved');
  let labels = 0;
  const count = () => {
    // Taking the transfers empties the list, so the count is added up over the calls. They are
    // joined first because a label's mark may be split between two transfers. Latin-1 turns each
    // byte into one character, and two marks split the text into three parts, hence the minus one.
    const texts = usb.takeTransfers('A1').map(({ bytes }) => bytes.toString('latin1'));
    labels += texts.join('').split('GW0,0,').length - 1;
    return labels;
  };
  const many = join(folder, 'many.csv');
  writeFileSync(many, `City,Zip\n${Array.from({ length: 60 }, (_, row) => `City ${row + 1},1\n`).join('')}`);
  // Some labels must be out and others still missing when the program is killed.
  await until(async () => count() >= 5, 'No labels');
  app.process.kill('SIGKILL');
  await app.ended;

  const again = await startTavrel({ data: app.data, args: [path], env: usb.env });
  const design = await again.design('Cities');
  await design.see('many.csv in the batch folder: The program ended while it was printing.');
  // Whoever looks at the printer knows of the label that nobody else is sure of.
  const out = count();
  writeFileSync(join(folder, 'later.csv'), 'City,Zip\nLater,1\n');
  // The interrupted order waits for its click and must not hold up the next one.
  await until(async () => count() === out + 1, 'The next order waits');
  // With 7 labels out, the button says "Print from Label 8".
  await design.click(`Print from Label ${out + 1}`);
  await until(async () => !existsSync(many), 'Not removed');
  // Sixty labels of the long order and one of the later one.
  expect(count()).toBe(61);
  const cities = again.messages
    .filter(({ name }) => name === 'startPrintJob')
    .map(({ payload }) => (payload as PrintJobRecord).variables!.CITY);
  // Just the messages of the second program are read. With 7 labels out they are Later, then City
  // 8 to City 60, so no row is skipped or repeated at the break.
  expect(cities).toEqual(['Later', ...Array.from({ length: 60 - out }, (_, i) => `City ${out + i + 1}`)]);
});

test('An order that waited for its printer when the program ended prints with a click after the next start', async () => {
  const usb = simulatedUsb();
  const folder = testFolder();
  const path = cityDesign(folder, { batchPath: folder });
  const saved = JSON.parse(readFileSync(path, 'utf8'));
  // The printer is written into the file directly, since it is not connected and can not be chosen
  // in the window.
  writeFileSync(path, JSON.stringify({ ...saved, printerId: 'Argox-USB-A1' }));
  const app = await startTavrel({ args: [path], env: usb.env });
  const window = await app.design('Cities');
  for (const button of ['Allow', 'Dismiss']) await window.click(button);
  await wait(1000);
  const order = join(folder, 'order.csv');
  writeFileSync(order, 'City,Zip\nRome,1\n');
  // The order has been noticed and is waiting, which is the state that the kill has to interrupt.
  await window.see('The labels of the batch folder wait for it');
  app.process.kill('SIGKILL');
  await app.ended;

  // Connected before the second start, so a missing printer is no longer what holds the order
  // back.
  usb.plugIn(argox);
  const again = await startTavrel({ data: app.data, args: [path], env: usb.env });
  const design = await again.design('Cities');
  await design.see('1 data file was in the batch folder already');
  // Even with the printer there, the order waits for a click.
  expect(existsSync(order)).toBe(true);
  await design.click('Print from Label 1');
  await until(async () => !existsSync(order), 'Not removed');
  // Exactly one label, so the wait before the kill did not cause a second print.
  expect(usb.takeTransfers('A1').filter(({ bytes }) => bytes.includes('GW0,0,'))).toHaveLength(1);
});

test('Orders come out once each, whatever their names and whatever happens to their folder', async () => {
  const folder = testFolder();
  const batch = join(folder, 'Aufträge');
  mkdirSync(batch);
  const app = await startTavrel({ args: [cityDesign(folder, { batchPath: batch })] });
  const window = await app.design('Cities');
  await window.click('Allow');
  await wait(1000);
  const put = (name: string, city: string) =>
    writeFileSync(join(batch, `${name}.csv`), `City,Zip\n${city},1\n`);
  // Sorted, because the files may be taken in any order.
  const printed = async (count: number) => (await printedPdfs(app, count)).flatMap(textsOf).sort();
  // A Mac writes "é" as two letters.
  const names = [
    'Café'.normalize('NFC'),
    'Café'.normalize('NFD'),
    'order',
    'ORDER',
    '注文 №1',
    'طلب',
    '100% #1?&+',
  ];
  // The city differs from file to file: "City X", "City XX" and so on. A lost or repeated order
  // can thus be told from the texts.
  for (const [i, name] of names.entries()) put(name, `City ${'X'.repeat(i + 1)}`);
  const cities = names.map((_, i) => `City ${'X'.repeat(i + 1)} 1`);
  // A sorted copy, which leaves the list itself in the order of the names.
  expect(await printed(names.length)).toEqual(cities.toSorted());
  await until(async () => shownIn(batch).length === 0, 'Not removed');

  // The share is away, and comes back with an order.
  renameSync(batch, `${batch} away`);
  await window.see('Nothing prints from the batch folder for now');
  // Written while the folder has its other name, so the order is already inside when the folder
  // returns.
  writeFileSync(join(`${batch} away`, 'night.csv'), 'City,Zip\nNight,1\n');
  renameSync(`${batch} away`, batch);
  await window.seeNot('Nothing prints from the batch folder for now');
  expect(await printed(names.length + 1)).toEqual([...cities, 'Night 1'].sort());

  writeFileSync(join(batch, 'empty.csv'), '');
  await window.see('there are no rows to load');
  await window.click('OK');
  await window.see('empty.csv in the batch folder');
  // The same name gets a row now. That the empty file failed before must not keep this one from
  // printing.
  put('empty', 'Full');
  expect(await printed(names.length + 2)).toEqual([...cities, 'Full 1', 'Night 1'].sort());
  await until(async () => shownIn(batch).length === 0, 'Not removed');
  // Read once more after the folder is empty: seven names, the night order and the filled file
  // make nine labels.
  expect(await printed(0)).toHaveLength(names.length + 2);
});

test('A folder that hangs while the design opens is told, and prints once it answers', async () => {
  const [data, folder] = [testFolder(), testFolder()];
  const batch = join(folder, 'batch');
  mkdirSync(batch);
  const design = cityDesign(folder, { batchPath: batch });
  // The folder is already assigned to the design in the settings, so the test has no Allow to
  // click and the folder is used from the start.
  writeFileSync(join(data, 'Settings'), JSON.stringify({ outputFolders: { [batch]: [design] } }));
  const hangs = join(folder, 'hangs');
  writeFileSync(hangs, '');
  // Node loads this module before the program's own code.
  const hook = `--import ${join(import.meta.dirname, 'hangingFolder.mjs')}`;
  const app = await startTavrel({ data, args: [design], env: { HANGING_FOLDER: batch, NODE_OPTIONS: hook } });
  const window = await app.design('Cities');
  await window.see('Nothing prints from the batch folder for now');
  // Removing this file ends the hang. The notice must then go away without any click.
  rmSync(hangs);
  await window.seeNot('Nothing prints from the batch folder for now');
  await wait(1000);
  writeFileSync(join(batch, 'order.csv'), 'City,Zip\nRome,1\n');
  expect((await printedPdfs(app)).flatMap(textsOf)).toEqual(['Rome 1']);
});

test('A batch file that grows while it is printed gives each row once', async () => {
  const folder = testFolder();
  const app = await startTavrel({ args: [cityDesign(folder, { batchPath: folder })] });
  const window = await app.design('Cities');
  await window.click('Allow');
  await wait(1000);
  const orders = join(folder, 'orders.csv');
  // One row at first, which is printed before the file grows.
  writeFileSync(orders, 'City,Zip\nRome,1\n');
  await printedPdfs(app);
  for (const line of ['Oslo,2\n', 'Bonn,3\n', 'Kiel,4\n']) {
    appendFileSync(orders, line);
    // The lines come apart from each other, so the file changes again and again while its rows are
    // handled.
    await wait(1500);
  }
  await until(async () => !existsSync(orders), 'Not removed');
  // Rome must not come again with the added rows, although it is still in the file.
  expect((await printedPdfs(app, 2)).flatMap(textsOf)).toEqual(['Rome 1', 'Oslo 2', 'Bonn 3', 'Kiel 4']);
  // The design lies in the batch folder itself and must be all that remains.
  expect(shownIn(folder)).toEqual(['Cities.tqc']);

  // What the user imports later is followed as before.
  const list = join(testFolder(), 'list.csv');
  // In a folder of its own, so that it counts as an import and not as an order.
  writeFileSync(list, 'City,Zip\nUlm,5\n');
  await window.showTab('Data');
  await window.drop('#label', [list]);
  await until(async () => (await shownRow(window)) === 'Ulm, 5', 'Not imported');
  writeFileSync(list, 'City,Zip\nAalen,66\n');
  // The window must show the new row without a second import, so orders have not switched off the
  // following of imported files.
  await until(async () => (await shownRow(window)) === 'Aalen, 66', 'Not followed');
});
