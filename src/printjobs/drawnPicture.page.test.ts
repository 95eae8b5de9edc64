import { expect, test } from 'vitest';
import { packByThreshold } from '../lib/dither';
import { dotsByThreshold, pixelsOf } from './drawnPicture';

test.each([0.1, 0.5, 0.8])('a threshold of %d packs the colours that a canvas gives', async (threshold) => {
  const context = new OffscreenCanvas(515, 300).getContext('2d', { willReadFrequently: true })!;
  const shades = context.createLinearGradient(0, 0, 515, 0);
  for (const [place, color] of ['#f008', '#0f03', '#00fe', '#fff', '#0000'].entries())
    shades.addColorStop(place / 4, color);
  context.fillStyle = shades;
  context.rotate(0.1);
  context.fillRect(20, 10, 480, 270);
  context.font = '90px serif';
  context.fillStyle = 'black';
  context.fillText('Parcel', 100, 150);
  const read = context.getImageData(0, 0, 515, 300);
  const dots = await dotsByThreshold(await createImageBitmap(context.canvas), threshold);
  expect(dots).toEqual(packByThreshold(read, threshold));
  expect((await pixelsOf(await createImageBitmap(context.canvas))).data).toEqual(read.data);
});

test('a label of many metres is read as well', async () => {
  const context = new OffscreenCanvas(9, 40_000).getContext('2d', { willReadFrequently: true })!;
  context.fillRect(0, 39_990, 9, 10);
  const drawn = () => createImageBitmap(context.canvas);
  const read = context.getImageData(0, 0, 9, 40_000);
  expect(await dotsByThreshold(await drawn(), 0.5)).toEqual(packByThreshold(read));
  expect((await pixelsOf(await drawn())).data).toEqual(read.data);
});
