/*
 * Sends 650 pictures of one pixel at once, enough for both workers to be replaced twice, at ids
 * 300, 301, 600 and 601, and expects each shade back in its place.
 */
import { expect, test } from 'vitest';
import { finishPicture } from './finishPicture';

test('Each picture comes back, also from a worker that another one has replaced', async () => {
  const shades = Array.from({ length: 650 }, (_, index) => index % 251);
  const pictures = shades.map((shade) => {
    const picture = { data: new Uint8ClampedArray(4).fill(shade), width: 1, height: 1 };
    return finishPicture({ picture, treatment: null, isStored: false });
  });
  const finished = await Promise.all(pictures);
  expect(finished.map(({ image }) => image?.[0])).toEqual(shades);
});
