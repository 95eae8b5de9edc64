import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { pngBufferFromImageData } from './png';

const [clear, white, black, grey, red] = [
  [0, 0, 0, 0],
  [255, 255, 255, 255],
  [0, 0, 0, 255],
  [128, 128, 128, 255],
  [255, 0, 0, 255],
] as const;
const paper = [255, 255, 255, 0] as const;

test.each([
  ['ink on clear paper', [clear, black], true, [paper, black]],
  ['ink on clear paper, grey', [clear, black], false, [white, black]],
  ['one colour', [red, red], true, [red, red]],
  ['nothing', [clear, clear], true, [paper, paper]],
  ['three colours', [clear, black, red], true, [paper, black, red]],
  ['three greys', [white, grey, black], false, [white, grey, black]],
])('a picture keeps its dots: %s', async (_, colors, color, expected) => {
  const [width, height] = [13, 3];
  const dots = Array.from({ length: width * height }, (_, i) => (i * 7) % colors.length);
  // As it comes in the middle of a longer message.
  const message = Uint8Array.from([1, ...dots.flatMap((i) => [...colors[i]!])]);
  const png = await pngBufferFromImageData(message.subarray(1), width, height, { color });
  const read = PNG.sync.read(Buffer.from(png));
  expect([...read.data]).toEqual(dots.flatMap((i) => [...expected[i]!]));
});
