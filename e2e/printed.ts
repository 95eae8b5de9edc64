import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { constants, inflateSync } from 'node:zlib';
import { PNG } from 'pngjs';
import { prepareZXingModule, type ReadResult, readBarcodes } from 'zxing-wasm/reader';
import { wait } from '../src/lib/promises';
import { until } from './helper';
import type { Tavrel, TestWindow } from './tavrel';

/** One byte a dot: 1 where it is dark. */
export interface Dots {
  readonly width: number;
  readonly height: number;
  readonly data: Uint8Array;
}

/** Paths of the PDF documents that the program has finished, oldest first, once there are so many. */
export const printedPdfs = (app: Tavrel, count = 1): Promise<string[]> =>
  until(
    async () => {
      const saved = [...app.log('main.log').matchAll(/mock saved PDF to (.*)/g)].map((match) => match[1]!);
      return saved.length >= count && saved;
    },
    `Not ${count} printed documents`,
    () => app.log('renderer.log').slice(-2000),
  );

/**
 * Waits until a window can be asked for another print. A click while it still prints, or within a quarter of a second
 * after the last one, counts as the second half of a double click.
 */
export const printEnded = async (app: Tavrel): Promise<void> => {
  const hasEnded = async () => app.messages.findLast(({ name }) => name === 'printing')?.payload !== true;
  await until(hasEnded, 'Still printing');
  await wait(250);
};

/** What stands on each page. */
export const textsOf = (pdf: string): string[] =>
  execFileSync('pdftotext', ['-layout', pdf, '-'], { encoding: 'utf8' })
    .split('\f')
    .slice(0, -1)
    .map((page) => page.trim().replace(/\s+/g, ' '));

/** The drawing program stretches pictures by a pixel, so it draws larger and the middle of each dot counts. */
const ENLARGEMENT = 3;

/** The pages of a PDF document, drawn by a program that isn't ours. */
export const pagesOf = (pdf: string, dpi: number): Dots[] => {
  const folder = mkdtempSync(join(tmpdir(), 'pages-'));
  try {
    execFileSync('pdftoppm', ['-png', '-r', String(dpi * ENLARGEMENT), pdf, join(folder, 'page')]);
    return readdirSync(folder)
      .sort()
      .map((name) => dotsOf(readFileSync(join(folder, name)), ENLARGEMENT));
  } finally {
    rmSync(folder, { recursive: true });
  }
};

export interface Colours {
  readonly width: number;
  readonly height: number;
  /** Parts of the page. */
  readonly red: number;
  readonly white: number;
}

/** How much of a document's first page is red and white. */
export const coloursOf = (pdf: string): Colours => {
  const page = execFileSync('pdftoppm', ['-png', '-singlefile', '-r', '100', pdf]);
  const { width, height, data } = PNG.sync.read(page);
  const share = (isMeant: (red: number, other: number) => boolean) => {
    let count = 0;
    for (let at = 0; at < data.length; at += 4)
      if (isMeant(data[at]!, Math.max(data[at + 1]!, data[at + 2]!))) count++;
    return count / (width * height);
  };
  const red = share((channel, other) => channel > 180 && other < 60);
  return { width, height, red, white: share((channel, other) => Math.min(channel, other) > 240) };
};

/** Shows a label a pixel for each dot. Gives the place of its middle. */
export const showTrueSize = async (
  window: TestWindow,
  width: number,
  height: number,
): Promise<{ x: number; y: number }> => {
  const view = { width: width + 800, height: height + 600, deviceScaleFactor: 1, mobile: false };
  await window.send('Emulation.setDeviceMetricsOverride', view);
  // The button changes between the whole label and its true size.
  const isTrueSize = () => window.evaluate(() => document.body.textContent.includes('100% Zoom'));
  do await window.click('Fit Label');
  while (!(await isTrueSize()));
  return window.evaluate(() => {
    const canvas = document.querySelector('#canvas-id-user')!.getBoundingClientRect();
    return {
      x: canvas.left - Math.round(-canvas.width / 2),
      y: canvas.top - Math.round(-canvas.height / 2),
    };
  });
};

/** The label's objects as they are drawn to be worked on, a pixel for each dot. */
export const labelOnScreen = async (window: TestWindow, width: number, height: number): Promise<Dots> => {
  // The Print tab shows the printed dots in their place.
  const tab = await window.evaluate(
    () => document.querySelector('#design > [role=tablist] > [aria-selected=true]')?.textContent,
  );
  if (tab) await window.showTab('Design');
  const label = await shownLabel(window, width, height);
  if (tab) await window.showTab(tab);
  return label;
};

/** What the window shows of the label now, a pixel for each dot. */
export const shownLabel = async (window: TestWindow, width: number, height: number): Promise<Dots> => {
  const middle = await showTrueSize(window, width, height);
  const x = middle.x + Math.round(-width / 2);
  const y = middle.y + Math.round(-height / 2);
  const clip = { x, y, width, height, scale: 1 };
  // After a print, "Complete" lies over it for a second.
  await window.evaluate(() => {
    const told = document.querySelector<HTMLElement>('#app > [role=status]');
    if (told) told.style.visibility = 'hidden';
  });
  const { data } = await window.send<{ data: string }>('Page.captureScreenshot', { clip });
  return dotsOf(Buffer.from(data, 'base64'));
};

/** How many dots differ, leaving out a border of that width. */
export const differingDots = (a: Dots, b: Dots, border = 0): number => {
  let count = Math.abs(a.width - b.width) + Math.abs(a.height - b.height);
  for (let y = border; y < a.height - border; y++)
    for (let x = border; x < a.width - border; x++)
      if (a.data[y * a.width + x] !== b.data[y * b.width + x]) count++;
  return count;
};

/** Dark dots of either picture that have none beside them in the other. Edges of letters may fall to either side. */
export const strayDots = (a: Dots, b: Dots): number => {
  if (a.width !== b.width || a.height !== b.height) return Number.POSITIVE_INFINITY;
  const { width } = a;
  const around = [0, 1, -1, width, -width, width + 1, width - 1, -width + 1, -width - 1];
  const isStray = (index: number, from: Dots, to: Dots) =>
    from.data[index] === 1 && !around.some((step) => to.data[index + step]);
  return a.data.reduce((count, _, index) => count + +(isStray(index, a, b) || isStray(index, b, a)), 0);
};

export const dotsOf = (png: Buffer, enlargement = 1): Dots => {
  const picture = PNG.sync.read(png);
  const width = Math.floor(picture.width / enlargement);
  const height = Math.floor(picture.height / enlargement);
  const middle = enlargement >> 1;
  const data = Uint8Array.from({ length: width * height }, (_, i) => {
    const row = Math.floor(i / width) * enlargement + middle;
    const at = (row * picture.width + (i % width) * enlargement + middle) * 4;
    return picture.data[at]! + picture.data[at + 1]! + picture.data[at + 2]! <= 382 ? 1 : 0;
  });
  return { width, height, data };
};

const wasmBinary = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm'))
  .buffer as ArrayBuffer;
prepareZXingModule({ overrides: { wasmBinary } });

/** The barcodes on a picture, read by a library that isn't ours. */
export const readBarcodesOf = (pixels: Uint8Array, width: number, height: number): Promise<ReadResult[]> =>
  readBarcodes({ data: new Uint8ClampedArray(pixels), width, height, colorSpace: 'srgb' } as ImageData);

/** A label as it is sent, on white paper. */
export const answeredLabel = async (response: Response): Promise<PNG> => {
  const picture = PNG.sync.read(Buffer.from(await response.arrayBuffer()));
  const { data } = picture;
  for (let at = 0; at < data.length; at += 4) if (data[at + 3]! < 128) data.fill(255, at, at + 4);
  return picture;
};

/** The texts of the barcodes on a label. */
export const barcodesOf = async (response: Response): Promise<string[]> => {
  const { width, height, data } = await answeredLabel(response);
  return (await readBarcodesOf(data, width, height)).map(({ text }) => text);
};

/** Where a PDF document draws pictures: their upper left corners, in points, page by page. */
export const picturePlaces = (pdf: string): { x: number; y: number }[] => {
  const text = readFileSync(pdf, 'latin1');
  return [...text.matchAll(/stream\r?\n([\s\S]*?)endstream/g)].flatMap(([, stream]) => {
    const content = inflated(Buffer.from(stream!, 'latin1'));
    // Pages begin at their upper left corner, and a picture is drawn upwards from its lower edge.
    const drawn = content.matchAll(/\S+ 0 0 -(\S+) (\S+) (\S+) cm\s+\/\w+ Do/g);
    return [...drawn].map(([, height, x, bottom]) => ({ x: Number(x), y: Number(bottom) - Number(height) }));
  });
};

const inflated = (stream: Buffer): string => {
  try {
    return inflateSync(stream, { finishFlush: constants.Z_SYNC_FLUSH }).toString('latin1');
  } catch {
    return stream.toString('latin1');
  }
};
