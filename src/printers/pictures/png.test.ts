import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { packChangedDots } from '../../lib/changedDots';
import { packOneColour } from '../../lib/oneColour';
import { COLOR_MODE, COLOR_MODE_FULL } from '../../model/constants';
import { PrintJobRecord } from '../../model/records';
import { pngOfLabel } from './png';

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
])('a picture keeps its dots, however it came: %s', async (_, colors, isColored, expected) => {
  const [width, height] = [13, 3];
  const dots = Array.from({ length: width * height }, (_, i) => (i * 7) % colors.length);
  const image = Uint8Array.from(dots.flatMap((i) => [...colors[i]!]));
  const config = isColored ? { [COLOR_MODE]: COLOR_MODE_FULL } : {};
  const label = PrintJobRecord({ image, imageWidth: width, imageHeight: height, config });
  const packed = packOneColour(image, width, height);
  const ways = [
    label,
    { ...label, image: null, changes: packChangedDots(image, width) },
    ...(packed ? [{ ...label, image: null, dots: packed }] : []),
  ];
  for (const way of ways) {
    const read = PNG.sync.read(Buffer.from(await pngOfLabel(way)));
    expect([...read.data]).toEqual(dots.flatMap((i) => [...expected[i]!]));
  }
});
