import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { text, writeDesign } from './designs';
import { startTavrel, until } from './helper';
import type { TestWindow } from './tavrel';

const openDesign = async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-rows-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const design = join(folder, 'Cities.tqc');
  writeDesign(design, [text('{CITY}', 0, 0)], {}, {});
  const app = await startTavrel({ args: [design] });
  const documents = join(app.data, 'home/Documents');
  mkdirSync(documents, { recursive: true });
  return { app, documents, window: await app.design('Cities', 'Data') };
};

const onLabel = (window: TestWindow) =>
  window.evaluate(() => document.querySelector<HTMLCanvasElement>('#canvas-id-user')!.toDataURL());

test('A file is chosen, its rows are searched, and the label follows', async () => {
  const { documents, window } = await openDesign();
  writeFileSync(join(documents, 'cities.csv'), 'City,Zip\nKöln,50667\nBonn,53111\nMainz,55116\n');
  const empty = await onLabel(window);
  await window.click('Import File');
  await window.click('cities.csv', { count: 2 });
  await until(async () => (await onLabel(window)) !== empty, 'The label shows no row');
  const first = await onLabel(window);
  await window.click('[aria-label=Row]');
  await window.see('Mainz, 55116');
  await window.type('5511');
  await window.press('Enter');
  await until(async () => (await onLabel(window)) !== first, 'The label did not follow');
  expect(
    await window.evaluate(() => document.querySelector<HTMLInputElement>('[aria-label=Row]')?.value),
  ).toBe('Mainz, 55116');
});
