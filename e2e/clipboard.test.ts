import { copyFileSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { Values } from '../src/lib/values';
import { text, writeDesign } from './designs';
import { startTavrel, until } from './helper';

const deli = join(import.meta.dirname, '../examples/Deli label.tqc');
const hello = join(import.meta.dirname, '../examples/hello.tqc');

test('Objects are copied, pasted, moved and deleted by keys, in one window and from one to another', async () => {
  const app = await startTavrel();
  const path = (name: string) => join(app.data, `${name}.tqc`);
  for (const name of ['one', 'two']) copyFileSync(hello, path(name));
  const home = await app.home();
  await home.drop('Tavrel', [path('one')]);
  const one = await app.design('one', 'Design');

  /** What a design holds once it is saved. */
  const saved = async (window: typeof one, name: string) => {
    const before = readFileSync(path(name), 'utf8');
    await window.press('Ctrl+S');
    const text = await until(async () => {
      const now = readFileSync(path(name), 'utf8');
      return now !== before && now;
    }, 'Not saved');
    const { objects, fabricRep } = JSON.parse(text).canvasRecord;
    return objects.map(({ id, config }: Values) => {
      const { left, top } = fabricRep.objects.find(({ uuid }: Values) => uuid === id);
      return { text: config.text, left, top };
    });
  };
  await one.click('Hello');
  // One right after the other: a paste never brings what was copied before.
  for (const key of ['Ctrl+C', 'Ctrl+V', 'Ctrl+V']) await one.press(key);
  await one.see('[aria-label=Objects] > :nth-child(4)');
  // As fast as a hand: a pause would make two steps of them.
  await one.key('Ctrl+ArrowRight');
  await one.key('Shift+ArrowDown');
  const [hi, code, first, second] = await saved(one, 'one');
  expect([hi.text, code.text, first.text, second.text]).toEqual(['Hello', 'TAVREL-0001', 'Hello', 'Hello']);
  expect([first.left - hi.left, first.top - hi.top]).toEqual([10, 10]);
  expect([second.left - hi.left, second.top - hi.top]).toEqual([21, 30]);

  // Both arrows are one step, and each paste is one.
  await one.press('Ctrl+Z');
  await one.press('Ctrl+Z');
  expect(await saved(one, 'one')).toEqual([hi, code, first]);

  // Whoever moves something and closes the window at once is asked.
  await one.click('Hello');
  await one.key('ArrowRight');
  await one.clickClose();
  await one.see('There are unsaved changes.');
  await one.press('Escape');

  await home.drop('Tavrel', [path('two')]);
  const two = await app.design('two', 'Design');
  // Whatever tab was clicked last.
  await two.click('#design [role=tab]:nth-child(3)');
  await two.press('Ctrl+V');
  await two.see('[aria-label=Delete]');
  await two.press('Ctrl+Delete');
  // Saved before a hand could see it: the design has it all the same.
  await two.key('Ctrl+V');
  expect((await saved(two, 'two')).map((object: Values) => object.text)).toEqual([
    'Hello',
    'TAVREL-0001',
    'Hello',
  ]);

  // A letter typed into a field is no command for the label.
  await two.see('[aria-label=Objects] > :nth-child(3)');
  // Saving leaves it selected.
  await two.click('#design textarea');
  await two.press('Backspace');
  await two.press('Ctrl+D');
  await two.press('ArrowLeft');
  // Nor does one that follows a click into an object's panel.
  await two.click('[aria-label=Bold]');
  await two.press('Backspace');
  // A click leaves the keys with the label again.
  await two.click('[aria-label="Zoom In"]');
  await two.press('Ctrl+D');
  await two.see('[aria-label=Objects] > :nth-child(4)');
  await two.showTab('Label');
  await two.showTab('Design');
  for (const key of ['Ctrl+A', 'Ctrl+D']) await two.press(key);
  await two.see('[aria-label=Objects] > :nth-child(8)');
  for (const key of ['Ctrl+Z', 'Ctrl+Z']) await two.press(key);
  expect(await saved(two, 'two')).toHaveLength(3);

  // A word that is copied elsewhere meanwhile doesn't take the place of objects. A picture does, as of a spreadsheet's
  // cells, which come with their text.
  for (const key of ['Ctrl+A', 'Ctrl+C']) await two.press(key);
  await two.evaluate(() => navigator.clipboard.writeText('From a mail'));
  await two.press('Ctrl+V');
  await two.see('[aria-label=Objects] > :nth-child(6)');
  await two.evaluate(async () => {
    const canvas = new OffscreenCanvas(9, 9);
    canvas.getContext('2d')!.fillRect(0, 0, 9, 9);
    const picture = await canvas.convertToBlob();
    const text = new Blob(['1\t2'], { type: 'text/plain' });
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': picture, 'text/plain': text })]);
  });
  await two.press('Ctrl+V');
  const texts = (await saved(two, 'two')).map((object: Values) => object.text);
  const copied = ['Hello', 'TAVREL-0001', '<b>Hell</b>'];
  expect(texts).toEqual([...copied, ...copied, undefined]);

  // A new text waits for its words, wherever they come from.
  await two.evaluate(() => navigator.clipboard.writeText('Ann Lee\n4 Elm St'));
  await two.click('[aria-label=Design] > :first-child');
  await two.see('[aria-label=Font]');
  await two.press('Ctrl+V');
  await until(
    () => two.evaluate(() => document.activeElement?.matches('textarea:not([data-keys])') ?? false),
    'Nothing was pasted',
  );
  await two.type('reet');
  expect((await saved(two, 'two')).at(-1).text).toBe('Ann Lee\n4 Elm Street');
  // Copied itself, it comes a second time.
  await two.click('[aria-label=Design] > :first-child');
  const count = (await saved(two, 'two')).length;
  await two.press('Ctrl+C');
  await two.press('Ctrl+V');
  expect(await saved(two, 'two')).toHaveLength(count + 1);

  // Allergens stay marked in a design that knows nothing of them.
  copyFileSync(deli, path('deli'));
  await home.drop('Tavrel', [path('deli')]);
  const cheese = await app.design('deli', 'Design');
  await cheese.click('{STRESS:CONTAINS}');
  await cheese.press('Ctrl+C');
  await two.press('Ctrl+V');
  await saved(two, 'two');
  const contains = (name: string) =>
    JSON.parse(readFileSync(path(name), 'utf8')).canvasRecord.variables.find(
      (variable: Values) => variable.name === 'CONTAINS',
    );
  expect(contains('two')).toEqual({ ...contains('deli'), dataBacked: false });
  // Of a higher label, none of whose objects would lie on this one.
  writeDesign(path('tall'), [text('TOP', -300, -400), text('FOOT', -300, 300)]);
  await home.drop('Tavrel', [path('tall')]);
  const tall = await app.design('tall', 'Design');
  await tall.click('TOP');
  await tall.press('Ctrl+A');
  await tall.press('Ctrl+C');
  await two.press('Ctrl+V');
  const [top, foot] = (await saved(two, 'two')).slice(-2);
  expect([top.text, top.top, foot.top - top.top]).toEqual(['TOP', -150, 700]);
  await app.keepPicture(two, 'allergens');
});
