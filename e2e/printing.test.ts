import { copyFileSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startTavrel } from './helper';
import { pagesOf, printedPdfs } from './printed';

const examples = resolve(import.meta.dirname, '../examples');

test('Printing from the menu leaves the design as it was', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-print-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const path = join(folder, 'Parcel.tqc');
  copyFileSync(join(examples, 'Shipping label.tqc'), path);
  const app = await startTavrel({ args: [path] });
  const design = await app.design('Parcel');
  await design.seeNot('Loading...');
  const onScreen = () =>
    design.evaluate(() => document.querySelector<HTMLCanvasElement>('#canvas-id-user')!.toDataURL());
  // From another tab, the first press shows the Print tab.
  await design.press('Ctrl+P');
  const before = await onScreen();
  await design.press('Ctrl+P');
  const [pdf] = await printedPdfs(app);
  expect(pagesOf(pdf!, 20)).toHaveLength(1);
  expect(await onScreen()).toBe(before);
  expect(await design.evaluate(() => document.title)).toBe('Parcel.tqc');
  expect(readFileSync(path)).toEqual(readFileSync(join(examples, 'Shipping label.tqc')));
});
