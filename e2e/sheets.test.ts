/*
 * Checks the layout of many labels on one page, both on the screen and in the PDF. One test
 * compares the places of the labels in the drawing with those of the pictures in the printed file;
 * the other carries a layout between two designs by the clipboard and then offers a link with
 * impossible measures. The drawing is read from the SVG paths of the page, so a change to how
 * these are written affects the tests too.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { startTavrel, testFolder } from './helper';
import { obstacles } from './obstacles';
import { picturePlaces, printedPdfs } from './printed';
import type { TestWindow } from './tavrel';

const examples = resolve(import.meta.dirname, '../examples');

/** Upper left corners of the labels on the shown page that print, in points. */
const shownPlaces = (design: TestWindow) =>
  design.evaluate(() => {
    const page = document.querySelector('[aria-label="Page Layout"] svg')!;
    // The labels that print share one path, picked by its colour. Each label in it begins with a
    // move to the end of its rounded corner, so the radius is taken off: a start at 10 with a
    // radius of 2 gives a left edge at 8.
    const printed = page.querySelector('path[fill="#2185D0"]')!;
    return [...printed.getAttribute('d')!.matchAll(/M(\S+) ([^h]+)h[^a]+a(\S+)/g)].map(
      ([, x, y, radius]) => ({
        x: Number(x) - Number(radius),
        y: Number(y),
      }),
    );
  });

test('Address labels from a template fill columns behind two skipped places, as the page on the screen says', async () => {
  // It was made on a roll, where each label ends behind its text.
  const folder = testFolder();
  const path = join(folder, 'Address.tqc');
  const saved = JSON.parse(readFileSync(join(examples, 'Address label.tqc'), 'utf8'));
  // Only this setting differs from the example. A label without a fixed length has to take the
  // fixed places of a sheet here.
  const labelConfig = { ...saved.labelConfig, userContinuous: true };
  writeFileSync(path, JSON.stringify({ ...saved, labelConfig }));
  const app = await startTavrel({ args: [path] });
  const design = await app.design('Address');
  await design.seeNot('Loading...');
  await design.click('Many Labels');
  await design.click('[aria-label="Page Layout"]');
  await design.click('[aria-label="Load from Template"]');
  await design.type('5160');
  await design.press('Enter');
  expect(await obstacles(design)).toEqual([]);
  await design.press('Escape');
  await design.press('Escape');
  await design.click('Start in the top left');
  // Starting in the same corner, this choice makes the labels run down the columns.
  await design.click('[aria-label="top left"]');
  await design.press('Escape');
  // The first two places stay empty, which puts the first of the 12 labels on the third place of
  // the first column.
  await design.fill('Skip Labels', '2');
  await design.fill('Copies', '12');
  await design.press('Enter');
  const [pdf] = await printedPdfs(app);
  const places = picturePlaces(pdf!);
  const shown = await shownPlaces(design);
  // The drawing shows 11 inches as 230 pixels, so 8.5 inches are about 177.7 pixels wide. As they
  // are also 612 points, one pixel is about 3.44 points.
  const pointsPerPixel = 612 / (8.5 * (230 / 11));
  // The counts come first because the places are compared in pairs by their index, and a missing
  // partner would end the test with an unclear error.
  expect(places).toHaveLength(12);
  expect(shown).toHaveLength(12);
  // The larger of the two distances for each label, so a shift in either direction counts.
  const gaps = places.map(({ x, y }, i) =>
    Math.max(Math.abs(shown[i]!.x * pointsPerPixel - x), Math.abs(shown[i]!.y * pointsPerPixel - y)),
  );
  // A tenth of a point is about 0.035 mm; it leaves room for rounding in the drawing but not for a
  // wrong place.
  expect(Math.max(...gaps)).toBeLessThan(0.1);
  // The third place of the first column.
  expect(places[0]!.y / 72).toBeCloseTo(2.512, 2);
});

test('A page layout is copied from one design to another; a hostile link changes nothing', async () => {
  const app = await startTavrel({
    args: ['Address label', 'hello'].map((name) => join(examples, `${name}.tqc`)),
  });
  const address = await app.design('Address');
  await address.seeNot('Loading...');
  await address.click('Many Labels');
  await address.click('[aria-label="Page Layout"]');
  // Measures changed by hand, so that the copied layout differs from the one that the other design
  // begins with.
  await address.fill('Right', '0.25');
  await address.fill('Top', '1.5');
  await address.click('Copy');
  await address.see('Page Layout has been copied as a URL.');
  await address.press('Enter');
  // The outline of the first path stands for the whole layout: equal outlines mean the same page.
  const page = (design: TestWindow) =>
    design.evaluate(() => document.querySelector('[aria-label="Page Layout"] path')?.getAttribute('d'));

  const hello = await app.design('hello');
  await hello.seeNot('Loading...');
  await hello.click('Many Labels');
  const before = await page(hello);
  await hello.click('[aria-label="Page Layout"]');
  await hello.click('Paste');
  await hello.see('The copied Page Layout has been applied to this document.');
  await hello.press('Enter');
  const applied = await page(hello);
  expect(applied).toBe(await page(address));
  // Without this, two designs that had been alike from the start would pass as well.
  expect(applied).not.toBe(before);

  // Built by hand in the form of a copied layout: JSON in base64, then percent-encoded because
  // base64 may contain plus signs and slashes. Only the sheet's width is out of all proportion.
  const hostile = { sheet: { width: 1e9, height: 11 }, label: { width: 2, height: 1 } };
  // This replaces the good link on the clipboard, so the next Paste can only meet this one.
  await hello.evaluate(
    (link) => navigator.clipboard.writeText(link),
    `tavrel://sheet/${encodeURIComponent(btoa(JSON.stringify(hostile)))}`,
  );
  await hello.click('[aria-label="Page Layout"]');
  await hello.click('Paste');
  await hello.see('Please report this link');
  await hello.press('Enter');
  // The layout from the first paste must still stand, neither changed nor set back to the one
  // before.
  expect(await page(hello)).toBe(applied);
});
