import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import type { AppSavedRecord } from '../src/model/records';
import { startTavrel, testFolder, until } from './helper';
import { printEnded, printedPdfs, textsOf } from './printed';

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
  design.canvasRecord.variables = [serial, batch];
  design.canvasRecord.variablesCached = [serial, batch];
  writeFileSync(path, JSON.stringify(design));
  return path;
};

const serialIn = (path: string): number => {
  const { canvasRecord }: AppSavedRecord = JSON.parse(readFileSync(path, 'utf8'));
  return Number(canvasRecord.variables[0]!.value);
};

test('Serial numbers on labels never come again when the window is closed while it prints', async () => {
  const path = numbered();
  const app = await startTavrel({ args: [path] });
  const design = await app.design('Numbered');
  await design.fill('Copies', '3000');
  await design.press('Ctrl+S');
  await until(async () => readFileSync(path, 'utf8').includes('3000'), 'Not saved');
  await design.click('Print');
  await design.see('Pause');
  await design.clickClose();
  void design.click('Cancel Printing').catch(() => {});
  // The window has nothing to save: what was printed is kept beside the design.
  await app.ended;
  const kept = readFileSync(join(dirname(path), '.tavrel-serial-numbers'), 'utf8')
    .trim()
    .split('\n');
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
  expect(serialIn(path)).toBe(4);
  first.process.kill('SIGKILL');
  await first.ended;

  const app = await startTavrel({ args: [path], data: first.data });
  const design = await app.design('Numbered');
  await design.press('Ctrl+S');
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
      await until(async () => readFileSync(path, 'utf8').includes(path), 'Not saved');
    }
    await design.click('Print');
    const pdfs = await printedPdfs(app, numbers.length + 1);
    numbers.push(...textsOf(pdfs.at(-1)!));
    await printEnded(app);
    await design.clickClose();
    void design.click("Don't Save").catch(() => {});
    await until(async () => (await app.openWindows()).length === 1, 'Not closed');
  }
  expect(numbers).toEqual(['No. 1', 'No. 2', 'No. 3']);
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
    await printEnded(app);
  }
});
