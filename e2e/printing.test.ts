/*
 * Prints designs into PDFs or pictures and checks what is left behind: the pages, the design on
 * the screen and on the disk, the print log and the files in folders that a design names. Each
 * test writes its design or takes an example, starts the app with it and works in its window. The
 * PDFs of one app add up, so a later print is awaited by the count so far plus one. Where a print
 * is refused or writes a file of its own, the test waits for its end before it starts the next.
 */
import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, dirname, join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import type { PrintJobRecord } from '../src/model/records';
import { text, writeDesign } from './designs';
import { startTavrel, testFolder, until } from './helper';
import { type Colours, coloursOf, pagesOf, printEnded, printedPdfs, textsOf } from './printed';

const examples = resolve(import.meta.dirname, '../examples');

test('Printing from the menu leaves the design as it was', async () => {
  const folder = testFolder();
  const path = join(folder, 'Parcel.tqc');
  copyFileSync(join(examples, 'Shipping label.tqc'), path);
  const app = await startTavrel({ args: [path] });
  const design = await app.design('Parcel');
  await design.seeNot('Loading...');
  // Runs in the window and gives the canvas as a data URL, so two pictures are equal only if their
  // pixels are.
  const onScreen = () =>
    design.evaluate(() => document.querySelector<HTMLCanvasElement>('#canvas-id-user')!.toDataURL());
  await design.click('[role=tab]:last-child');
  const before = await onScreen();
  await design.press('Ctrl+P');
  const [pdf] = await printedPdfs(app);
  // The pages are only counted here, so a coarse 20 DPI is enough.
  expect(pagesOf(pdf!, 20)).toHaveLength(1);
  expect(await onScreen()).toBe(before);
  expect(await design.evaluate(() => document.title)).toBe('Parcel.tqc');
  expect(readFileSync(path)).toEqual(readFileSync(join(examples, 'Shipping label.tqc')));
});

test('A label in colours prints them on white paper, upright and turned, at any quality', async () => {
  const folder = testFolder();
  const red = text('RED', -500, -200, { fill: '#E00000', fontSize: 300, width: 1000, staticWidth: 1000 });
  const objects = [{ ...red, config: { ...red.config, fill: '#E00000', fillKey: '#E00000' } }];
  const inColours = { COLOR_MODE: 'COLOR_MODE_FULL' };
  // Each key is the name of the file and, later, of the window that is looked up.
  const labels = {
    Upright: { printerConfig: inColours },
    Turned: { printerConfig: inColours, rotate: true },
    Fine: { printerConfig: { ...inColours, MOCK_IMAGE_QUALITY: 95 } },
  };
  const paths = Object.entries(labels).map(([name, label]) => {
    const path = join(folder, `${name}.tqc`);
    writeDesign(path, objects, label);
    return path;
  });
  const app = await startTavrel({ args: paths });
  const printed: Colours[] = [];
  for (const name of Object.keys(labels)) {
    await (await app.design(name)).press('Ctrl+P');
    // The newest PDF is last, and it belongs to the design just printed, because the next one
    // waits for it.
    const pdf = (await printedPdfs(app, printed.length + 1)).at(-1)!;
    printed.push(coloursOf(pdf));
  }
  const [upright, turned, fine] = printed;
  // Turning the label swaps the sides of its page.
  expect(upright!.width).toBe(turned!.height);
  expect(upright!.red).toBeGreaterThan(0.02);
  // The remaining 3% leave room for the blended edges of the letters.
  expect(upright!.red + upright!.white).toBeGreaterThan(0.97);
  for (const { red, white } of [turned!, fine!]) {
    // Two digits mean that the shares may differ by less than 0.005.
    expect(red).toBeCloseTo(upright!.red, 2);
    expect(white).toBeCloseTo(upright!.white, 2);
  }
});

test('The print log gets a line for each label, fixed or from a script', async () => {
  const folder = testFolder();
  const path = join(folder, 'Addresses.tqc');
  const saved = JSON.parse(readFileSync(join(examples, 'Address label.tqc'), 'utf8'));
  saved.printLog = { enabled: true, path: folder, filename: 'labels', format: 'fixed' };
  // Two rows are printed, so the log gets two lines.
  saved.labelConfig.printerConfig.PRINTER_ROWS = '2-3';
  writeFileSync(path, JSON.stringify(saved));
  const app = await startTavrel({ args: [path] });
  const design = await app.design('Addresses');
  await design.seeNot('Loading...');
  await design.click('Print');
  await printedPdfs(app);
  const lines = () => readFileSync(join(folder, 'labels.csv'), 'utf8').split('\n');
  const [header, second, third, ...rest] = lines();
  // The file ends with a line break, so splitting it leaves one empty string after the last line.
  expect([header, rest]).toEqual(['DATETIME, DESIGN, COMPUTER, PRINTER, ROW, COPIES, VARIABLES', ['']]);
  // Row 2 comes first, in one copy. The variables are JSON inside a quoted CSV field, which is why
  // their quotes are doubled.
  expect(second).toMatch(
    /^"\w+ \d+, \d{4} [\d:]+ [AP]M","Addresses\.tqc",".+","Print Preview","2","1","\{""/,
  );
  // Rows count from 1 but the data from 0, so row 3 is at index 2.
  expect(third).toContain(saved.dataImport.data[2].NAME);

  await design.click('[aria-label="Print Log"]');
  await design.click('Custom');
  // What the script gives, before anything is printed.
  await design.see('"Printed on ');
  await design.click('Test Print');
  await printedPdfs(app, 2);
  // The header and the two fixed lines keep indexes 0 to 2, and the script's two lines are
  // appended after them.
  expect(lines().slice(3, 5)).toEqual(Array(2).fill(expect.stringMatching(/^Printed on .+\.\.\.$/)));

  // A folder that somebody chooses is found on each computer that shares it.
  mkdirSync(join(folder, 'Logs'));
  // The name has a dot of its own: .csv must be added after it, and .01 must not be taken for the
  // extension.
  await design.fill('Filename', 'Prints 2027.01');
  await design.click(basename(folder));
  await design.fill('Name', join(folder, 'Logs'));
  await design.press('Enter');
  await design.click('Test Print');
  await printedPdfs(app, 3);
  expect(readFileSync(join(folder, 'Logs/Prints 2027.01.csv'), 'utf8')).toContain('Printed on');
  await design.click('Close');
  await design.press('Ctrl+S');
  const storedPath = () => JSON.parse(readFileSync(path, 'utf8')).printLog.path;
  // The absolute path that was typed is stored relative to the design's folder. Saving goes on
  // after the key press, so the file is read until it has changed.
  await until(async () => storedPath() === 'Logs', 'Not saved');
});

test('A design logs into a hidden folder once that is allowed, also into one beside it, where programs have theirs', async () => {
  const folder = testFolder();
  const path = join(folder, 'Stranger.tqc');
  const settings = join(folder, '.config/program/settings.json');
  mkdirSync(dirname(settings), { recursive: true });
  // The log is aimed at this existing file, whose content shows whether anything was written.
  writeFileSync(settings, 'ours\n');
  const saved = JSON.parse(readFileSync(join(examples, 'hello.tqc'), 'utf8'));
  const place = { path: '.config/program', filename: 'settings.json' };
  writeFileSync(path, JSON.stringify({ ...saved, printLog: { ...place, enabled: true, format: 'fixed' } }));
  const app = await startTavrel({ args: [path] });
  const design = await app.design('Stranger');
  await design.seeNot('Loading...');
  await design.click('[role=tab]:last-child');
  await design.click('Print');
  await design.see('Stranger.tqc wants to log its prints in the folder');
  await design.press('Escape');
  await design.seeNot('Allow This Folder?');
  // Escape refuses the folder, and the refused print must not touch the file.
  expect(readFileSync(settings, 'utf8')).toBe('ours\n');
  await printEnded(app);
  await design.click('Print');
  await design.click('Allow');
  await printedPdfs(app);
  await printEnded(app);
  // Nobody clicks Allow this time: the permission given before has to last.
  await design.click('Print');
  await printedPdfs(app, 2);
  // These are the old line, one line for each of the two allowed prints, and the empty string
  // after the last break. The refused print added none.
  expect(readFileSync(settings, 'utf8').split('\n')).toHaveLength(4);
});

test("Each label, its job and its line in the log have the same of a script's random numbers", async () => {
  const folder = testFolder();
  const path = join(folder, 'Random.tqc');
  const rows = { header: ['CITY'], data: [{ CITY: 'Bern' }, { CITY: 'Rome' }], selectedRow: 0 };
  writeDesign(path, [text('{CITY} {SCRIPT:ID}', 0, 0)], { fullSVG: true }, rows);
  const saved = JSON.parse(readFileSync(path, 'utf8'));
  const [variable] = saved.canvasRecord.variables;
  const config = { js: 'context.result = Math.floor(Math.random() * 1e9);' };
  // The copy takes over whatever else a variable needs and replaces only what makes it a script.
  saved.canvasRecord.variables.push({ ...variable, name: 'ID', kind: 'SCRIPT', value: null, config });
  saved.printLog = { enabled: true, path: folder, filename: 'log', format: 'fixed' };
  saved.labelConfig.printerConfig.PRINTER_ROWS = 'ALL';
  writeFileSync(path, JSON.stringify(saved));
  const app = await startTavrel({ args: [path] });
  const design = await app.design('Random');
  await design.seeNot('Loading...');
  await design.click('Print');
  const [pdf] = await printedPdfs(app);

  const jobs = app.messages.filter(({ name }) => name === 'startPrintJob');
  const told = jobs.map(({ payload }) => (payload as PrintJobRecord).variables!);
  // A script that ran again for the job or the log would give another number there, as two draws
  // out of a billion hardly ever match.
  const numbers = new Set(told.map((variables) => variables['SCRIPT:ID']));
  expect(numbers.size).toBe(2);
  // The order counts too: the first page must show the first job's city and number.
  expect(textsOf(pdf!)).toEqual(told.map((variables) => `${variables.CITY} ${variables['SCRIPT:ID']}`));
  // Quotes are doubled within the CSV field, so the pattern looks for them in pairs.
  const logged = readFileSync(join(folder, 'log.csv'), 'utf8').matchAll(/""SCRIPT:ID"":""(\d+)""/g);
  expect(new Set(Array.from(logged, ([, number]) => number))).toEqual(numbers);
});

test('A folder that came with a design is confirmed once before its labels replace anything there', async () => {
  const folder = testFolder();
  const path = join(folder, 'Family.tqc');
  const family = join(folder, 'Pictures/family.png');
  mkdirSync(dirname(family));
  // This text is no picture, so a replaced file can be told from an untouched one.
  writeFileSync(family, 'ours');
  const saved = JSON.parse(readFileSync(join(examples, 'hello.tqc'), 'utf8'));
  saved.labelConfig.printerConfig = {
    MOCK_MODE: 'MOCK_MODE_SAVE',
    MOCK_SAVE_LOCATION: 'Pictures',
    MOCK_SAVE_FILENAME: 'family',
  };
  writeFileSync(path, JSON.stringify(saved));
  const app = await startTavrel({ args: [`tavrel://print?file=${path}&printer=preview`] });
  const design = await app.design('Family');
  // The link's failure, in its window.
  await design.see('Open it in Tavrel, print it there once and allow the folder.');
  await design.press('Enter');
  await design.click('Print');
  await design.see('Allow This Folder?');
  // Enter must not allow the folder, so that a key pressed in haste replaces nothing.
  await design.press('Enter');
  await design.seeNot('Allow This Folder?');
  expect(readFileSync(family, 'utf8')).toBe('ours');
  await printEnded(app);
  await design.click('Print');
  await design.click('Allow');
  // A PNG file starts with the byte 0x89, followed by these three letters.
  const isPicture = async () => readFileSync(family).subarray(1, 4).toString() === 'PNG';
  await until(isPicture, 'Not saved');
  await printEnded(app);
  // Puts the text back, as the picture from the print before would otherwise satisfy the next
  // check at once.
  writeFileSync(family, 'ours');
  await design.click('Print');
  await until(isPicture, 'Asked again');
});

test('A cancelled print shows no document, and the next one holds nothing of it', async () => {
  const app = await startTavrel({ args: [join(examples, 'Address label.tqc')] });
  const design = await app.design('Address');
  await design.seeNot('Loading...');
  await design.click('[role=tab]:last-child');
  // These are 6000 labels, enough for the print to be still running when Cancel is clicked.
  await design.fill('Data Rows', Array(2000).fill('1-3').join());
  await design.press('Ctrl+P');
  await design.click('Cancel');
  // The dialog has to be gone before the rows are changed for the next print.
  await design.seeNot('[role=dialog]');
  await design.fill('Data Rows', '1-2');
  await design.press('Ctrl+P');
  const pdfs = await printedPdfs(app);
  // A single PDF with the two pages of rows 1 and 2: the cancelled print neither left a document
  // nor added pages to this one.
  expect(pdfs.map((pdf) => pagesOf(pdf, 20).length)).toEqual([2]);
});
