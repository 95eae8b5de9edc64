/*
 * Works on copies of the example designs in the running program and checks how variables are
 * filled in, set up, renamed, saved and printed. `openDesign` gives a test its window and the path
 * of its copy. Results are then read in three ways: from the window, from the dots of a printed
 * PDF, or from the saved JSON. Saving ends some time after the key press, so the file is polled
 * and not read once.
 */
import { copyFileSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { startTavrel, testFolder } from './helper';
import { obstacles } from './obstacles';
import { labelOnScreen, pagesOf, printedPdfs, strayDots } from './printed';
import { weigh } from './scales';

/** A copy of an example in its window, at the Data tab. */
const openDesign = async (name: string) => {
  const folder = testFolder();
  // The tests press Ctrl+S, which would change the example itself if it were opened in place.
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
  // The picture from before the typing has to differ clearly from the print. Otherwise the small
  // difference allowed below could also come from a name that never reached the label.
  expect(strayDots(page!, before)).toBeGreaterThan(1000);
  // The logo's grey edge falls to either side.
  expect(strayDots(page!, await labelOnScreen(design, 1200, 900))).toBeLessThan(20);
});

const countriesOf = (path: string): Record<string, string> =>
  JSON.parse(readFileSync(path, 'utf8')).canvasRecord.variables.find(
    ({ name }: { name: string }) => name === 'COUNTRIES',
  ).config.KV_DATA_KEY;

test('The last cell typed into a table is kept, however its popup is closed', async () => {
  const { design, path } = await openDesign('Deli label');
  const closings: readonly (() => Promise<unknown>)[] = [
    () => design.press('Escape'),
    () => design.clickAt(200, 600),
    async () => {
      await design.click('Edit as CSV');
      await design.click('Save');
      await design.press('Escape');
    },
    () => design.press('Ctrl+S'),
  ];
  // The round's number goes into the text, from `Germany 0` to `Germany 3`, so a value kept from
  // an earlier round can not pass for the new one.
  for (const [number, close] of closings.entries()) {
    await design.click('Set up COUNTRIES');
    await design.fill('Value 1', `Germany ${number}`);
    await close();
    await design.press('Ctrl+S');
    await expect.poll(() => countriesOf(path).de).toBe(`Germany ${number}`);
  }
});

test('A renamed variable prints as before, and one undo brings its name back everywhere', async () => {
  const { app, design, path } = await openDesign('Deli label');
  const print = async (count: number) => {
    await design.showTab('Print');
    await design.click('Print');
    // `count` is the number of PDFs since the start, so the second print asks for 2 and takes the
    // last. Going back to the Data tab afterwards leaves the window where the next steps expect
    // it.
    const pdfs = await printedPdfs(app, count);
    await design.showTab('Data');
    return pagesOf(pdfs.at(-1)!, 300)[0]!;
  };
  const before = await print(1);
  for (const [name, newName] of [
    ['COUNTRIES', 'lands'],
    ['TOTAL', 'sum'],
  ]) {
    await design.click(`Use ${name}`);
    await design.fill('Enter new name...', newName!);
    await design.press('Enter');
    // Names are typed in small letters but shown in capitals: `lands` becomes LANDS.
    await design.see(`Set up ${newName!.toUpperCase()}`);
    await design.press('Escape');
  }
  expect(strayDots(before, await print(2))).toBe(0);
  await design.press('Ctrl+Z');
  await design.press('Ctrl+Z');
  await design.see('Set up COUNTRIES');
  await design.press('Ctrl+S');
  const original = readFileSync(resolve(import.meta.dirname, '../examples/Deli label.tqc'), 'utf8');
  const variables = (text: string) => JSON.parse(text).canvasRecord.variables;
  // Two renames were undone with one step each. The whole list is compared, so a new name left
  // behind in another variable's settings would show as well.
  await expect.poll(() => variables(readFileSync(path, 'utf8'))).toEqual(variables(original));
});

test('A script shows what it does while it is typed, also when it finds no end', async () => {
  const { design } = await openDesign('Deli label');
  await design.fill('PRODUCT', 'Aged Cheddar');
  await design.click('Set up CODE');
  await design.fill('Script', 'console.log("net", 5);\ncontext.result = context.variables.PRODUCT;');
  await design.see('"Aged Cheddar"');
  await design.see('| net 5');
  await design.fill('Script', 'const a = 1;\nmissing();');
  await design.see("'missing' is not defined Line 2");
  await design.fill('Script', 'while (true);');
  // Measures the longest gap between two timer calls in the window over 1.5 seconds. While the
  // window is free the gaps are short. If the endless script held up its thread, the timers would
  // wait as long, and the gap would grow past the limit or the measuring never end.
  const longestPause = await design.evaluate(async () => {
    let longest = 0;
    let last = performance.now();
    for (const end = last + 1500; last < end; ) {
      await new Promise((next) => setTimeout(next));
      const now = performance.now();
      longest = Math.max(longest, now - last);
      last = now;
    }
    return longest;
  });
  expect(longestPause).toBeLessThan(1000);
  // The editor's own steps, not the design's.
  await design.press('Ctrl+Z');
  await design.press('Ctrl+Z');
  // Each fill was one step: the first undo brings back the script with `missing()`, the second the
  // one that gives PRODUCT.
  await design.see('"Aged Cheddar"');
});

test('A variable is set up by keys alone, and its value is seen as it prints', async () => {
  const { design, path } = await openDesign('Deli label');
  const focused = () =>
    design.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.id);
  await design.click('PRODUCT');
  // From value to value; a variable's name stands before it.
  await design.press('Tab');
  expect(await focused()).toBe('NET');
  await design.press('Shift+Tab');
  expect(await focused()).toBe('Set up NET');
  await design.press('Enter');
  await design.see('Tare Weight');
  // The field is known by the id that its label points to, which is what `focused` returns for an
  // element without an aria-label.
  const precision = await design.evaluate(
    () =>
      [...document.querySelectorAll('label')].find(({ textContent }) => textContent === 'Precision')!.htmlFor,
  );
  for (let i = 0; (await focused()) !== precision; i++) {
    // Ends the loop with a failure if Tab does not reach the field within ten steps.
    expect(i).toBeLessThan(10);
    await design.press('Tab');
  }
  await design.type('1');
  await design.see('0.3 kg');
  await design.press('Escape');
  await design.seeNot('Tare Weight');
  expect(await focused()).toBe('Set up NET');
  await design.press('Ctrl+S');
  const net = () =>
    JSON.parse(readFileSync(path, 'utf8')).canvasRecord.variables.find(
      ({ name }: { name: string }) => name === 'NET',
    );
  await expect.poll(() => net().config.precision).toBe(1);

  // A value that is chosen from a list is one, too.
  await design.click('Examples');
  await design.click('{LIST:SIZES}');
  await design.see('Set up SIZES');
  await design.evaluate(() =>
    [...document.querySelectorAll<HTMLElement>('[aria-label=Variables] textarea:enabled')].at(-1)!.focus(),
  );
  await design.press('Tab');
  expect(await focused()).toBe('Medium');
});

test('Nothing about variables is in the way of a screen reader', async () => {
  const { design } = await openDesign('Deli label');
  const variables = ['ORIGIN', 'NET', 'PACKED', 'TOTAL', 'CONTAINS', 'CODE', 'COUNTRIES'];
  const popups = [...variables.map((name) => `Set up ${name}`), 'Use COUNTRIES', 'Add Variable', 'Examples'];
  for (const popup of popups) {
    await design.click(popup);
    await design.see('[class*=card]');
    // The popup's name is compared along with its obstacles, so a failure says which popup it was.
    expect([popup, await obstacles(design)]).toEqual([popup, []]);
    await design.press('Escape');
    // The next popup is recognised by the same selector, so this one has to be gone first.
    await design.seeNot('[class*=card]');
  }
});

test('A scale puts what it weighs onto the label', async () => {
  const { app, design } = await openDesign('Deli label');
  await weigh(design, 0.5);
  await design.see('Scale Weight');
  await design.click('Use Counter 2');
  await design.see('Set up COUNTER_2');
  // Its row becomes another one when its text is on the label.
  await design.seeNot('Remove COUNTER_2');
  await design.click('Set up COUNTER_2');
  await design.see('0.50 kg');
  await weigh(design, 1.25);
  await design.see('1.25 kg');
  await design.press('Escape');
  await app.keepPicture(design, 'scale');
});

test('A design that stays open over midnight shows the dates that it prints', async () => {
  const { design } = await openDesign('Deli label');
  await design.fill('PACKED', 'today');
  const label = () => labelOnScreen(design, 685, 709);
  const before = await label();
  // Moves the window's clock 40 days ahead, which is longer than a month, so the month changes on
  // whatever day the test runs. `new Date()` without arguments gives the later time, while a date
  // made from arguments stays as it is. `Date.now` is replaced on the original, which the proxy
  // reads through. The old `now` is kept beforehand, as the new one would otherwise call itself
  // without end.
  await design.evaluate(() => {
    const { now } = Date;
    const ofToday = Date;
    const laterBy = 40 * 86_400_000;
    globalThis.Date = new Proxy(ofToday, {
      construct: (target, given) =>
        given.length ? new target(...(given as [])) : new target(now() + laterBy),
    });
    ofToday.now = () => now() + laterBy;
  });
  await expect.poll(async () => strayDots(await label(), before), { timeout: 12_000 }).toBeGreaterThan(20);
});
