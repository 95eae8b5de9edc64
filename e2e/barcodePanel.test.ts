/*
 * Adds barcodes in the design view and checks which options the panel offers, how it reports unfit
 * data, and how variables get into the data. Each barcode is added to the same label and its panel
 * is expected to open by itself, so the checks that follow concern the newest one.
 */
import { expect, test } from 'vitest';
import { cityDesign } from './designs';
import { startTavrel, testFolder } from './helper';

test('A barcode has the options of its kind, and says what it can not hold', async () => {
  const app = await startTavrel();
  await (await app.home()).click('New Label');
  const design = await app.design('', 'Design');
  const add = async (kind: string) => {
    await design.click('[aria-label=Design] > :nth-child(5)');
    await design.click(kind);
    // Waiting for the data field makes sure that the panel is there before its options are
    // checked.
    await design.see('[aria-label=Data]');
  };

  await add('EAN-13');
  await design.see('Guard');
  await design.seeNot('Error Correction');
  await design.fill('[aria-label=Data]', 'abc');
  await design.see('EAN-13');
  await design.see('[role=alert]');
  // Undo must bring back the valid data, and the alert goes with it.
  await design.press('Ctrl+Z');
  await design.seeNot('[role=alert]');

  await add('SSCC-18');
  await design.fill('[aria-label=Data]', '0952');
  await design.see('[role=alert]');
  // As scanners read it, without its identifier.
  await design.fill('[aria-label=Data]', '09521234567890123');
  // Seventeen digits are accepted, where four were not.
  await design.seeNot('[role=alert]');

  await add('QR Code');
  // Options of the kinds added before must not linger in the panel.
  await design.seeNot('Guard');
  await design.seeNot('Show value');
  await design.click('Error Correction');
  await design.click('H - 30%');
  await design.press('Escape');
  await design.click('Rotate');
  await design.click('Upside Down');
});

test('The first variable of a new barcode takes the place of its sample, the next one stands beside it', async () => {
  const rows = [{ CITY: 'Lima', ZIP: '15001' }];
  // The columns of the imported row supply the variables that are inserted below.
  const path = cityDesign(testFolder(), { header: ['CITY', 'ZIP'], data: rows, selectedRow: 0 });
  const design = await (await startTavrel({ args: [path] })).design('Cities', 'Design');
  await design.click('[aria-label=Design] > :nth-child(5)');
  await design.click('Code 128');
  const data = () =>
    design.evaluate(() => document.querySelector<HTMLTextAreaElement>('[aria-label=Data]')?.value);
  const insert = async (name: string) => {
    // Finds the button in the element just before the one that contains the data field.
    await design.click('[class]:has(+ * [aria-label=Data]) button');
    await design.click(name);
  };
  await design.click('[aria-label=Data]');
  await insert('CITY');
  await insert('ZIP');
  // Nothing of the sample may be left, and ZIP must follow CITY instead of replacing it.
  expect(await data()).toBe('{CITY}{ZIP}');
});
