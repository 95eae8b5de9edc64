/*
 * Rebuilds the deli label by hand in a new design and checks that it prints the same dots as the
 * example. The rows arrive as a dropped CSV file, the objects through the clipboard from a
 * stripped copy of the example, and the variables are set up in their dialogs. The order matters:
 * a variable can only be chosen in another's settings once it exists, so data and table come
 * before the variables that refer to them. At the end both designs are printed, the original
 * first, and their pages are compared in pairs.
 */
import { copyFileSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { Values } from '../src/lib/values';
import { startTavrel, type TestWindow, until } from './helper';
import { pagesOf, printedPdfs, strayDots } from './printed';

const example = join(import.meta.dirname, '../examples/Deli label.tqc');

/** The rows of the example as a data file. */
const rowsAsCsv = (): string => {
  // The saved import keeps the column names in `header` and each row as an object keyed by them,
  // so `header` also fixes the order of the cells.
  const { header, data }: { header: string[]; data: Values[] } = JSON.parse(
    readFileSync(example, 'utf8'),
  ).dataImport;
  // The quotes keep a comma inside its cell. Quotes within a cell are not doubled, so the rows
  // must not contain any.
  return [header, ...data.map((row) => header.map((name) => row[name]))]
    .map((cells) => cells.map((cell) => `"${cell}"`).join(','))
    .join('\n');
};

/** Chooses an entry of a menu that stands in a popup, once the menu stands still. */
const choose = async (design: TestWindow, menu: string, entry: string): Promise<void> => {
  // `^=` compares only the beginning of the label, so a menu is found even if its current choice
  // follows the name.
  await design.click(`[aria-label^="${menu}"]`);
  const placeOfEntry = () =>
    design.evaluate((wanted) => {
      // `[role^=menuitem]` also takes in entries with a radio or checkbox role.
      const entries = [...document.querySelectorAll<HTMLElement>('[role^=menuitem]')];
      const named = entries.filter((item) => item.textContent === wanted && item.checkVisibility());
      // The menu before this one may still be fading, with the same entry at another place.
      const found = named.length === 1 ? named[0] : undefined;
      // Scrolling comes before measuring, otherwise the box would describe the place the entry has
      // just left.
      found?.scrollIntoView({ block: 'nearest' });
      const box = found?.getBoundingClientRect();
      return box && { x: box.x + box.width / 2, y: box.y + box.height / 2 };
    }, entry);
  // A place counts only when two readings in a row agree. While the entry is missing or moving the
  // callback gives a falsy value, and the newer reading becomes the one to compare with.
  let before = await placeOfEntry();
  const place = await until(async () => {
    const now = await placeOfEntry();
    const isStill = now && before && now.x === before.x && now.y === before.y;
    before = now;
    return isStill && now;
  }, `No entry ${entry} in ${menu}`);
  await design.clickAt(place.x, place.y);
};

test('The deli label is set up anew from an empty one, and prints the same rows', {
  timeout: 180_000,
}, async () => {
  const app = await startTavrel();
  const path = join(app.data, 'Original.tqc');
  const data = join(app.data, 'deli.csv');
  copyFileSync(example, path);
  writeFileSync(data, rowsAsCsv());

  const home = await app.home();
  await home.click('New Label');
  const design = await app.design('', 'Label');
  await design.click('inches');
  await design.see('mm');
  await design.fill('Width', '58');
  await design.fill('Height', '60');
  await design.drop('#label', [data]);

  // The objects come from the example, but for what their variables are set up to.
  const { canvasRecord, ...others } = JSON.parse(readFileSync(example, 'utf8'));
  // The spread makes new objects, so `canvasRecord` keeps its full list of variables; the script
  // of CODE is read from there further down.
  const bare = { ...others, canvasRecord: { ...canvasRecord, variables: [], variablesCached: [] } };
  // `JSON.stringify` leaves out a key whose value is undefined, so the bare design has no
  // `dataImport` at all.
  writeFileSync(join(app.data, 'Bare.tqc'), JSON.stringify({ ...bare, dataImport: undefined }));
  await home.drop('Tavrel', [join(app.data, 'Bare.tqc')]);
  const objects = await app.design('Bare', 'Design');
  // Selecting all before loading has ended could miss objects.
  await objects.seeNot('Loading...');
  await objects.press('Ctrl+A');
  await objects.press('Ctrl+C');
  await design.showTab('Design');
  await design.press('Ctrl+V');
  // The sixteenth entry in the list shows that the paste has arrived; only then do the arrow keys
  // have something to move.
  await design.see('[aria-label=Objects] > :nth-child(16)');
  await design.press('Shift+ArrowLeft');
  await design.press('Shift+ArrowUp');

  await design.showTab('Data');
  await design.click('[aria-label="Add Variable"]');
  await choose(design, 'Type', 'Key/Value');
  await design.type('countries');
  await design.press('Enter');
  await design.press('Escape');

  // Opens one variable, runs the steps and waits until the details are gone, so that the next
  // click can't land in a dialog that is still closing.
  const setUp = async (name: string, steps: () => Promise<unknown>) => {
    await design.click(`Set up ${name}`);
    await steps();
    await design.press('Escape');
    await design.seeNot(`[role=group] [class*=details]`);
  };
  await setUp('COUNTRIES', async () => {
    await design.click('Edit as CSV');
    await design.fill('Key,Value', 'de,Germany\ngr,Greece\nit,Italy\nnl,the Netherlands');
    await design.click('Save');
  });
  await setUp('ORIGIN', async () => {
    await choose(design, 'Key/Value Variable', 'COUNTRIES');
    await choose(design, 'Input Variable', 'ORIGIN_CODE');
  });
  // The weight is picked by its exact text with three decimals, which is why the precision of 3 is
  // set before it.
  await setUp('NET', async () => {
    await choose(design, 'Tare Weight', 'TARE');
    await design.fill('Precision', '3');
    await choose(design, 'Printed Weight', '0.300 kg');
  });
  await setUp('TARE', async () => {
    await design.fill('Precision', '3');
    await choose(design, 'Printed Weight', '0.012 kg');
  });
  // TOTAL is the product of NET and PRICE, with the currency sign set as its prefix.
  await setUp('TOTAL', async () => {
    await choose(design, 'Operation', 'Multiply');
    await choose(design, 'First Variable', 'NET');
    await choose(design, 'Second Variable', 'PRICE');
    await design.fill('Prefix', '$');
  });
  await setUp('CONTAINS', () => design.fill('Terms to Stress', 'milk\nfish\nmustard'));
  await setUp('CODE', async () => {
    const { config } = canvasRecord.variables.find(({ name }: Values) => name === 'CODE');
    await design.fill('Script', config.js);
    // What the script can read stands at the window's edge until then.
    await design.press('Escape');
  });
  // The table came with a text that shows it, which this label has no use for.
  await design.showTab('Design');
  await design.click('{KV:COUNTRIES}');
  await design.click('[aria-label=Delete]');

  await home.drop('Tavrel', [path]);
  const original = await app.design('Original', 'Design');
  for (const window of [original, design]) {
    await window.showTab('Print');
    await window.fill('Data Rows', 'ALL');
    await window.click('Print');
    // The count rises with each pass, 1 for the original and 2 for the rebuilt label, so the
    // second print starts only when the first PDF is there.
    await printedPdfs(app, window === original ? 1 : 2);
  }
  const [wanted, made] = (await printedPdfs(app, 2)).map((pdf) => pagesOf(pdf, 300));
  expect(made).toHaveLength(4);
  // Page i of the rebuilt label is held against page i of the original; each of the four must give
  // 0.
  expect(made!.map((page, i) => strayDots(page, wanted![i]!))).toEqual([0, 0, 0, 0]);
});
