/*
 * Prints the same 24 numbered labels by a print queue, on sheets, to a label printer and into
 * pictures, and four of them to a network printer, with some of the roads disturbed on the way.
 * Simulated printers collect what arrives, and each road's result is compared with the numbers, so
 * a lost label and a repeated one both fail. The roads share one app and mostly one design, so
 * their order matters: each starts from the printer, layout and rows that the one before has left.
 */
import { mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { wait } from '../src/lib/promises';
import { Cups } from './cups';
import { text, writeDesign } from './designs';
import { startTavrel, until } from './helper';
import { choosePrinter } from './labels';
import { announcePrinters, NetworkPrinter } from './networkPrinter';
import { printEnded, printedPdfs, textsOf } from './printed';
import { argox, simulatedUsb, withoutPaper } from './usb';

announcePrinters();

/**
 * '101' to '124'. All have three digits, so sorting them as text keeps them in the order of their
 * values.
 */
const numbers = Array.from({ length: 24 }, (_, i) => String(i + 101));
/**
 * A page may hold several labels, so ['103 101', '102'] becomes ['101', '102', '103']. Repeats are
 * kept, and a label printed twice makes the list too long.
 */
const inOrder = (found: readonly string[]) => found.flatMap((page) => page.split(' ')).sort();

test('Each number comes out once by each road, whatever happens on the way', {
  timeout: 240_000,
}, async () => {
  const [usb, cups, lab] = [simulatedUsb(argox), new Cups(), new NetworkPrinter('Lab')];
  await Promise.all([cups.start(), lab.start()]);
  cups.addPrinter('Office', 'Office');
  const app = await startTavrel({ env: { ...usb.env, ...cups.env } });
  const rows = { header: ['NO'], data: numbers.map((NO) => ({ NO })), selectedRow: 0 };
  const pictures = {
    MOCK_MODE: 'MOCK_MODE_SAVE',
    MOCK_SAVE_LOCATION: 'Pictures',
    MOCK_SAVE_FILENAME: '{NO}',
  };
  const [path, pictured] = ['Numbers.tqc', 'Pictured.tqc'].map((name) => join(app.data, name));
  writeDesign(path!, [text('{NO}', 0, 0)], { fullSVG: true }, rows);
  writeDesign(pictured!, [text('{NO}', 0, 0)], { printerConfig: pictures }, rows);
  const home = await app.home();
  await home.drop('Tavrel', [path!]);
  const design = await app.design('Numbers');
  await design.fill('Data Rows', 'ALL');

  // A queue of the print system that is stopped.
  await choosePrinter(design, 'Office');
  // Stopped before printing starts, so that the job meets a stopped queue. The reason given here
  // must come back in the message to the user.
  cups.run('cupsdisable', ['-r', 'Holiday', 'Office']);
  await design.click('Print');
  await design.see('Office is stopped: Holiday');
  // The queue has to run again before Resume is clicked.
  cups.run('cupsenable', ['Office']);
  await design.click('Resume');
  const jobs = await cups.printed(numbers.length);
  await printEnded(app);
  expect(inOrder(jobs.flatMap(({ pdf }) => textsOf(pdf)))).toEqual(numbers);

  // Sheets.
  await choosePrinter(design, 'Print Preview');
  await design.click('Many Labels');
  await design.click('Print');
  const [sheets] = await printedPdfs(app);
  expect(inOrder(textsOf(sheets!))).toEqual(numbers);

  // A printer of the network, which takes one label at a time.
  await design.click('Single Label');
  await choosePrinter(design, lab.model);
  // Rows 1 to 4 are the numbers 101 to 104.
  await design.fill('Data Rows', '1-4');
  await design.click('Print');
  const papers = await lab.printed(4);
  await printEnded(app);
  expect(inOrder(papers.flatMap(({ pdf }) => textsOf(pdf)))).toEqual(numbers.slice(0, 4));

  // A label printer: no paper, a window that is closed, a cable that is out for a moment.
  await choosePrinter(design, 'Argox CP-3140');
  await design.fill('Data Rows', 'ALL');
  await design.click('Print');
  const labels: string[] = [];
  // Counts add up over the calls: 2, 12 and 24 are totals since printing began. Each poll appends
  // what it takes, so a transfer must be handed over only once.
  const comesTo = (count: number) =>
    until(
      async () => {
        // latin1 turns each byte into one character, so different bytes stay different when the
        // labels are compared as strings.
        const jobs = usb.takeTransfers('A1').map(({ bytes }) => bytes.toString('latin1'));
        labels.push(...jobs.filter((job) => job.includes('GW0,0,')));
        return labels.length >= count;
      },
      `Not ${count} labels`,
      () => String(labels.length),
    );
  await comesTo(2);
  usb.plugIn(withoutPaper);
  await design.see('Media out');
  await design.clickClose();
  await design.click('Keep Printing');
  usb.plugIn(argox);
  await comesTo(12);
  usb.unplug('A1');
  await wait(300);
  usb.plugIn(argox);
  await comesTo(numbers.length);
  await printEnded(app);
  // The length shows that none is missing or extra, the set that none is repeated: one label
  // printed twice in place of another would give 24 and 23.
  expect([labels.length, new Set(labels).size]).toEqual([numbers.length, numbers.length]);

  await home.drop('Tavrel', [pictured!]);
  const files = await app.design('Pictured');
  await files.fill('Data Rows', 'ALL');
  await files.click('Print');
  await files.click('Allow');
  const folder = join(app.data, 'Pictures');
  // Reading a folder that doesn't exist would throw in the first poll; with recursive, it's no
  // error if the folder is already there.
  mkdirSync(folder, { recursive: true });
  // One that is being written has another name until it's whole.
  const written = () => readdirSync(folder).filter((name) => name.endsWith('.png'));
  await until(async () => written().length >= numbers.length, 'Pictures are missing');
  expect(written().sort()).toEqual(numbers.map((number) => `${number}.png`));
});
