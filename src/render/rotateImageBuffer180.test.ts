/*
 * Checks, on a 3 by 2 picture of numbered bytes, that half a turn reverses whole pixels.
 */
import { expect, test } from 'vitest';
import { rotateImageBuffer180 } from './rotateImageBuffer180';

test('a picture is turned dot by dot, and back', () => {
  const picture = Uint8Array.from({ length: 3 * 2 * 4 }, (_, i) => i);
  const turned = rotateImageBuffer180(picture, 3, 2);
  // The last pixel, bytes 20 to 23, comes first with its channels still in order.
  expect([...turned.subarray(0, 8)]).toEqual([20, 21, 22, 23, 16, 17, 18, 19]);
  expect(rotateImageBuffer180(turned, 3, 2)).toEqual(picture);
});
