/*
 * Checks dithering on small pictures made by formula. Single pixels pin down the limits of the
 * threshold, even greys show whether the other kinds keep their lightness, and a mixed picture
 * shows that `packByThreshold` agrees with dithering first and packing afterwards.
 * `DitherWithKind` overwrites its picture, so each case draws a new one.
 */
import { expect, test } from 'vitest';
import { DitherKinds } from '../model/constants';
import { DitherWithKind, packByThreshold } from './dither';
import { packOneColour } from './oneColour';

type Pixel = readonly [number, number, number, number];

const INK = [0, 0, 0, 255];
const PAPER = [255, 255, 255, 0];
/**
 * The threshold kind has to stand first in `DitherKinds`: `slice(1)` below leaves it out, too.
 */
const [threshold] = DitherKinds;

const picture = (width: number, height: number, pixel: (x: number, y: number) => Pixel) => ({
  data: Uint8ClampedArray.from(
    Array.from({ length: width * height }, (_, at) => pixel(at % width, Math.floor(at / width))).flat(),
  ),
  width,
  height,
});

// At 0.5 the limit is floor(765 * 0.5) = 382 for the sum of the channels: 3 * 128 = 384 is paper,
// 127 + 127 + 128 = 382 still ink. Black without full opacity needs an alpha of at least
// round(127.5) = 128. Thresholds outside 0 to 1 are clamped.
test.each<[Pixel, object, readonly number[]]>([
  [[128, 128, 128, 255], {}, PAPER],
  [[127, 127, 128, 255], {}, INK],
  [[0, 0, 0, 0], {}, PAPER],
  [[0, 0, 0, 100], {}, PAPER],
  [[0, 0, 0, 128], {}, INK],
  [[255, 255, 255, 255], { threshold: 2 }, INK],
  [[255, 255, 255, 0], { threshold: 2 }, PAPER],
  [[1, 0, 0, 255], { threshold: -1 }, PAPER],
  [[0, 0, 0, 255], { threshold: -1 }, INK],
  [[100, 100, 100, 255], { brightness: 0.5 }, PAPER],
  [[255, 0, 0, 255], { brightness: 0.5 }, INK],
  [[255, 0, 0, 255], { color: true }, [255, 0, 0, 255]],
  [[200, 90, 10, 128], { color: true }, [255, 0, 0, 255]],
  [[200, 90, 10, 127], { color: true }, PAPER],
])('the threshold turns %j with %j into %j', (pixel, options, expected) => {
  const one = picture(1, 1, () => pixel);
  DitherWithKind(one, threshold!, options);
  expect([...one.data]).toEqual(expected);
});

test.each(DitherKinds.slice(1))('$name keeps the lightness of greys, and black and white pure', (kind) => {
  const size = 96;
  const count = (level: number): number => {
    const grey = picture(size, size, () => [level, level, level, 255]);
    DitherWithKind(grey, kind);
    const dots = new Uint32Array(grey.data.buffer);
    expect(dots.every((dot) => dot === 0xff000000 || dot === 0x00ffffff)).toBe(true);
    return dots.filter((dot) => dot === 0xff000000).length / dots.length;
  };
  expect([count(0), count(255)]).toEqual([1, 0]);
  // Atkinson drops a quarter of the error: its dark tones turn black and its light ones white.
  const tolerance = kind.id === 'DITHER_KIND_ATKINSON' ? 0.12 : 0.03;
  for (const level of [64, 128, 192]) {
    // Level 64 should leave about 1 - 64 / 255 = 75% of the dots black.
    expect(Math.abs(count(level) - (1 - level / 255)), `level ${level}`).toBeLessThan(tolerance);
  }
});

test.each([0.2, 0.5, 0.9])('a threshold of %d packs the dots that it makes of a picture', (value) => {
  const shades = [0, 0, 1, 60, 127, 128, 200, 255];
  const shade = (x: number, y: number, channel: number) => shades[(x * 7 + y * 13 + channel * x * y) % 8]!;
  // Rows of 45 dots end in a byte with only five, and the 20 clear columns fill two whole bytes
  // and half of a third.
  const drawn = picture(45, 64, (x, y) =>
    x < 20 ? [0, 0, 0, 0] : [shade(x, y, 1), shade(x, y, 2), shade(x, y, 3), shade(x, y, 5)],
  );
  // This must come before the dithering, which replaces the shades in `drawn`.
  const packed = packByThreshold(drawn, value);
  DitherWithKind(drawn, threshold!, { threshold: value });
  expect(packed).toEqual(packOneColour(new Uint8Array(drawn.data.buffer), 45, 64));
});
