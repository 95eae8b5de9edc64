/*
 * Prints to simulated printers that announce themselves on the network, and looks at the jobs they
 * received. The tests cover a printer's own label size, its disappearance, its refusal of a label,
 * and cancelling while labels wait. Two of them also check that no PDF is left in the temporary
 * folder once printing has ended.
 */
import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { wait } from '../src/lib/promises';
import { startTavrel, type Tavrel, until } from './helper';
import { choosePrinter, openLabel, pageSizes } from './labels';
import { announcePrinters, NetworkPrinter } from './networkPrinter';
import { printEnded } from './printed';

// Has to be called here at the top, since it registers hooks for the tests below. Where nothing
// can announce printers, they are skipped.
announcePrinters();

/** Documents that no printer reads any more. */
const temporaryPdfs = (app: Tavrel) =>
  readdirSync(join(app.data, 'tavrel-temp'), { recursive: true, encoding: 'utf8' }).filter((name) =>
    name.endsWith('.pdf'),
  );

/**
 * Printers take seconds for each label and may be slow to leave the list.
 */
const patience = { timeout: 120_000 };

test(
  'A printer of the network prints labels of its size, and leaves the list when it is gone',
  patience,
  async () => {
    const printer = new NetworkPrinter('Label Maker 4');
    await printer.start({ paper: { width: 80, height: 40 }, seconds: 2 });
    const { app, design } = await openLabel();
    await choosePrinter(design, printer.model);
    await design.fill('Copies', '3');
    await design.click('Print');
    const [first] = await printer.printed(1);
    // Three copies are one job with a single page; the printer does the repeating.
    expect([first!.copies, pageSizes(first!.pdf)]).toEqual([3, ['80.0 x 40.0']]);
    expect(execFileSync('qpdf', ['--check', first!.pdf], { encoding: 'utf8' })).toContain(
      'No syntax or stream',
    );
    // Waits for the end of the print, before which the PDF may still be needed.
    await design.seeNot('Cancel');
    expect(temporaryPdfs(app)).toEqual([]);

    printer.switchOff();
    const start = Date.now();
    // The loop has no limit of its own. A printer that leaves late fails the check below, and one
    // that stays runs into the limit of the whole test.
    while (await design.shows(printer.model)) await wait(200);
    expect(Date.now() - start).toBeLessThan(40_000);
  },
);

test(
  'What a printer says against a label is read in the window, and the label can be sent again',
  patience,
  async () => {
    const [narrow, office] = [new NetworkPrinter('Narrow'), new NetworkPrinter('Office')];
    await narrow.start({ paper: { width: 50, height: 25 } });
    await office.start();
    const { design } = await openLabel();
    await choosePrinter(design, narrow.model);
    await design.click('Print');
    await design.see(`${narrow.model} takes no paper of 80 x 40 mm`);
    await design.click('Cancel');

    await choosePrinter(design, office.model);
    office.switchOff();
    await design.click('Print');
    // It says goodbye, and may have left the list by then.
    const reasons = [`${office.model} can't be reached`, 'IPP Client printer not found'];
    const isTold = async () =>
      (await Promise.all(reasons.map((reason) => design.shows(reason)))).includes(true);
    await until(isTold, 'No reason is told');
    // Comes back with the port and the name it had, so that the waiting label can find it.
    await office.switchOn();
    await design.click('Resume');
    expect(await office.printed(1)).toHaveLength(1);
  },
);

test(
  'Labels wait for a printer that is busy as for any other; cancelled, none follows',
  patience,
  async () => {
    const printer = new NetworkPrinter('Warehouse');
    await printer.start({ seconds: 2 });
    const address = resolve(import.meta.dirname, '../examples/Address label.tqc');
    const app = await startTavrel({ args: [address] });
    const design = await app.design('Address');
    await design.seeNot('Loading...');
    await choosePrinter(design, printer.model);
    await design.fill('Data Rows', '1-3');
    await design.click('Print');
    await design.see('Labels Remaining');
    const jobs = await printer.printed(3);
    // Each row gives a label with other data. Three different lengths show that no label was sent
    // twice in place of another.
    expect(new Set(jobs.map(({ pdf }) => readFileSync(pdf).length)).size).toBe(3);
    await printEnded(app);

    await design.click('Print');
    // Three files are there from the first print, so the fourth is the first label of the second
    // one.
    await printer.printed(4);
    await design.click('Cancel');
    await wait(5000);
    // One label may already have been with the printer when the rest was cancelled, which makes 5
    // at most. A label takes 2 seconds, so a sixth would have come out within the wait of 5.
    expect((await printer.printed(4)).length).toBeLessThan(6);
    expect(temporaryPdfs(app)).toEqual([]);
  },
);
