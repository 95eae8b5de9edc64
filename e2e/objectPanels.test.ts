import { copyFileSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startTavrel } from './helper';

/** A copy of an example in its window, at the Design tab. */
const openDesign = async (name: string) => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-panels-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const path = join(folder, `${name}.tqc`);
  copyFileSync(resolve(import.meta.dirname, `../examples/${name}.tqc`), path);
  const app = await startTavrel({ args: [path] });
  const design = await app.design(name, 'Design');
  const saved = async () => {
    await design.press('Ctrl+S');
    await expect.poll(() => design.evaluate(() => document.title)).toBe(`${name}.tqc`);
    return JSON.parse(readFileSync(path, 'utf8')).canvasRecord.objects;
  };
  return { app, design, saved };
};

test('A text is changed in its panel, undone and saved', async () => {
  const { design, saved } = await openDesign('hello');
  await design.click('Hello');
  await design.fill('Text', 'Good morning');
  await design.click('[aria-label=Font]');
  await design.type('serif bold');
  await design.press('Enter');
  const [text] = await saved();
  expect(text.config.text).toBe('Good morning');
  await design.click('Undo');
  const [undone] = await saved();
  expect(undone.config.text).toBe('Good morning');
  expect(undone.config.fontId).not.toBe(text.config.fontId);
  await design.click('Undo');
  await design.see('Hello');
  expect((await saved())[0].config).toMatchObject({ text: 'Hello', fontId: undone.config.fontId });
});
