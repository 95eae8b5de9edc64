import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { text, writeDesign } from './designs';
import { type StartOptions, startTavrel, type TestWindow, testFolder } from './helper';

/** Opens a design of 80 x 40 millimetres. */
export const openLabel = async (options: StartOptions = {}) => {
  const folder = testFolder();
  const path = join(folder, 'Rack.tqc');
  writeDesign(path, [text('Rack 7', 0, 0)], { metric: true, widthMeasure: '80', heightMeasure: '40' });
  const app = await startTavrel({ args: [path], ...options });
  const design = await app.design('Rack');
  await design.seeNot('Loading...');
  return { app, design, path };
};

export const choosePrinter = async (design: TestWindow, printer: string): Promise<void> => {
  await design.click('Printer');
  await design.click(printer);
};

/** What the Data tab shows of the chosen row. */
export const shownRow = (window: TestWindow): Promise<string | undefined> =>
  window.evaluate(() => document.querySelector<HTMLInputElement>('[aria-label=Row]')?.value);

/** Width and height of each page in millimetres, with so many decimals. */
export const pageSizes = (pdf: string, decimals = 1): string[] => {
  const info = execFileSync('pdfinfo', ['-l', '999', pdf], { encoding: 'utf8' });
  const inMm = (points: string) => ((Number(points) * 25.4) / 72).toFixed(decimals);
  return [...info.matchAll(/size: +([\d.]+) x ([\d.]+) pts/g)].map(
    ([, width, height]) => `${inMm(width!)} x ${inMm(height!)}`,
  );
};

/** Dots per inch at which the pictures of a document lie on their pages, across and down. */
export const pictureDpi = (pdf: string): string[] => {
  const [, , ...pictures] = execFileSync('pdfimages', ['-list', pdf], { encoding: 'utf8' })
    .trim()
    .split('\n');
  return pictures.map((line) => line.trim().split(/\s+/).slice(12, 14).join(' x '));
};
