/*
 * Packs small pictures into bits and unpacks them again, and checks that other colours or
 * half-transparent dots give null instead of a picture.
 */
import { expect, test } from 'vitest';
import { packOneColour, unpackOneColour } from './oneColour';

const INK = [0, 0, 0, 255];
const PAPER = [255, 255, 255, 0];
const WHITE = [255, 255, 255, 255];

test('ink and paper take one bit a dot, every row from a new byte', () => {
  const row = [INK, PAPER, PAPER, PAPER, PAPER, PAPER, PAPER, PAPER, PAPER, INK];
  const pixels = Uint8Array.from([...row, ...row.toReversed()].flat());
  const bits = packOneColour(pixels, 10, 2);
  // Ten dots need two bytes a row: the tenth is the second highest bit of the second byte, and six
  // bits stay unused.
  expect([...bits!]).toEqual([0b10000000, 0b01000000, 0b10000000, 0b01000000]);
  expect(unpackOneColour(bits!, 10, 2)).toEqual(pixels);
  // Bytes cut out of a larger buffer may begin anywhere.
  expect(packOneColour(Uint8Array.from([0, ...pixels]).subarray(1), 10, 2)).toEqual(bits);
});

test.each([
  ['white is paper', WHITE, [0]],
  ['grey', [128, 128, 128, 255], null],
  ['see-through ink', [0, 0, 0, 128], null],
])('%s', (_, dot, expected) => {
  const bits = packOneColour(Uint8Array.from([...PAPER, ...dot]), 2, 1);
  expect(bits && [...bits]).toEqual(expected);
});
