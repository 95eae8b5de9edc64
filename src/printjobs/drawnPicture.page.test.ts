/*
 * Compares the two ways of reading a drawn label, as packed dots and as pixels, with what
 * `getImageData` gives for the same canvas. No byte may differ, whichever way the reader takes.
 */
import { expect, test } from 'vitest';
import { packByThreshold } from '../lib/dither';
import { dotsByThreshold, pixelsOf } from './drawnPicture';

const newContext = (width: number, height: number) =>
  new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;

/** How many of the bytes that are read for a printer differ from those that the canvas gives. */
const differences = async ({ canvas }: OffscreenCanvasRenderingContext2D, threshold = 0.5) => {
  const given = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
  // Each reader closes the bitmap it gets, so both need one of their own.
  const dots = await dotsByThreshold(await createImageBitmap(canvas), threshold);
  const { data } = await pixelsOf(await createImageBitmap(canvas));
  const packed = packByThreshold(given, threshold);
  return {
    dots: packed.reduce((count, byte, at) => count + Number(byte !== dots[at]), 0),
    pixels: given.data.reduce((count, byte, at) => count + Number(byte !== data[at]), 0),
  };
};

test.each([0.1, 0.5, 0.8])(
  'colours in all opacities are read as they are, with a threshold of %d',
  async (threshold) => {
    // 515 dots end within a byte, and 300 rows make strips of 128, 128 and 44.
    const context = newContext(515, 300);
    const shades = context.createLinearGradient(0, 0, 515, 0);
    for (const [place, color] of ['#f008', '#0f03', '#00fe', '#fff', '#0000'].entries())
      shades.addColorStop(place / 4, color);
    context.fillStyle = shades;
    context.rotate(0.1);
    context.fillRect(20, 10, 480, 270);
    context.font = '90px serif';
    context.fillStyle = 'black';
    context.fillText('Parcel', 100, 150);
    expect(await differences(context, threshold)).toEqual({ dots: 0, pixels: 0 });
  },
);

test('a label of many metres is read to its end', async () => {
  // 40,000 rows are more than a video frame may have, so this goes through the canvas. The black
  // rows lie in the last strip, which has only 64.
  const context = newContext(9, 40_000);
  context.fillRect(0, 39_990, 9, 10);
  expect(await differences(context)).toEqual({ dots: 0, pixels: 0 });
});
