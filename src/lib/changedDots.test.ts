import { expect, test } from 'vitest';
import { packChangedDots, unpackChangedDots } from './changedDots';

const CLEAR = 0;
const [width, height] = [300, 500];

/** Pixels of a picture of that many dots, each with its own colour. */
const picture = (colourAt: (at: number) => number): Uint8Array =>
  new Uint8Array(Uint32Array.from({ length: width * height }, (_, at) => colourAt(at)).buffer);

// 150,000 dots are more than one count can hold.
test.each<[string, (at: number) => number, number]>([
  ['nothing but paper', () => CLEAR, 1300],
  ['upright edges', (at) => ((at % width) % 7 ? CLEAR : 0xff000000), 1300],
  ['a dot here and there', (at) => (at % 301 ? CLEAR : 0x80ff0000 + at), 13_000],
  ['a photo', (at) => Math.imul(at + 1, 0x9e3779b1) >>> 0, width * height * 4 + 20],
])('%s is whole again, and no larger than its changes', (_, colourAt, mostBytes) => {
  const pixels = picture(colourAt);
  const packed = packChangedDots(pixels, width);
  expect(packed.length).toBeLessThanOrEqual(mostBytes);
  expect(Buffer.compare(unpackChangedDots(packed, width, height), pixels)).toBe(0);
});
