import { diffuse } from './ditherDiffusion';
import { applyNoise, applyPattern, whiteAbove } from './ditherPatterns';
import { INK, PAPER } from './dots';
import { areEqual } from './oneColour';

// Turns pictures into dots. In one colour every pixel ends as INK or PAPER, which is what printers and
// filters test for.

/** RGBA, rows from the top. */
export interface Picture {
  readonly data: Uint8ClampedArray;
  readonly width: number;
  readonly height: number;
}

/** What of a dither kind says how it works. */
interface Family {
  readonly family: number;
  readonly subtype: number;
}

export interface DitherOptions {
  /** Added to the greys of a picture in one colour, a fraction from -1 to 1. */
  readonly brightness?: number;
  /** Keeps colours, each of red, green and blue full or absent. */
  readonly color?: boolean;
  /** Of the threshold kind in one colour: the fraction of light up to which a pixel is ink. */
  readonly threshold?: number;
}

const THRESHOLD = 0;
const PATTERN = 1;
const DIFFUSION = 2;

/** Dithers the picture in place. */
export const DitherWithKind = (
  picture: Picture,
  kind: Family,
  { brightness = 0, color = false, threshold = 0.5 }: DitherOptions = {},
): void => {
  if (color) {
    ditherColors(picture, kind);
  } else if (kind.family === THRESHOLD) {
    if (brightness) brighten(picture, brightened(brightness));
    applyThreshold(picture, threshold);
  } else {
    ditherGreys(picture, kind, brightened(brightness));
  }
};

const pixelsOf = ({ data, width, height }: Picture): Uint32Array =>
  new Uint32Array(data.buffer, data.byteOffset, width * height);

/** Each level from 0 to 255 with the brightness added. */
const brightened = (brightness: number): Uint8ClampedArray => {
  const step = Math.max(-255, Math.min(255, brightness * 255));
  return Uint8ClampedArray.from({ length: 256 }, (_, level) => level + step);
};

/** Full channels stay full, so that white and pure colours keep their place on either side of the threshold. */
const brighten = ({ data }: Picture, levels: Uint8ClampedArray): void => {
  for (let at = 0; at < data.length; at += 4) {
    const red = data[at]!;
    const green = data[at + 1]!;
    const blue = data[at + 2]!;
    if (data[at + 3] !== 255 || red === 255 || green === 255 || blue === 255) continue;
    data[at] = levels[red]!;
    data[at + 1] = levels[green]!;
    data[at + 2] = levels[blue]!;
  }
};

/** Up to which light a pixel is ink, and from which opacity one is that has no light at all. */
const limitsOf = (threshold: number): readonly [lightest: number, faintest: number] => {
  const fraction = Math.max(0, Math.min(1, threshold));
  return [Math.floor(765 * fraction), Math.round(255 * (1 - fraction))];
};

/** No bit set for ink, all for paper. */
const paperBits = (pixel: number, lightest: number, faintest: number): number => {
  const alpha = pixel >>> 24;
  // Most of a label.
  if (alpha === 0) return -1;
  const light = (pixel & 255) + ((pixel >>> 8) & 255) + ((pixel >>> 16) & 255);
  if (alpha === 255 || light > 0) return whiteAbove(lightest, light);
  return alpha < faintest ? -1 : 0;
};

const applyThreshold = (picture: Picture, threshold: number): void => {
  const [lightest, faintest] = limitsOf(threshold);
  const pixels = pixelsOf(picture);
  // PAPER has exactly the bits that INK lacks.
  for (let at = 0; at < pixels.length; at++) pixels[at] = INK ^ paperBits(pixels[at]!, lightest, faintest);
};

/**
 * What the threshold makes of a picture in one colour, packed as `packOneColour` does: most labels need just this.
 * Written into `bits` where they are given.
 */
export const packByThreshold = (
  { data, width, height }: Picture,
  threshold = 0.5,
  bits = new Uint8Array(Math.ceil(width / 8) * height),
): Uint8Array => {
  const [lightest, faintest] = limitsOf(threshold);
  const pixels = new Int32Array(data.buffer, data.byteOffset, width * height);
  let next = 0;
  for (let start = 0; start < pixels.length; start += width)
    for (let first = start; first < start + width; first += 8, next++) {
      const end = Math.min(first + 8, start + width);
      let byte = 0;
      if (first + 8 !== end || !areEqual(pixels, first, 0))
        for (let at = first, bit = 0x80; at < end; at++, bit >>= 1)
          byte |= bit & ~paperBits(pixels[at]!, lightest, faintest);
      bits[next] = byte;
    }
  return bits;
};

const ditherPlane = (plane: Uint8Array, { width, height }: Picture, { family, subtype }: Family): void => {
  if (family === DIFFUSION) diffuse(plane, width, height, subtype);
  else if (family === PATTERN) applyPattern(plane, width, height, subtype);
  else if (family === THRESHOLD)
    for (let at = 0; at < plane.length; at++) plane[at] = whiteAbove(127, plane[at]!);
  else applyNoise(plane);
};

const ditherGreys = (picture: Picture, kind: Family, levels: Uint8ClampedArray): void => {
  const plane = greyPlane(picture, levels);
  ditherPlane(plane, picture, kind);
  const pixels = pixelsOf(picture);
  // A branch would be guessed wrongly half the time.
  for (let at = 0; at < pixels.length; at++) pixels[at] = INK ^ -(plane[at]! & 1);
};

/** How light each pixel is on white paper. White stays white whatever the brightness. */
const greyPlane = (picture: Picture, levels: Uint8ClampedArray): Uint8Array => {
  const pixels = pixelsOf(picture);
  const plane = new Uint8Array(pixels.length);
  for (let at = 0; at < pixels.length; at++) {
    const pixel = pixels[at]!;
    const alpha = pixel >>> 24;
    if (alpha === 0 || pixel === 0xffffffff) {
      plane[at] = 255;
      continue;
    }
    // Shares of red, green and blue in 65536ths.
    const light =
      ((pixel & 255) * 19595 + ((pixel >>> 8) & 255) * 38470 + ((pixel >>> 16) & 255) * 7471 + 32768) >>> 16;
    const level = levels[light]!;
    plane[at] = alpha === 255 ? level : 255 - Math.round(((255 - level) * alpha) / 255);
  }
  return plane;
};

const ditherColors = (picture: Picture, kind: Family): void => {
  const { data } = picture;
  const plane = new Uint8Array(picture.width * picture.height);
  for (let channel = 0; channel < 3; channel++) {
    for (let at = 0; at < plane.length; at++) plane[at] = data[at * 4 + channel]!;
    ditherPlane(plane, picture, kind);
    for (let at = 0; at < plane.length; at++) data[at * 4 + channel] = plane[at]!;
  }
  const pixels = pixelsOf(picture);
  for (let at = 0; at < pixels.length; at++)
    pixels[at] = pixels[at]! >>> 31 ? (pixels[at]! | INK) >>> 0 : PAPER;
};
