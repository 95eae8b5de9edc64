import { diffuse } from './ditherDiffusion';
import { applyNoise, applyPattern } from './ditherPatterns';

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
  /** Added to every level, a fraction from -1 to 1. */
  readonly brightness?: number;
  /** Keeps colours, each of red, green and blue full or absent. */
  readonly color?: boolean;
  /** Of the threshold kind in one colour: the fraction of light up to which a pixel is ink. */
  readonly threshold?: number;
}

/** Pixels as they lie in memory, alpha in the highest byte. */
const INK = 0xff000000;
const PAPER = 0x00ffffff;

const THRESHOLD = 0;
const PATTERN = 1;
const DIFFUSION = 2;

/** Dithers the picture in place. */
export const DitherWithKind = (
  picture: Picture,
  kind: Family,
  { brightness = 0, color = false, threshold = 0.5 }: DitherOptions = {},
): void => {
  const levels = brightened(brightness);
  if (color) ditherColors(picture, kind, levels);
  else if (kind.family === THRESHOLD) applyThreshold(picture, threshold, levels);
  else ditherGreys(picture, kind, levels);
};

const pixelsOf = ({ data, width, height }: Picture): Uint32Array =>
  new Uint32Array(data.buffer, data.byteOffset, width * height);

/** Each level from 0 to 255 with the brightness added. */
const brightened = (brightness: number): Uint8ClampedArray => {
  const step = Math.max(-255, Math.min(255, brightness * 255));
  return Uint8ClampedArray.from({ length: 256 }, (_, level) => level + step);
};

const applyThreshold = (picture: Picture, threshold: number, levels: Uint8ClampedArray): void => {
  const fraction = Math.max(0, Math.min(1, threshold));
  const lightest = 765 * fraction;
  const faintest = Math.round(255 * (1 - fraction));
  const pixels = pixelsOf(picture);
  for (let at = 0; at < pixels.length; at++) {
    const pixel = pixels[at]!;
    if (pixel === INK && levels[0] === 0) continue;
    const alpha = pixel >>> 24;
    if (alpha === 0) {
      pixels[at] = PAPER;
      continue;
    }
    let red = pixel & 255;
    let green = (pixel >>> 8) & 255;
    let blue = (pixel >>> 16) & 255;
    if (alpha === 255 && red !== 255 && green !== 255 && blue !== 255) {
      red = levels[red]!;
      green = levels[green]!;
      blue = levels[blue]!;
    }
    const light = red + green + blue;
    pixels[at] = (light > 0 ? light > lightest : alpha < faintest) ? PAPER : INK;
  }
};

const ditherPlane = (plane: Uint8Array, { width, height }: Picture, { family, subtype }: Family): void => {
  if (family === DIFFUSION) diffuse(plane, width, height, subtype);
  else if (family === PATTERN) applyPattern(plane, width, height, subtype);
  else if (family === THRESHOLD)
    for (let at = 0; at < plane.length; at++) plane[at] = plane[at]! > 127 ? 255 : 0;
  else applyNoise(plane);
};

const ditherGreys = (picture: Picture, kind: Family, levels: Uint8ClampedArray): void => {
  const plane = greyPlane(picture, levels);
  ditherPlane(plane, picture, kind);
  const pixels = pixelsOf(picture);
  // A branch would be guessed wrongly half the time. PAPER has exactly the bits that INK lacks.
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

const ditherColors = (picture: Picture, kind: Family, levels: Uint8ClampedArray): void => {
  const { data } = picture;
  const plane = new Uint8Array(picture.width * picture.height);
  for (let channel = 0; channel < 3; channel++) {
    for (let at = 0; at < plane.length; at++) plane[at] = levels[data[at * 4 + channel]!]!;
    ditherPlane(plane, picture, kind);
    for (let at = 0; at < plane.length; at++) data[at * 4 + channel] = plane[at]!;
  }
  const pixels = pixelsOf(picture);
  for (let at = 0; at < pixels.length; at++)
    pixels[at] = pixels[at]! >>> 31 ? (pixels[at]! | INK) >>> 0 : PAPER;
};
