/*
 * Chooses print options in a design's window and checks that they reach what comes out: commands
 * for a simulated Zebra, PDF documents, a saved PNG and sheets of labels. The first test works
 * largely by keys, so each press depends on where the one before left the focus. The second takes
 * one design through the output modes in turn and measures both the PDF and the PNG against a
 * single picture of the window taken near the start.
 */
import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { printersOfAllFamilies } from '../src/drivers/testing/printers';
import { SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import { startTavrel, until } from './helper';
import { obstacles } from './obstacles';
import {
  differingDots,
  dotsOf,
  pagesOf,
  picturePlaces,
  printEnded,
  printedPdfs,
  shownLabel,
} from './printed';

const examples = resolve(import.meta.dirname, '../examples');

/** The label's corners are round on the screen only. */
const CORNERS = 60;

/**
 * A serial that no family has makes this throw at once, rather than let a test go on without its
 * printer.
 */
const simulated = (serial: string) =>
  printersOfAllFamilies.find(({ device }) => device.serial === serial)!.device;

test('What is chosen by keys arrives at the printer at once, and stays with the design', async () => {
  const usb = new SimulatedUsb();
  // Registered before anything can fail, so the simulated devices go away after a failed test too.
  onTestFinished(() => usb.remove());
  usb.plugIn(simulated('zebra1'));
  const app = await startTavrel({ args: [join(examples, 'Address label.tqc')], env: usb.env });
  const design = await app.design('Address');
  await design.seeNot('Loading...');
  await design.click('[aria-label=Printer]');
  await design.type('zebra');
  await design.press('Enter');

  await design.click('Print Darkness: ');
  await design.press('ArrowDown');
  await design.press('Enter');
  // Goes back to the field before the darkness, where the same keys choose the value that arrives
  // as ^PR.
  await design.press('Shift+Tab');
  await design.press('Enter');
  await design.press('ArrowDown');
  await design.press('Enter');
  expect(await obstacles(design)).toEqual([]);
  await design.fill('Data Rows', '1');
  await design.click('[aria-label="Left-Right: right"]');
  await design.press('Ctrl+P');
  // Other traffic may come first, so this looks for ^PQ, the ZPL command for the number of labels,
  // which marks the job itself.
  const job = await until(async () => {
    const texts = usb.takeTransfers('zebra1').map(({ bytes }) => bytes.toString('latin1'));
    return texts.find((text) => text.includes('^PQ'));
  }, 'Nothing printed');
  expect(/~SD\d+/.exec(job)?.[0]).toBe('~SD17');
  expect(/\^PR\d+/.exec(job)?.[0]).toBe('^PR4');
  // The label has 788 dots: one more on each side moves its middle by one.
  expect(/\^PW\d+/.exec(job)?.[0]).toBe('^PW790');

  // The progress of a print that takes a moment covers the window.
  await printEnded(app);
  await design.seeNot('[aria-label=Printing]');
  // Changes to the preview and back, because the darkness has to outlast a change of printer.
  for (const printer of ['preview', 'zebra']) {
    await design.click('[aria-label=Printer]');
    await design.type(printer);
    await design.press('Enter');
  }
  await design.see('Print Darkness: 17');

  // The elements at a point come topmost first: 0 would mean that nothing lies over the slider,
  // and -1 that it isn't there at all.
  const layersOverSlider = () => {
    const slider = document.querySelector('[role=slider]')!;
    slider.scrollIntoView({ block: 'start' });
    const { x, y } = slider.getBoundingClientRect();
    return document.elementsFromPoint(x + 1, y + 8).indexOf(slider);
  };
  // Scrolled away, it lies under the fields that stay.
  expect(await design.evaluate(layersOverSlider)).toBeGreaterThan(0);

  await design.click('Black Line');
  for (let i = 0; i < 3; i++) await design.press('Tab');
  await design.see('Automatic');
  await design.press('Tab');
  await design.see('Let the printer decide.');
  await design.press('Enter');
  // ~JC is the ZPL command that makes the printer calibrate its media sensor.
  const calibrates = async () => usb.takeTransfers('zebra1').some(({ bytes }) => bytes.includes('~JC'));
  await until(calibrates, 'No command');
});

test('Each output mode makes what the window shows', async () => {
  const app = await startTavrel({ args: [join(examples, 'hello.tqc')] });
  const folder = join(app.data, 'home/Documents/Labels');
  mkdirSync(folder);
  const design = await app.design('hello');
  await design.seeNot('Loading...');
  await design.click('One Color');
  await design.see('Threshold Dither');
  await design.press('Ctrl+P');
  const [pdf] = await printedPdfs(app);
  const [page] = pagesOf(pdf!, 300);
  const { width, height } = page!;
  // The page gives the size for the window's picture, so both have one pixel for the same dot.
  const shown = await shownLabel(design, width, height);
  expect(differingDots(shown, page!, CORNERS)).toBe(0);

  await design.click('[aria-label="Save Images"]');
  expect(await design.shows('Left-Right')).toBe(false);
  await design.click('Choose Folder...');
  await design.click('Labels');
  await design.click('Choose');
  await design.fill('File Name', 'tag');
  expect(await obstacles(design)).toEqual([]);
  await design.click('Print');
  // Gives the path once the file exists; until then the value is false and the wait goes on.
  const saved = (name: string) =>
    until(async () => existsSync(join(folder, name)) && join(folder, name), `Not saved: ${name}`);
  expect(differingDots(shown, dotsOf(readFileSync(await saved('tag.png'))), CORNERS)).toBe(0);

  await printEnded(app);
  await design.click('Many Labels');
  await design.click('Labels Per Page');
  const places = picturePlaces(await saved('tag.pdf'));
  await printEnded(app);
  expect(await design.shows(`${places.length} Labels Per Page`)).toBe(true);

  await design.click('[aria-label="Stop Saving PDFs"]');
  // One copy fewer than there are places: with 10 places, for example, 9 copies must fill the
  // first nine and leave the last one blank.
  await design.fill('Copies', String(places.length - 1));
  await design.press('Enter');
  const sheets = await printedPdfs(app, 2);
  // Document 0 is the print from the start of the test, so the sheet is document 1. The file
  // tag.pdf went to the folder and doesn't count.
  expect(picturePlaces(sheets[1]!)).toEqual(places.slice(0, -1));
});
