import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startTavrel } from './helper';
import { labelOnScreen, pagesOf, printedPdfs, strayDots } from './printed';

/** A copy of an example in its window, at the Data tab. */
const openDesign = async (name: string) => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-variables-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const path = join(folder, `${name}.tqc`);
  copyFileSync(resolve(import.meta.dirname, `../examples/${name}.tqc`), path);
  const app = await startTavrel({ args: [path] });
  const design = await app.design(name, 'Data');
  return { app, design, path };
};

test('A value typed in the list shows on the label and prints', async () => {
  const { app, design } = await openDesign('Badge');
  const before = await labelOnScreen(design, 1200, 900);
  await design.fill('FIRST_NAME', 'Maya');
  await design.showTab('Print');
  await design.click('Print');
  const [pdf] = await printedPdfs(app);
  const [page] = pagesOf(pdf!, 300);
  expect(strayDots(page!, before)).toBeGreaterThan(1000);
  // The logo's grey edge falls to either side.
  expect(strayDots(page!, await labelOnScreen(design, 1200, 900))).toBeLessThan(20);
});
