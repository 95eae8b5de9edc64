/*
 * Runs the program end to end and checks which label a row number prints after the list on disk
 * has changed. A test saves designs in the data folder, drops or rewrites a list there, and then
 * prints in one of two ways: through the `pdf` route, as another program would, or by clicks in
 * the design's window. Both ways work on the same files, so rewriting a list between two prints
 * shows whose values come out. What the route answers is compared as an array of label texts, and
 * a refusal as an array that holds its message alone.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { utils, write } from '@e965/xlsx';
import { expect, onTestFinished, test } from 'vitest';
import { DataSourceRecord } from '../src/model/records';
import { text, writeDesign } from './designs';
import { printEnded, printedPdfs, textsOf } from './printed';
import { canMount, runProgram } from './programs';
import { startServers } from './servers';

// Which row a number means, while people do with their lists what they do.

type Servers = Awaited<ReturnType<typeof startServers>>;

/** Lays a file system over the folder that answers nothing, as a share does whose server hangs. */
const hang = async (folder: string): Promise<() => void> => {
  // The shell keeps /dev/fuse open as descriptor 3 and hands it to the mount, but nothing ever
  // reads requests from it, so whoever looks into the folder waits. `$0` is the folder, the first
  // argument after the script. The final `sleep` keeps the descriptor open for at most five
  // minutes.
  const mount = 'mount -i -t fuse -o fd=3,rootmode=40000,user_id=0,group_id=0 hang "$0" && echo hangs';
  const child = await runProgram(
    'sh',
    ['-c', `exec 3<>/dev/fuse; ${mount}; exec sleep 300`, folder],
    'hangs',
  );
  // Killing the process closes the descriptor, and the lazy unmount detaches the folder even while
  // something still uses it. A second call finds no process to signal and returns before `umount`,
  // which would fail on a folder that is no longer mounted.
  const end = () => {
    if (!child.kill()) return;
    execFileSync('umount', ['-l', folder]);
  };
  // Registered as well as returned: a test can end the hang midway, and one that fails earlier
  // still leaves no mount behind.
  onTestFinished(end);
  return end;
};

/** Prints rows by their numbers, as other programs ask for them. */
const printing = ({ data, get }: Servers) => {
  // One file serves all answers of a test, each replacing the one before, so the calls have to be
  // awaited one after another.
  const path = join(data, 'answer.pdf');
  return async (design: string, rows: string): Promise<readonly string[]> => {
    const answer = await get('pdf', { design, rows });
    const content = Buffer.from(await answer.arrayBuffer());
    if (!answer.ok) return [content.toString()];
    writeFileSync(path, content);
    return textsOf(path);
  };
};

/**
 * Waits for the home page first, because the request is sent from inside that page and its
 * relative address resolves against it.
 */
const openDesign = async ({ app, data }: Servers, name: string) => {
  const home = await app.home();
  await home.see('New Label');
  await home.evaluate(
    async (filePath) =>
      void (await fetch('/rpc/openDesign', { method: 'POST', body: JSON.stringify({ filePath }) })),
    join(data, `${name}.tqc`),
  );
  return app.design(name, 'Data');
};

// Both designs use the same three lines. New has no saved data, so the Greek titles are recognised
// and row 2 is Bo. Old was saved with the titles as its row 1, so its numbers keep counting them:
// 2 is Anna and 3 is Bo.
test('Titles in Greek are no row, but for a design that has counted them from the beginning', async () => {
  const servers = await startServers({ designs: { New: 'Badge', Old: 'Badge' } });
  const { data } = servers;
  const list = join(data, 'patients.csv');
  writeFileSync(list, 'Όνομα;Πόλη\nAnna;Rome\nBo;Oslo\n');
  const patient = [text('{COL_A} {COL_B}', 0, 0)];
  writeDesign(join(data, 'New.tqc'), patient, { fullSVG: true }, {});
  // The saved rows begin with the titles themselves, which is what marks this design as one that
  // counts them.
  const rows = [
    { COL_A: 'Όνομα', COL_B: 'Πόλη' },
    { COL_A: 'Anna', COL_B: 'Rome' },
  ];
  const sheet = utils.aoa_to_sheet([
    ['Όνομα', 'Πόλη'],
    ['Anna', 'Rome'],
    ['Bo', 'Oslo'],
  ]);
  const book = { SheetNames: ['A'], Sheets: { A: sheet } };
  writeFileSync(join(data, 'patients.xlsx'), write(book, { type: 'buffer', bookType: 'xlsx' }));
  const config = { path: 'patients.xlsx', cacheKey: 'old' };
  const dataSource = DataSourceRecord({ resource: 'filename', config });
  writeDesign(
    join(data, 'Old.tqc'),
    patient,
    { fullSVG: true },
    { dataSource, header: ['COL_A', 'COL_B'], data: rows },
  );
  const print = printing(servers);

  const fresh = await openDesign(servers, 'New');
  await fresh.drop('#label', [list]);
  await fresh.see('2 Rows');
  await fresh.showTab('Print');
  await fresh.click('[aria-label="Copies: number or variable"]');
  await fresh.see('COL_B · Πόλη');
  await fresh.press('Escape');
  expect(await print('New', '2')).toEqual(['Bo Oslo']);
  expect(await print('Old', '2, 3')).toEqual(['Anna Rome', 'Bo Oslo']);

  // Its owner may ask for the titles.
  const old = await openDesign(servers, 'Old');
  await old.drop('#label', [join(data, 'patients.xlsx')]);
  await old.seeNot('Loading...');
  expect(await print('Old', '2')).toEqual(['Anna Rome']);
  // Once the titles are taken as titles, three rows become two, and the number 2 moves from Anna
  // to Bo.
  await old.click('Generic');
  await old.see('2 Rows');
  expect(await print('Old', '2')).toEqual(['Bo Oslo']);

  // Whose line is it, when none of them says so?
  writeFileSync(list, 'Κλειώ;Μπάρι\nΔανάη;Κίελο\n');
  // Neither line repeats a title that the design knows, so the first could be titles or a person.
  // Even ALL is refused then, rather than printing one label too many or too few.
  expect(await print('New', 'ALL')).toEqual([expect.stringContaining('It has none of the titles')]);
});

// Each price tells where a label came from: 0.50 is saved in the design, 1.00 was read from the
// share before it hung, and 2.00 is in the file that can't be reached.
test('While the share with its list hangs, a program gets no old rows, and the user prints those whose age he reads', async ({
  skip,
}) => {
  skip(!canMount(), 'no folder can hang here');
  const servers = await startServers({ designs: { Prices: 'Badge' } });
  const { app, data } = servers;
  const share = join(data, 'share');
  mkdirSync(share);
  const write = (price: string) => writeFileSync(join(share, 'prices.csv'), `Name,Price\nTea,${price}\n`);
  write('1.00');
  const dataSource = DataSourceRecord({ resource: 'filename', config: { path: 'share/prices.csv' } });
  // Saved with an older price than the file has, so that the first print proves the file was read.
  const rows = {
    dataSource,
    header: ['NAME', 'PRICE'],
    data: [{ NAME: 'Tea', PRICE: '0.50' }],
    selectedRow: 0,
  };
  writeDesign(join(data, 'Prices.tqc'), [text('{NAME} {PRICE}', 0, 0)], { fullSVG: true }, rows);
  const print = printing(servers);
  const window = await openDesign(servers, 'Prices');
  expect(await print('Prices', '1')).toEqual(['Tea 1.00']);

  // Has to come before the hang, since this synchronous write would otherwise wait on the folder
  // itself and block the test.
  write('2.00');
  const answerAgain = await hang(share);
  expect(await print('Prices', '1')).toEqual([expect.stringMatching(/prices.csv can not be reached/)]);
  await window.see('its folder does not answer. The rows are those of');
  await window.showTab('Print');
  await window.fill('Data Rows', '1');
  await window.click('Print');
  expect(textsOf((await printedPdfs(app, 2)).at(-1)!)).toEqual(['Tea 1.00']);

  // With the mount gone, the folder shows the file written before it, and the window drops its
  // note without a click.
  answerAgain();
  await window.seeNot('its folder does not answer');
  expect(await print('Prices', '1')).toEqual(['Tea 2.00']);
  // Disconnected, it isn't there at all.
  renameSync(share, `${share} of old`);
  expect(await print('Prices', '1')).toEqual([expect.stringContaining('its folder is gone')]);
  renameSync(`${share} of old`, share);
  expect(await print('Prices', '1')).toEqual(['Tea 2.00']);
});

// Rows chosen from the list are remembered as articles and found again by name, although their
// position, lot and price all change. Typed numbers remain positions, whatever article stands
// there.
test("Today's list prints with the first click: the chosen articles at their new prices, and typed numbers as they stand", async () => {
  const servers = await startServers({ designs: { Prices: 'Badge' } });
  const { app, data } = servers;
  const list = join(data, 'prices.csv');
  const write = (rows: string) => writeFileSync(list, `Name,Lot,Price\n${rows}`);
  write('Tea,L0117,1.00\nMate,L0118,2.00\nCocoa,L0119,3.00\n');
  writeDesign(join(data, 'Prices.tqc'), [text('{NAME} {PRICE}', 0, 0)], { fullSVG: true }, {});
  const window = await openDesign(servers, 'Prices');
  await window.drop('#label', [list]);
  await window.see('3 Rows');
  await window.showTab('Print');
  await window.click('[aria-label="Choose Rows"]');
  await window.click('Cocoa');
  await window.click('Mate');
  await window.click('Print 2 Rows');
  // `count` is how many prints there are by then; the last of them is the one just asked for.
  const printed = async (count: number) => textsOf((await printedPdfs(app, count)).at(-1)!);
  expect(await printed(1)).toEqual(['Cocoa 3.00', 'Mate 2.00']);
  await printEnded(app);
  await window.press('Escape');

  // Coffee in front moves the others down by one. Had the choice been kept as rows 3 and 2, Mate
  // and Tea would print now.
  write('Coffee,L0120,4.00\nTea,L0121,1.10\nMate,L0122,2.20\nCocoa,L0123,3.30\n');
  await window.click('Print');
  expect(await printed(2)).toEqual(['Cocoa 3.30', 'Mate 2.20']);
  await printEnded(app);
  await window.fill('Data Rows', '2');
  // Row 2 was Tea when the number was typed and is Cocoa when it prints, so the number is looked
  // up in the newest list.
  write('Mate,L0124,2.50\nCocoa,L0125,3.50\n');
  await window.click('Print');
  expect(await printed(3)).toEqual(['Cocoa 3.50']);
});

// A lost column is refused to a program, which can't see a warning, while the window shows a note
// and prints the labels without the price.
test('Labels whose price got another title in the list print for who can read that on the Print tab, and for no program', async () => {
  const servers = await startServers({ designs: { Prices: 'Badge' } });
  const { app, data } = servers;
  const list = join(data, 'prices.csv');
  writeFileSync(list, 'Name,Price\nTea,1.00\nMate,2.00\n');
  writeDesign(join(data, 'Prices.tqc'), [text('{NAME} {PRICE}', 0, 0)], { fullSVG: true }, {});
  const print = printing(servers);
  const window = await openDesign(servers, 'Prices');
  await window.drop('#label', [list]);
  await window.see('2 Rows');
  writeFileSync(list, 'Name,Net price\nTea,1.00\nMate,2.00\n');
  const loss = 'The data has no column PRICE any more, which the label shows.';
  expect(await print('Prices', '2')).toEqual([expect.stringContaining(loss)]);
  await window.showTab('Print');
  await window.fill('Data Rows', 'ALL');
  const note = 'The labels print without it.';
  await window.see(note);
  await window.click('Print');
  expect(textsOf((await printedPdfs(app))[0]!)).toEqual(['Tea', 'Mate']);
  await window.showTab('Data');
  // A value typed for PRICE fills the gap, so the note goes. When the column returns, its 3.00 is
  // printed and not the typed 1.50.
  await window.fill('[aria-label=PRICE]', '1.50');
  await window.showTab('Print');
  await window.seeNot(note);
  writeFileSync(list, 'Name,Price\nTea,1.00\nMate,3.00\n');
  expect(await print('Prices', '2')).toEqual(['Mate 3.00']);

  // The next office's list says it in another way.
  const office = join(data, 'office.csv');
  writeFileSync(office, 'Name,Cost\nTea,5.00\n');
  await window.drop('#label', [office]);
  await window.see(note);
  // Undo takes back the dropped list, and with it the missing column.
  await window.press('Ctrl+Z');
  await window.seeNot(note);
});
