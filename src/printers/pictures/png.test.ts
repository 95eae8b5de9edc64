/*
 * Writes labels as PNG and reads them back with another library, to compare every dot and the
 * stated density. The same picture goes in as changed dots and as packed single-colour dots, where
 * it can be had in both forms, and must come out alike.
 */
import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { jobWithDots } from '../../drivers/testing/jobs';
import { packChangedDots } from '../../lib/changedDots';
import { packOneColour } from '../../lib/oneColour';
import { COLOR_MODE, COLOR_MODE_FULL, DPI_MODE } from '../../model/constants';
import { PrinterRecord, PrintJobRecord } from '../../model/records';
import { pngOfLabel } from './png';

const [clear, white, black, red] = [
  [0, 0, 0, 0],
  [255, 255, 255, 255],
  [0, 0, 0, 255],
  [255, 0, 0, 255],
] as const;
const paper = [255, 255, 255, 0] as const;

test.each([
  ['ink on clear paper', [clear, black], true, [paper, black]],
  ['ink on white paper', [clear, black], false, [white, black]],
  ['one colour', [red, red], true, [red, red]],
  ['nothing', [clear, clear], true, [paper, paper]],
  ['three colours', [clear, black, red], true, [paper, black, red]],
])('a picture keeps its dots, however it came: %s', async (_, colors, isColored, expected) => {
  // 13 is no multiple of 8, so at one bit a dot each row ends in a byte that is partly filled.
  const [width, height] = [13, 3];
  // With two or three colours, each dot gets another index than the one above it, which puts the
  // rows' differences to the test.
  const dots = Array.from({ length: width * height }, (_, i) => (i * 7) % colors.length);
  const image = Uint8Array.from(dots.flatMap((i) => [...colors[i]!]));
  const config = isColored ? { [COLOR_MODE]: COLOR_MODE_FULL } : {};
  const label = PrintJobRecord({ imageWidth: width, imageHeight: height, config });
  const packed = packOneColour(image, width, height);
  const ways = [
    ...(isColored ? [{ ...label, changes: packChangedDots(image, width) }] : []),
    ...(packed ? [{ ...label, dots: packed }] : []),
  ];
  for (const way of ways) {
    const read = PNG.sync.read(Buffer.from(await pngOfLabel(way)));
    expect([...read.data]).toEqual(dots.flatMap((i) => [...expected[i]!]));
  }
});

test.each([
  ['MockImage', 203],
  ['usb', 600],
])('a picture for %s says its %d dots an inch', async (id, dpi) => {
  // The printer's own 600 dots count, unless it is a preview printer: there the 203 of the job's
  // settings win.
  const printer = PrinterRecord({ id, dpi: 600 });
  const label = jobWithDots([1, 1], [], { printer, config: { [DPI_MODE]: 203 } });
  const png = Buffer.from(await pngOfLabel(label));
  // The density follows the chunk's name as two 32-bit numbers in dots a metre: 203 dots an inch
  // are stored as 7992, and 7992 * 0.0254 rounds to 203 again.
  const at = png.indexOf('pHYs') + 4;
  expect([0, 4].map((side) => Math.round(png.readUInt32BE(at + side) * 0.0254))).toEqual([dpi, dpi]);
});
