/*
 * Plays a busy print station from end to end: scans typed into one design window and orders sent
 * over HTTP go to the same simulated USB printer, while the list, the paper and the queue change
 * underneath. Two lists carry the check. `printed` collects the text that a label must hold, and
 * `labels` what is read back from the barcodes in the printer's bytes. The steps in between wait
 * for the counts to meet, and the end compares the contents, so a missing, doubled or mixed-up
 * label shows.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readEpl } from '../src/drivers/testing/readers/epl';
import { wait } from '../src/lib/promises';
import { DataSourceRecord } from '../src/model/records';
import { barcode, writeDesign } from './designs';
import { Tavrel, until } from './helper';
import { readBarcodesOf } from './printed';
import { startServers } from './servers';
import { argox, simulatedUsb, withoutPaper } from './usb';

// An hour in a clinic: a nurse at Form View and the ward's system print for forty patients through one design.

const HEADER = ['NO', 'NAME', 'BORN', 'ALLERGY'];

/** Some share a name, and the numbers of some are a part of others'. */
const patients = Array.from({ length: 40 }, (_, i) => ({
  NO: String(i % 2 ? 100 + i : 10100 + i - 1),
  NAME: `Maria ${['Garcia', 'Li', 'Novak'][i % 3]}${i % 5}`,
  BORN: String(1930 + i),
  ALLERGY: i % 4 ? '' : `Latex${i}`,
}));
type Patient = (typeof patients)[number];

/**
 * Values are joined in the order in which a row's keys were written, so each row needs the key
 * order of HEADER. Nothing is quoted, so no value may hold a comma.
 */
const listOf = (rows: readonly Patient[]) =>
  [HEADER.join(), ...rows.map((row) => Object.values(row).join())].map((line) => `${line}\n`).join('');

test('In a clinic each label holds one patient, and none is missing that was told as printed', async () => {
  const usb = simulatedUsb(argox);
  const { app, data, get } = await startServers({ env: usb.env, designs: { Ward: 'hello' } });
  const list = join(data, 'ward.csv');
  writeFileSync(list, listOf(patients));
  const code = barcode('{NO};{NAME};{BORN};{ALLERGY};{NOTE}', -200, -200);
  const dataSource = DataSourceRecord({ resource: 'filename', config: { path: 'ward.csv' } });
  const rows = { header: HEADER, data: patients, selectedRow: 0, dataSource };
  writeDesign(join(data, 'Ward.tqc'), [code], { widthMeasure: '2', heightMeasure: '2' }, rows);
  await new Tavrel({ data, args: [join(data, 'Ward.tqc')] }).ended;
  const design = await app.design('Ward');
  await design.click('[aria-label=Printer]');
  await design.click('Argox CP-3140');
  await design.showTab('Data');
  await design.click('Data');
  await design.click('Form');
  await design.see('[aria-label=NOTE]');
  // A note is for one patient.
  const { x, y } = await design.see('[aria-label="Print Copy"]');
  await design.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y });
  await design.click('Clear values on print');
  await design.click('[aria-label=Row]');

  const labels: string[] = [];
  const takeLabels = async () => {
    for (const { bytes } of usb.takeTransfers('A1')) {
      if (!bytes.includes('GW0,0,')) continue;
      const { width, dots } = readEpl(bytes);
      // Four bytes a dot, all white and opaque at first. A set dot blackens three of them and
      // leaves the alpha at 255: dot 2 clears bytes 8 to 10.
      const pixels = new Uint8Array(dots.length * 4).fill(255);
      for (const [i, dot] of dots.entries()) if (dot) pixels.fill(0, i * 4, i * 4 + 3);
      const [found] = await readBarcodesOf(pixels, width, dots.length / width);
      // A label that can't be read still counts, so it fails the comparison at the end instead of
      // passing for a missing one.
      labels.push(found?.text ?? 'unreadable');
    }
  };
  const printed: string[] = [];
  // Compares counts alone. A surplus label ends the wait as well, and is left to the comparison at
  // the end.
  const allPrinted = () =>
    until(
      async () => {
        await takeLabels();
        return labels.length >= printed.length;
      },
      'Labels are missing',
      () => labels.join(' '),
    );
  // The barcode's text as the design builds it. Without a note it ends in a semicolon: "101;Maria
  // Li1;1931;Latex1;".
  const textOf = ({ NO, NAME, BORN, ALLERGY }: Patient, note = '') =>
    [NO, NAME, BORN, ALLERGY, note].join(';');

  const type = async (text: string) => {
    for (const key of text) await design.key(key);
  };
  const scan = async (patient: Patient) => {
    await type(patient.NO);
    await design.key('Enter');
  };
  /** The ward's system knows no more than number and name. */
  const order = async ({ NO, NAME }: Patient) => {
    const variables = JSON.stringify({ NO, NAME });
    const answer = await (await get('print', { design: 'Ward', variables, printer: 'Argox-USB-A1' })).json();
    if (answer.success) printed.push(`${NO};${NAME};;;`);
    return answer;
  };

  /** A failure that is told is final: asked for again, the label comes once. */
  const orderAgain = async (patient: Patient) => {
    while (!(await order(patient)).success) await wait(200);
  };

  // Both print at the same time, and the list gets another order and new patients meanwhile.
  const [first, second] = [patients.slice(0, 20), patients.slice(20)];
  const orders = Promise.all(first.filter((_, i) => i % 2).map(order));
  for (const [i, patient] of first.filter((_, i) => i % 2 === 0).entries()) {
    // The fifth scan is of patient 10107, who moves from the 9th row to the 32nd here. A row
    // remembered by its place would now print somebody else.
    if (i === 4) writeFileSync(list, listOf([...patients].reverse()));
    await scan(patient);
    printed.push(textOf(patient));
  }
  expect((await orders).every(({ success }) => success)).toBe(true);
  await allPrinted();

  // What is corrected is for one patient, too.
  const [noted, corrected, next, lost, waiting, ...others] = second as [Patient, ...Patient[]];
  // Chooses a row without printing it. The whole row is clicked because a number alone is
  // ambiguous: 121, the corrected patient's, is also a part of 10121, the next one's.
  const show = async (patient: Patient) => {
    await design.click('[aria-label=Row]');
    await type(patient.NO);
    await design.click(Object.values(patient).join(', '));
  };
  await show(noted);
  await design.fill('[aria-label=NOTE]', 'ICU');
  await design.key('Enter');
  printed.push(textOf(noted, 'ICU'));
  await show(corrected!);
  await design.fill('[aria-label=NAME]', 'Marta Li');
  await design.key('Enter');
  printed.push(textOf({ ...corrected!, NAME: 'Marta Li' }));
  await design.click('[aria-label=Row]');
  await type('99999');
  await design.key('Enter');
  await design.see('No row has "99999"');
  // She comes into the list as her wristband is scanned.
  const newcomer = { NO: '99999', NAME: 'Ana Silva', BORN: '1990', ALLERGY: '' };
  writeFileSync(list, listOf([...patients, newcomer]));
  await scan(newcomer);
  printed.push(textOf(newcomer));
  await allPrinted();
  await scan(next!);
  printed.push(textOf(next!));
  await allPrinted();
  await design.seeNot('No row has "99999"');

  // What is cancelled never comes, and who asked for it learns that.
  usb.plugIn(withoutPaper);
  await scan(lost!);
  // Not awaited yet, as the answer is expected only after the click on Cancel below.
  const cancelled = order(waiting!);
  await design.see('Media out');
  await design.click('Cancel');
  expect((await cancelled).error).toMatch(/Media out|cancelled/);
  usb.plugIn(argox);
  const known = labels.length;
  await design.key('Ctrl+L');
  await until(async () => {
    await takeLabels();
    return labels.length > known;
  }, '"Print Last" prints nothing');
  const repeated = labels.at(-1)!;
  expect(printed.concat(textOf(lost!))).toContain(repeated);
  printed.push(repeated);

  await design.click('[aria-label=Row]');
  // "Print Last" may have brought the lost label itself. Scanned again in that case, it would come
  // out twice.
  if (repeated !== textOf(lost!)) {
    await scan(lost!);
    printed.push(textOf(lost!));
  }
  const last = Promise.all([waiting!, ...others.filter((_, i) => i % 2)].map(orderAgain));
  for (const [i, patient] of others.filter((_, i) => i % 2 === 0).entries()) {
    if (i === 3) usb.plugIn(withoutPaper);
    await scan(patient);
    printed.push(textOf(patient));
  }
  await design.see('Media out');
  usb.plugIn(argox);
  // Awaiting the orders directly could block for good: they may need the paper jam's Resume, which
  // the loop below clicks.
  let isOrdered = false;
  void last.then(() => {
    isOrdered = true;
  });
  await until(async () => {
    // Orders of the ward's system may have resumed it already.
    await design.evaluate(() =>
      [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Resume')?.click(),
    );
    await takeLabels();
    // Both conditions are needed: orders add to `printed` as they succeed, so its length is final
    // only once all of them are answered.
    return isOrdered && labels.length >= printed.length;
  }, 'Labels are missing');
  expect(labels.toSorted()).toEqual(printed.toSorted());
  // The forty patients and the newcomer, told apart by number since names repeat.
  expect(new Set(labels.map((label) => label.split(';')[0])).size).toBe(patients.length + 1);
}, 180_000);
