/*
 * Drops PDF files on a simulated USB label printer and checks the dots that come out. Each test
 * starts the program with that printer, writes PDFs whose pages carry their own number as bars,
 * and reads the transfers back as pictures. Taking transfers also empties the queue of the
 * simulated printer, so each poll adds what is new to a running list or count. Between them the
 * tests cover order and cancelling, exact dots, refusals, and the number of copies that is kept
 * for a printer.
 */
import { execFileSync } from 'node:child_process';
import { copyFileSync, createWriteStream, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import PDFDocument from 'pdfkit';
import { expect, test } from 'vitest';
import { readEpl } from '../src/drivers/testing/readers/epl';
import type { PrintedLabel } from '../src/drivers/testing/readers/printedLabel';
import type { SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import { startTavrel, until } from './helper';
import { obstacles } from './obstacles';
import { pagesOf, strayDots } from './printed';
import { argox, simulatedUsb, withoutPaper } from './usb';

/**
 * The wait for the printer section matters: a drop needs the printer's name on Home as its target.
 */
const startWithPrinter = async () => {
  const usb = simulatedUsb(argox);
  const app = await startTavrel({ env: usb.env });
  const home = await app.home();
  await home.see('USB Thermal Printers');
  return { app, usb, home };
};

/** Pages of 2 x 1 inches, each with its number as a row of bars and a line that crosses it. */
const writePages = async (path: string, count: number): Promise<void> => {
  const document = new PDFDocument({ size: [144, 72], margin: 0, autoFirstPage: false });
  for (let page = 1; page <= count; page++) {
    document.addPage();
    // A bar stands for each set bit, so page 5 gets bars at 12 and 36 points. Eight bits are
    // enough for 255 pages; takePages must read the same positions.
    for (let bit = 0; bit < 8; bit++) if (page & (1 << bit)) document.rect(12 + bit * 12, 12, 6, 36).fill();
    document.moveTo(6, 66).lineTo(138, 54).stroke();
  }
  document.end();
  // Ending the document only closes the stream. The file is complete once the pipeline has
  // resolved, so callers must await this before a drop.
  await pipeline(document, createWriteStream(path));
};

/** The numbers of the pages that reached the printer since the last call. */
const takePages = (usb: SimulatedUsb): readonly number[] =>
  usb
    .takeTransfers('A1')
    .filter(({ bytes }) => bytes.includes('GW0,0,'))
    .map(({ bytes }) => {
      const { dots, width } = readEpl(bytes);
      // Looks at one dot in the middle of each bar. Row 125 is 30 points down at 300 dpi, within
      // the bars that run from 12 to 48; bit 0 is read at 15 points, column 63, within a bar from
      // column 50 to 75.
      const isInked = (bit: number) => dots[125 * width + Math.round((15 + bit * 12) * (300 / 72))] === 1;
      return [0, 1, 2, 3, 4, 5, 6, 7].reduce((number, bit) => number + (isInked(bit) ? 1 << bit : 0), 0);
    });

test('PDF files print one after another; Cancel ends all that was dropped, and closing Home asks first', async () => {
  const { usb, home } = await startWithPrinter();
  const [long, short] = [join(usb.folder, 'long.pdf'), join(usb.folder, 'short.pdf')];
  await writePages(long, 50);
  await writePages(short, 3);
  usb.plugIn(withoutPaper);
  await home.drop('Argox CP-3140', [long, short]);
  await home.see('Media out');
  await home.click('Cancel Printing');
  usb.plugIn(argox);

  // The files go in the opposite order this time. Nothing has been taken from the printer yet, so
  // a page left over from the cancelled drop would show up in the list below.
  await home.drop('Argox CP-3140', [short, long]);
  await home.clickClose();
  await home.click('Keep Printing');
  const printed: number[] = [];
  // push returns the new length, which makes the condition the running total: 3 pages and then 50.
  await until(async () => printed.push(...takePages(usb)) >= 53, 'Not printed');
  expect(printed).toEqual([1, 2, 3, ...Array.from({ length: 50 }, (_, i) => i + 1)]);
});

test('A PDF of many pages that is dropped on a printer is printed page by page, to the dot', async () => {
  const { usb, home } = await startWithPrinter();
  const pdf = join(usb.folder, 'pages.pdf');
  await writePages(pdf, 60);
  await home.drop('Argox CP-3140', [pdf]);
  const labels: PrintedLabel[] = [];
  await until(async () => {
    const jobs = usb.takeTransfers('A1').filter(({ bytes }) => bytes.includes('GW0,0,'));
    labels.push(...jobs.map(({ bytes }) => readEpl(bytes)));
    // Asks for exactly 60, so a page printed twice lets the wait run out instead of passing.
    return labels.length === 60;
  }, 'Not printed');
  const some = join(usb.folder, 'some.pdf');
  // The single dot stands for the input file itself. Pages 1, 35 and 60 belong to the labels at 0,
  // 34 and 59 below.
  execFileSync('qpdf', [pdf, '--pages', '.', '1,35,60', '--', some]);
  const strays = pagesOf(some, 300).map((page, i) => {
    const { dots } = labels[[0, 34, 59][i]!]!;
    // 2 x 1 inches at 300 dpi are 600 x 300 dots; rows that the printer got beyond the page are
    // cut off before the comparison.
    return strayDots(page, { width: 600, height: 300, data: dots.subarray(0, 600 * 300) });
  });
  expect(strays).toEqual([0, 0, 0]);
});

test('A file that can not be printed says why; the copies of a printer are kept', async () => {
  const { app, usb, home } = await startWithPrinter();
  const [pdf, damaged, secret] = ['a.pdf', 'damaged.pdf', 'secret.pdf'].map((name) => join(usb.folder, name));
  await writePages(pdf!, 1);
  writeFileSync(damaged!, '%PDF-1.4 and nothing more');
  // The first word is the user password, without which the file can't be opened at all; an owner
  // password alone would only restrict its use.
  execFileSync('qpdf', ['--encrypt', 'word', 'owner', '256', '--', pdf!, secret!]);
  const picture = join(usb.folder, 'picture.png');
  writeFileSync(picture, 'no PDF');
  await home.drop('Argox CP-3140', [picture]);
  for (const [file, reason] of [
    [damaged, 'damaged'],
    [secret, 'password'],
  ]) {
    await home.drop('Argox CP-3140', [file!]);
    await home.see(reason!);
    await home.seeNot('Import Error');
    await home.press('Enter');
  }
  await home.click('Argox CP-3140');
  await home.click('Print PDF Files on Argox CP-3140');
  await home.see('Choose PDF');
  // The extension in capitals checks that the file chooser takes it as a PDF too.
  const scan = join(usb.folder, 'SCAN.PDF');
  copyFileSync(pdf!, scan);
  await home.fill('Name', scan);
  await home.press('Enter');
  // Each call uses up what it counts, so two calls never count the same label.
  const labels = () => usb.takeTransfers('A1').filter(({ bytes }) => bytes.includes('GW0,0,')).length;
  await until(async () => labels() === 1, 'The scan was not printed');
  await home.see('The PDF dimensions must match the label dimensions');
  expect(await obstacles(home)).toEqual([]);
  await home.fill('Copies', '2 sheets');
  // The typed text "2 sheets" has to end up as the bare number 2; the word boundary keeps 20 from
  // passing.
  const isKept = () => /"PDF_COPIES": ?2\b/.test(readFileSync(join(app.data, 'Settings'), 'utf8'));
  await until(async () => isKept(), 'Not kept');
  // Clears what may have arrived meanwhile, so that the count below belongs to the next drop
  // alone.
  usb.takeTransfers('A1');
  await home.drop('Argox CP-3140', [pdf!]);
  let printed = 0;
  await until(async () => {
    // The two copies may arrive in different polls, hence a sum.
    printed += labels();
    return printed === 2;
  }, 'Not printed twice');
});
