/*
 * Opens a design holding one grey text, prints it four times while the dithering and then the
 * resolution change, and compares each printed page dot by dot with the label in the window. The
 * ink of each print is collected on the way, and its length also tells how many PDFs to wait for.
 * At the end the sums show that the choices really changed what was printed.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { text, writeDesign } from './designs';
import { startTavrel, testFolder } from './helper';
import { type Dots, differingDots, pagesOf, printEnded, printedPdfs, shownLabel } from './printed';

/** The label's corners are round on the screen only. */
const CORNERS = 60;

test('The label shows the dots that print, whatever the resolution and the way greys are dithered', async () => {
  const folder = testFolder();
  const path = join(folder, 'Grey.tqc');
  const fill = '#777777';
  const grey = text('GREY', -500, -200, { fill, fontSize: 300, width: 1000, staticWidth: 1000 });
  const object = { ...grey, config: { ...grey.config, fill, fillKey: fill } };
  writeDesign(path, [object], { printerConfig: { COLOR_MODE: 'COLOR_MODE_1C' } });
  const app = await startTavrel({ args: [path] });
  const design = await app.design('Grey');
  await design.seeNot('Loading...');

  const inks: number[] = [];
  /** Prints, and gives how many dots the window shows otherwise. */
  const difference = async (dpi = 300): Promise<number> => {
    await design.press('Ctrl+P');
    // The ink is pushed only after this, so the first call waits for one PDF and the fourth for
    // four.
    const pdfs = await printedPdfs(app, inks.length + 1);
    await printEnded(app);
    const [page] = pagesOf(pdfs.at(-1)!, dpi);
    inks.push(inkOf(page!));
    return differingDots(await shownLabel(design, 4 * dpi, 3 * dpi), page!, CORNERS);
  };
  expect(await difference()).toBe(0);
  await design.click('White');
  await design.see('40%');
  expect(await difference()).toBe(0);
  await design.click('[aria-label="Threshold Dither"]');
  await design.click('Halftone');
  await design.see('[aria-label="Halftone Dither"]');
  expect(await difference()).toBe(0);
  await design.click('300 DPI');
  await design.click('203 DPI');
  await design.see('203 DPI');
  expect(await difference(203)).toBe(0);

  // The fourth print is left out: at 203 DPI it has fewer dots, so its sum can't be compared.
  const [black, white, dotted] = inks;
  expect(white! / black!).toBeCloseTo(0, 1);
  // The grey is 119 of 255, about 47% bright, so halftone inks roughly half of the dots.
  expect(dotted! / black!).toBeCloseTo(0.5, 1);
});

const inkOf = ({ data }: Dots): number => data.reduce((sum, dot) => sum + dot, 0);
