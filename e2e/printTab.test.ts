/*
 * Prints from a design's Print tab as a person does, and counts or compares what comes out. The
 * earlier tests type rows and copies, look for a warning, and hold the pages against the window
 * dot by dot. The last one pauses, closes and cancels long prints on a simulated USB printer. Its
 * labels gather in one list that keeps growing through all stages, so each count there builds on
 * the one before.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import { wait } from '../src/lib/promises';
import { startTavrel, testFolder, until } from './helper';
import { obstacles } from './obstacles';
import { labelOnScreen, pagesOf, printedPdfs, strayDots } from './printed';

const examples = resolve(import.meta.dirname, '../examples');

test('Rows and copies are typed and printed by keys alone', async () => {
  const app = await startTavrel({ args: [join(examples, 'Address label.tqc')] });
  const design = await app.design('Address');
  await design.seeNot('Loading...');
  expect(await obstacles(design)).toEqual([]);

  // Where the field stands before the presets open. If they pushed it down, the comparison below
  // would fail.
  const { y } = await design.see('Copies');
  await design.click('Data Rows');
  await design.press('Ctrl+A');
  await design.type('2-3');
  await design.see('Presets');
  await design.see('[aria-label="Rows that print"]');
  // Nor does the Print button beside them go away from under the hand.
  expect((await design.see('Copies')).y).toBe(y);
  expect(await obstacles(design)).toEqual([]);
  // Four steps lead from the rows to the copies, so a control added or removed between them
  // changes this number.
  for (let i = 0; i < 4; i++) await design.press('Tab');
  await design.type('2');
  // Once more than needed, as a hand or a scanner does.
  await design.press('Enter');
  await design.press('Enter');
  const [pdf] = await printedPdfs(app);
  // Rows 2 and 3, two copies each, make 4 pages.
  expect(pagesOf(pdf!, 50)).toHaveLength(4);
});

test('A text that covers the line below it is told before the click, and prints as it shows', async () => {
  const app = await startTavrel({ args: [join(examples, 'Product label.tqc')] });
  const design = await app.design('Product', 'Data');
  await design.fill('KIND', 'Dark, with sea salt, orange peel and cinnamon, made by hand in small batches');
  await design.showTab('Print');
  await design.see('covers the text "Roasted hazelnuts');
  // The warning doesn't hold up the print: a document must still arrive.
  await design.click('Print');
  await printedPdfs(app);
});

/** The same design with one small text 2 dots further right. */
const withMovedText = (design: string): string => {
  const saved = JSON.parse(design);
  // Without such a text the next step throws, so an unchanged design can't pass for the moved one.
  const text = saved.canvasRecord.fabricRep.objects.find(
    (object: { text?: string }) => object.text === 'SHIP TO',
  );
  text.left += 2;
  return JSON.stringify(saved);
};

test('A design opened from Home prints what its window shows, to the dot', async () => {
  const data = testFolder();
  const [path, movedPath] = [join(data, 'Parcel.tqc'), join(data, 'Moved.tqc')];
  const saved = readFileSync(join(examples, 'Shipping label.tqc'), 'utf8');
  writeFileSync(path, saved);
  writeFileSync(movedPath, withMovedText(saved));
  // Written before the start, so that Home lists both designs and they can be opened by name.
  writeFileSync(join(data, 'Settings'), JSON.stringify({ recentDocs: [path, movedPath] }));
  const app = await startTavrel({ data });
  const home = await app.home();
  const open = async (name: string) => {
    await home.click(name);
    await home.click('Open');
    const design = await app.design(name);
    await design.seeNot('Loading...');
    return design;
  };

  const design = await open('Parcel');
  await design.fill('Data Rows', '1');
  await design.fill('Copies', '2');
  await design.click('Print');
  const [pdf] = await printedPdfs(app);
  // At 203 dots an inch this label of 4 by 6 inches has 812 by 1218 dots, the size asked of the
  // window. For sizes that differ, strayDots gives infinity.
  const pages = pagesOf(pdf!, 203);
  const screen = await labelOnScreen(design, 812, 1218);
  const moved = await labelOnScreen(await open('Moved'), 812, 1218);
  expect(pages.map((page) => strayDots(page, screen))).toEqual([0, 0]);
  // Proves that the comparison is keen enough: strayDots forgives a shift by one dot, so a text
  // moved by two must be counted.
  expect(strayDots(pages[0]!, moved)).toBeGreaterThan(100);
});

test('Paused and resumed, every label prints once, whatever is closed; cancelled, no further one does', async () => {
  const usb = new SimulatedUsb();
  onTestFinished(() => usb.remove());
  const answers = { '\r\nUS\r\n': '\x06' };
  usb.plugIn({ serial: 'A1', vid: 0x1664, pid: 1, product: 'ARGOX CP-2140', answers });
  const app = await startTavrel({ args: [join(examples, 'Address label.tqc')], env: usb.env });
  const design = await app.design('Address');
  await design.seeNot('Loading...');
  await design.click('[aria-label=Printer]');
  await design.type('argox');
  await design.press('Enter');
  await design.fill('Data Rows', 'ALL');
  const printed: string[] = [];
  // Adds the labels that came since the last call and returns the total so far, not the number of
  // new ones. Transfers without the graphic command GW0,0, are other traffic.
  const takeLabels = () => {
    const transfers = usb.takeTransfers('A1').map(({ bytes }) => bytes.toString('latin1'));
    printed.push(...transfers.filter((text) => text.includes('GW0,0,')));
    return printed.length;
  };

  await design.click('Print');
  await design.click('Pause');
  await design.see('Printing Paused');
  // The label that was on its way still prints.
  await wait(500);
  const beforePause = takeLabels();
  await wait(500);
  // Two equal totals half a second apart show that the pause holds.
  expect(takeLabels()).toBe(beforePause);
  await design.clickClose();
  await design.click('Keep Printing');
  await design.click('Resume');
  // Waits for one further label at a time, so the time limit applies to each and not to all 200
  // together.
  while (printed.length < 200) {
    const known = printed.length;
    await until(
      async () => takeLabels() > known,
      'No further label',
      () => `${known} printed`,
    );
  }
  await design.seeNot('[role=dialog]');
  // As many different labels as labels: none is missing and none came twice.
  expect([takeLabels(), new Set(printed).size]).toEqual([200, 200]);

  // More than are printed before the click.
  await design.fill('Data Rows', '1-200(x9)');
  await design.click('Print');
  await design.click('Cancel');
  await design.seeNot('[role=dialog]');
  await wait(500);
  const beforeCancel = takeLabels();
  // 200 rows nine times are 1800 labels, and with the 200 from before the total would be 2000 had
  // nothing been cancelled.
  expect(beforeCancel).toBeLessThan(2000);
  await wait(500);
  expect(takeLabels()).toBe(beforeCancel);

  // The question whether to end the print ends with it.
  await design.fill('Data Rows', 'ALL');
  await design.click('Print');
  await design.clickClose();
  await design.see('Keep Printing');
  // Nobody answers the question. Once the print is over, the one about unsaved changes must take
  // its place, and a whole print of 200 gets a minute for that.
  await until(() => design.shows('There are unsaved changes.'), 'Still asking', undefined, 60_000);
  expect(takeLabels()).toBe(beforeCancel + 200);
});
