/*
 * Prints designs whose text counts up and checks that no number comes twice, whatever interrupts
 * the work. A helper writes such a design, a test prints from it and breaks in by closing,
 * killing, cancelling, an empty paper roll or a rename, and then the next number is read from the
 * saved file or from a new label. The saved value is the number of the next label, not of the last
 * one. Saving with Ctrl+S is therefore how a test makes the window's counter visible.
 */
import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import type { AppSavedRecord, PrintJobRecord } from '../src/model/records';
import { startTavrel, testFolder, until } from './helper';
import { printEnded, printedPdfs, textsOf } from './printed';
import { freePort } from './servers';
import { argox, simulatedUsb, withoutPaper } from './usb';

/** A design whose text counts its labels. */
const numbered = (): string => {
  const folder = testFolder();
  const path = join(folder, 'Numbered.tqc');
  const design = JSON.parse(readFileSync(join(import.meta.dirname, '../examples/hello.tqc'), 'utf8'));
  design.canvasRecord.objects[0].config.text = 'No. {CALC:SERIAL}';
  design.labelConfig.fullSVG = true;
  const config = { calc_operation: 'CALC_ADD', calc_user_value: '1' };
  const serial = { name: 'SERIAL', kind: 'CALC', value: '1', config };
  const batch = { name: 'BATCH', kind: null, value: 'A', config: {} };
  // SERIAL has to stay first, since serialIn reads the variable at index 0.
  design.canvasRecord.variables = [serial, batch];
  design.canvasRecord.variablesCached = [serial, batch];
  writeFileSync(path, JSON.stringify(design));
  return path;
};

/**
 * The next number to print: 4 after three labels that began at 1.
 */
const serialIn = (path: string): number => {
  const { canvasRecord }: AppSavedRecord = JSON.parse(readFileSync(path, 'utf8'));
  return Number(canvasRecord.variables[0]!.value);
};

test('Serial numbers on labels never come again when the window is closed while it prints', async () => {
  const path = numbered();
  const app = await startTavrel({ args: [path] });
  const design = await app.design('Numbered');
  // Enough copies that the print is still going when the window is closed.
  await design.fill('Copies', '3000');
  await design.press('Ctrl+S');
  // Saved with its copies, the design has no open change when the window closes, so nothing but
  // the file of kept numbers can carry the counter on.
  await until(async () => readFileSync(path, 'utf8').includes('3000'), 'Not saved');
  await design.click('Print');
  await design.see('Pause');
  await design.clickClose();
  // Not awaited, because the window may vanish before it answers; without the catch that rejection
  // would fail the run.
  void design.click('Cancel Printing').catch(() => {});
  // The window has nothing to save: what was printed is kept beside the design.
  await app.ended;
  // Each line is a record of its own. Trimming removes the last line end, so that the last element
  // is a record and not an empty text.
  const kept = readFileSync(join(dirname(path), '.tavrel-serial-numbers'), 'utf8')
    .trim()
    .split('\n');
  // The second element is the number; above 1 it proves that the begun print was noted.
  expect(Number(JSON.parse(kept.at(-1)!)[1])).toBeGreaterThan(1);
});

test('Serial numbers go on behind the last label when the power fails while it prints', async () => {
  const path = numbered();
  const first = await startTavrel({ args: [path] });
  const before = await first.design('Numbered');
  await before.fill('Copies', '3');
  await before.click('Print');
  await printedPdfs(first);
  await printEnded(first);
  // The file then holds the numbers of the first print only.
  await before.fill('Copies', '2000');
  await before.click('Print');
  await before.see('Pause');
  await before.press('Ctrl+S');
  const isSaved = async () =>
    first.messages.some(
      ({ name, payload }) => name === 'recentDocumentAdded' && (payload as { pngUrl?: string }).pngUrl,
    );
  await until(isSaved, 'Not saved');
  // The save in the middle of the second print still holds 4, the number at which that print
  // began. Hence the right value after the restart can't come from the design file.
  expect(serialIn(path)).toBe(4);
  // SIGKILL can't be caught, so the program gets no chance to write anything on its way out; the
  // numbers must have been noted before.
  first.process.kill('SIGKILL');
  await first.ended;

  // The same data folder and the same design, as after a real power cut.
  const app = await startTavrel({ args: [path], data: first.data });
  const design = await app.design('Numbered');
  await design.press('Ctrl+S');
  // The second print began at 4 and asked for 2000 labels, which takes 4 to 2003. The series goes
  // on at 2004 however many of them came out: a gap is accepted, a repeat is not.
  const next = async () => serialIn(path) === 2004;
  await until(next, 'Not the next number', () => String(serialIn(path)));
});

test('After a cancelled print, serial numbers go on behind the last label that was printed', async () => {
  const usb = new SimulatedUsb();
  onTestFinished(() => usb.remove());
  usb.plugIn({ serial: 'R1', vid: 0x09c5, pid: 1, product: 'X1038 Rollo Printer' });
  const path = numbered();
  const app = await startTavrel({ args: [path], env: usb.env });
  const design = await app.design('Numbered');
  await design.click('[aria-label=Printer]');
  await design.click('ROLLO X1038');
  await design.fill('Copies', '400');
  let printed = 0;
  // Adds the labels that have arrived since the last call and returns the total, so it can be
  // called at any time.
  const countPrinted = () => {
    printed += usb.takeTransfers('R1').filter(({ bytes }) => bytes.includes('BITMAP')).length;
    return printed;
  };
  await design.click('Print');
  await until(async () => countPrinted() >= 5, 'Nothing printed');
  await design.click('Cancel');
  await design.seeNot('Cancelling');
  await design.press('Ctrl+S');
  // The label that was on its way may be printed or not: its number doesn't come again.
  const next = async () => [1, 2].includes(serialIn(path) - countPrinted());
  await until(next, 'Not the next number', () => `${serialIn(path)} after ${printed}`);
});

test('After the paper has run out within the labels of a program, the next one gets the first number that did not print', async () => {
  const usb = simulatedUsb(argox);
  const path = numbered();
  const data = testFolder();
  writeFileSync(join(data, 'Settings'), JSON.stringify({ httpEnabled: true, pinnedDocs: [path] }));
  const port = String(await freePort());
  const app = await startTavrel({ data, env: { ...usb.env, TAVREL_HTTP_PORT: port } });
  // The variables set BATCH only, which leaves SERIAL to the design's own counter.
  const order = (copies: string) => {
    const fields = new URLSearchParams({
      design: 'Numbered',
      variables: "BATCH:'B'",
      printer: 'Argox-USB-A1',
      copies,
      window: 'show',
    });
    return fetch(`http://127.0.0.1:${port}/api/v1/print?${fields}`);
  };
  // Any answer will do, even an error status; fetch rejects only while nobody listens.
  await until(
    async () => (await fetch(`http://127.0.0.1:${port}/api/v1`).catch(() => null)) !== null,
    'No HTTP',
  );
  let printed = 0;
  const countPrinted = () => {
    printed += usb.takeTransfers('A1').filter(({ bytes }) => bytes.includes('GW')).length;
    return printed;
  };
  // The number that the newest print job was given, as the program's own messages tell it.
  const lastNumber = () => {
    const jobs = app.messages.filter(({ name }) => name === 'startPrintJob');
    return Number((jobs.at(-1)!.payload as PrintJobRecord).variables!['CALC:SERIAL']);
  };

  const long = order('60');
  await until(async () => countPrinted() >= 5, 'Nothing printed');
  // Takes the paper away while the order of 60 is printing; its request ends with the reason.
  usb.plugIn(withoutPaper);
  expect(await (await long).text()).toContain('Media out');
  usb.plugIn(argox);
  // Collects the labels that came out between the last poll and the stop, before the total is
  // used.
  countPrinted();
  expect(printed).toBeLessThan(60);
  expect((await order('1')).ok).toBe(true);
  // The arguments are evaluated in order, so countPrinted has raised the total before it is
  // compared. If 23 of the 60 came out, the single label is the 24th and must carry number 24: no
  // gap and no repeat.
  expect([countPrinted(), lastNumber()]).toEqual([printed, printed]);
  const design = await app.design('Numbered');
  await design.press('Ctrl+S');
  await until(
    async () => serialIn(path) === printed + 1,
    'Not the next number',
    () => String(serialIn(path)),
  );
});

test('Serial numbers go on in a design that was renamed, and renamed again, since it was saved', async () => {
  let path = numbered();
  const app = await startTavrel();
  const home = await app.home();
  const numbers = [];
  for (const name of ['Tubes', 'Tubes 2027', 'Archive']) {
    const renamed = join(dirname(path), `${name}.tqc`);
    renameSync(path, renamed);
    path = renamed;
    await home.drop('Tavrel', [path]);
    const design = await app.design(name);
    if (numbers.length === 0) {
      await design.press('Ctrl+S');
      // Once saved, the file contains its own path, so after the next rename it names a place
      // where it no longer lies.
      await until(async () => readFileSync(path, 'utf8').includes(path), 'Not saved');
    }
    if (name === 'Tubes 2027') {
      await design.showTab('Data');
      // The typed number sets this series apart from the value in the file, and the window is
      // closed without saving. The 101 of the last round must therefore come from the numbers kept
      // outside the design.
      await design.fill('SERIAL', '100');
      await design.showTab('Print');
    }
    await design.click('Print');
    const pdfs = await printedPdfs(app, numbers.length + 1);
    numbers.push(...textsOf(pdfs.at(-1)!));
    await printEnded(app);
    await design.clickClose();
    void design.click("Don't Save").catch(() => {});
    // Only Home may be left open, or the next rename would happen under an open design.
    await until(async () => (await app.openWindows()).length === 1, 'Not closed');
  }
  expect(numbers).toEqual(['No. 1', 'No. 100', 'No. 101']);
});

test('Serial numbers go on when the design gets a table of its own', async () => {
  const app = await startTavrel({ args: [numbered()] });
  const design = await app.design('Numbered', 'Data');
  await design.click('New Table');
  await design.see('Table Editor');
  await design.press('Escape');
  await design.showTab('Print');
  await design.fill('Data Rows', 'ALL');
  for (const [index, text] of ['No. 1', 'No. 2'].entries()) {
    await design.click('Print');
    const pdfs = await printedPdfs(app, index + 1);
    expect(textsOf(pdfs[index]!)).toEqual([text]);
    // The second print must not begin before the first has ended, since it goes on from the number
    // that the first one leaves.
    await printEnded(app);
  }
});

test('A day with a scanner at Form View: each code is one label, and a typed number begins a new series', async () => {
  const path = numbered();
  const saved = JSON.parse(readFileSync(path, 'utf8'));
  saved.canvasRecord.objects[0].config.text = '{CALC:SERIAL} {BATCH}';
  writeFileSync(path, JSON.stringify(saved));
  const app = await startTavrel({ args: [path] });
  const design = await app.design('Numbered', 'Data');
  await design.click('Data');
  await design.click('Form');
  await design.see('[aria-label="Print Copy"]');
  const expected: string[] = [];
  // The text arrives in one piece, followed by Enter, and nothing clears the field in between. A
  // code that failed to replace the one before would print as LAP-1LAP-2.
  const scan = async (code: string, label: string) => {
    await design.send('Input.insertText', { text: code });
    await design.key('Enter');
    expected.push(label);
  };
  const isInField = (name: string) => async () =>
    design.evaluate((field) => document.activeElement?.getAttribute('aria-label') === field, name);

  // Nobody clicks anywhere: codes go into the field that doesn't count by itself.
  await until(isInField('BATCH'), 'Not in the field');
  // No wait between the codes: the scanner may be faster than the prints, yet each code must get
  // its own label.
  for (let i = 1; i <= 30; i++) await scan(`LAP-${i}`, `${i} LAP-${i}`);
  await printedPdfs(app, 30);
  await printEnded(app);

  // Tags that are scanned into the counter stand alone, also once it has gone on.
  await design.click('[aria-label=SERIAL]');
  for (const tag of ['TAG-01104', 'TAG-00435']) {
    // BATCH keeps its last code while the counter is scanned, hence LAP-30 on each of these
    // labels.
    await scan(tag, `${tag} LAP-30`);
    await printedPdfs(app, expected.length);
    await printEnded(app);
  }
  // Enter alone counts on within the scanned text and keeps its zeros: TAG-00435 is followed by
  // TAG-00436.
  for (let i = 436; i < 440; i++) {
    await design.key('Enter');
    expected.push(`TAG-00${i} LAP-30`);
    await printedPdfs(app, expected.length);
    await printEnded(app);
  }

  // One label again, and back behind the highest number; then a new series.
  await scan('TAG-00437', 'TAG-00437 LAP-30');
  await printedPdfs(app, expected.length);
  // The highest tag so far is 01104, so the offer is 01105, although the last one printed was
  // 00437.
  await design.click('Return to TAG-01105');
  await design.click('[aria-label=BATCH]');
  for (let i = 1; i <= 12; i++) await scan(`PC-${i}`, `TAG-0${1104 + i} PC-${i}`);
  await printedPdfs(app, expected.length);
  await design.click('[aria-label=SERIAL]');
  await scan('0001', '0001 PC-12');
  await printedPdfs(app, expected.length);
  await design.click('[aria-label=BATCH]');
  // Starts at 2 because 0001 has been printed above; the padding expects the counter to keep its
  // four digits.
  for (let i = 2; i <= 11; i++) await scan(`TV-${i}`, `${String(i).padStart(4, '0')} TV-${i}`);
  // Compares the whole day, 60 labels in their order, so a label lost or doubled at any stage
  // shows here.
  expect((await printedPdfs(app, expected.length)).flatMap(textsOf)).toEqual(expected);
});
