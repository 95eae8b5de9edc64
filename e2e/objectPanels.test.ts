import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { enlarged } from '../bench/largeDesign';
import { wait } from '../src/lib/promises';
import type { Values } from '../src/lib/values';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../src/model/designFile';
import type { AppSavedRecord } from '../src/model/records';
import { startTavrel, type TestWindow } from './helper';
import { obstacles } from './obstacles';

/** A copy of an example in its window, at the Design tab. `change`: what is different in it. */
const openDesign = async (name: string, change = (design: AppSavedRecord) => design) => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-panels-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const path = join(folder, `${name}.tqc`);
  const example = readFileSync(resolve(import.meta.dirname, `../examples/${name}.tqc`), 'utf8');
  writeFileSync(path, appSavedRecordToJSON(change(appSavedRecordFromJSON(example))));
  const app = await startTavrel({ args: [path] });
  const design = await app.design(name, 'Design');
  // What is scrolled to is there at once.
  const features = [{ name: 'prefers-reduced-motion', value: 'reduce' }];
  await design.send('Emulation.setEmulatedMedia', { features });
  const objects = (): Values[] => JSON.parse(readFileSync(path, 'utf8')).canvasRecord.objects;
  /** The settings of an object in the design's file. */
  const config = (at: number): Values => objects()[at]!.config;
  const saved = async (at: number) => {
    await design.press('Ctrl+S');
    return expect.poll(() => config(at));
  };
  return { design, objects, config, saved };
};

test('A text is changed in its panel, undone and saved', async () => {
  const { design, saved, config } = await openDesign('hello');
  const { fontId } = config(0);
  await design.click('Hello');
  await design.fill('Text', 'Good morning');
  await design.click('[aria-label=Font]');
  await design.type('serif bold');
  await design.press('Enter');
  await (await saved(0)).toMatchObject({ text: 'Good morning', fontId: expect.not.stringContaining(fontId) });
  await design.click('Undo');
  await (await saved(0)).toMatchObject({ text: 'Good morning', fontId });
  await design.click('Undo');
  await (await saved(0)).toMatchObject({ text: 'Hello', fontId });
});

test('What was typed a moment ago is saved, kept when the field is left, and undone first', async () => {
  const { design, saved } = await openDesign('hello');
  await design.click('Hello');
  await design.fill('Text', 'Saved');
  await (await saved(0)).toMatchObject({ text: 'Saved' });

  await design.click('Saved');
  await design.fill('Text', 'Left');
  const { x, y } = await design.see('#label');
  await design.clickAt(x, y + 250);
  await design.seeNot('Kind');
  await (await saved(0)).toMatchObject({ text: 'Left' });

  // What is typed after a pause is another step.
  await wait(1000);
  await design.click('Left');
  await design.fill('Text', 'Undone');
  await design.click('Undo');
  await (await saved(0)).toMatchObject({ text: 'Left' });
});

/** Chooses an entry of a menu. */
const choose = async (design: TestWindow, menu: string, entry: string) => {
  await design.click(`[aria-label="${menu}"]`);
  await design.click(entry);
  await design.press('Escape');
};

type Change = readonly [make: (design: TestWindow) => Promise<unknown>, settings: Values];

const textChanges: readonly Change[] = [
  [(design) => design.fill('Size', '21.5'), { calcPtSize: '21.5' }],
  [(design) => design.click('Capitalize'), { capitalize: true }],
  [(design) => design.click('Mirror'), { mirror: true }],
  [(design) => design.click('Remove empty lines'), { removeEmptyLines: true }],
  [(design) => design.click('Bold'), { text: '<b>2027</b>' }],
  [
    (design) => choose(design, 'Alignment', 'Right'),
    { textAlign: 'right', originX: 'right', originY: 'top' },
  ],
  [(design) => choose(design, 'Kind', 'Circle'), { curved: true, multiline: false }],
  [(design) => choose(design, 'Outline', 'Label Color'), { fillKey: 'INK_COLOR', strokeWidth: 1 }],
  [(design) => choose(design, 'Color', 'Custom Color'), { fillKey: '#000000', fill: '#000000' }],
];

const squareChanges: readonly Change[] = [
  [(design) => choose(design, 'Outline', 'Ink Color'), { strokeKey: 'INK_COLOR', strokeWidth: 4 }],
  [(design) => choose(design, 'Color', 'Transparent'), { fillKey: 'none', fill: null }],
];

test.each([
  ['2027', 2, textChanges],
  ['Square', 0, squareChanges],
] as const)(
  'Each control of "%s" changes the design, is saved, and is undone in one step',
  async (title, at, changes) => {
    const { design, saved, config } = await openDesign('Badge');
    const before = config(at);
    for (const [make, settings] of changes) {
      // Saving has deselected it.
      await design.click(title);
      await make(design);
      await (await saved(at)).toMatchObject(settings);
      await design.click('Undo');
      await (await saved(at)).toEqual(before);
    }
  },
);

test('A typed place moves the object, and Escape or Undo brings it back', async () => {
  const { design } = await openDesign('Badge');
  await design.click('OBJECTS');
  await design.click('Show Dimensions');
  await design.press('Escape');
  await design.click('Square');
  const shown = (field: string) =>
    expect.poll(() =>
      design.evaluate(
        (name) => document.querySelector<HTMLInputElement>(`[aria-label=${name}]`)?.value,
        field,
      ),
    );
  await shown('Width').toBe('4.000');
  await design.fill('Left', '0.5');
  await design.press('Escape');
  await shown('Left').toBe('0.000');
  await design.fill('Width', '2 in');
  await design.press('Enter');
  await shown('Width').toBe('2.000');
  await design.click('Undo');
  await shown('Width').toBe('4.000');
  await shown('Left').toBe('0.000');
});

test('By keys alone an object is chosen, changed, ordered and hidden', async () => {
  const { design, saved, objects } = await openDesign('hello');
  const tabTo = async (name: string) => {
    const isThere = () =>
      design.evaluate((wanted) => {
        const { ariaLabel, textContent } = document.activeElement!;
        return (ariaLabel ?? textContent) === wanted;
      }, name);
    for (let i = 0; i < 60 && !(await isThere()); i++) await design.press('Tab');
    expect(await isThere(), name).toBe(true);
  };
  await tabTo('TextHello');
  await design.press('Space');
  await design.press('ArrowUp');
  await design.press('Space');
  await tabTo('TextHello');
  await design.press('Enter');
  await tabTo('Size');
  await design.type('30');
  await tabTo('Visibility');
  await tabTo('Always Hide');
  await design.press('Enter');
  await design.see('Always Show');
  await (await saved(1)).toMatchObject({ text: 'Hello', calcPtSize: '30' });
  expect(objects()[1]).toMatchObject({ hideOnPrint: true });
});

test('No panel keeps anyone out, whatever kind of object it is for', async () => {
  const { design } = await openDesign('Badge');
  for (const shape of ['Circle', 'Triangle']) {
    await design.click('Shape');
    await design.click(shape);
  }
  await design.click('OBJECTS');
  await design.click('Show Dimensions');
  await design.press('Escape');
  const kinds = ['Circle', 'Triangle', 'Square', 'Line', 'Image', 'Dynamic Image', '2027', 'QR CODE'];
  for (const kind of kinds) {
    await design.click(kind);
    await design.see('[aria-label=Delete]');
    expect(await obstacles(design), kind).toEqual([]);
  }
});

test('Five hundred objects are selected at once, and those in sight have their forms', async () => {
  const { design } = await openDesign('hello', (example) => enlarged(example, 500, 10));
  const { x, y } = await design.see('#label');
  await design.clickAt(x, y + 250);
  await design.press('Ctrl+A');
  await design.see('Selection');
  await design.see('[aria-label=Visibility]');
  const forms = await design.evaluate(() => document.querySelectorAll('[aria-label=Visibility]').length);
  expect(forms).toBeLessThan(20);
});
