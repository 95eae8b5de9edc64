/// <reference path="./rgbquant.d.ts" />

import { rgbToHex } from '../colorTexts';
import { loadPicture } from './harmlessPictures';

const COLOR_COUNT = 12;
/** Colours closer than this count as one. */
const COLOR_SIMILAR_THRESHOLD = 10;
/** Larger pictures are sampled at this many pixels: more show no other colours, but take a second. */
const MAX_SAMPLED_PIXELS = 1_000_000;

type Rgb = readonly [number, number, number];

/** The colours that stand out in a picture, at most twelve; none for a picture that can't be read. */
export const urlToPaletteHexColors = async (url: string): Promise<string[]> => {
  try {
    return distinctColors(await quantise(await loadPicture(url))).map((color) => rgbToHex(...color));
  } catch (error) {
    console.warn('urlToPaletteHexColors error:', error);
    return [];
  }
};

/** Leaves out white and whatever is close to white or to an earlier colour, kept or not. */
export const distinctColors = (palette: readonly Rgb[]): Rgb[] => {
  const earlier = [labOf([255, 255, 255])];
  return palette.filter((color) => {
    const lab = labOf(color);
    const isNew = earlier.every((other) => distance(lab, other) >= COLOR_SIMILAR_THRESHOLD);
    earlier.push(lab);
    return isNew;
  });
};

const quantise = async (image: HTMLImageElement): Promise<Rgb[]> => {
  const { default: RgbQuant } = await import('rgbquant');
  const { naturalWidth: width, naturalHeight: height } = image;
  const scale = Math.min(1, Math.sqrt(MAX_SAMPLED_PIXELS / (width * height)));
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width * scale));
  canvas.height = Math.max(1, Math.round(height * scale));
  const context = canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
  // Mixed pixels would be colours that the picture doesn't have.
  context.imageSmoothingEnabled = false;
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  const quantiser = new RgbQuant({
    colors: COLOR_COUNT,
    method: 2,
    boxSize: [16, 16],
    boxPxls: 32,
    reIndex: true,
  });
  quantiser.sample(canvas);
  return quantiser.palette(true, true);
};

/** CIE L*a*b* under daylight (D65). */
const labOf = (color: Rgb): Rgb => {
  const [red, green, blue] = color.map((level) => {
    const part = level / 255;
    return part > 0.04045 ? ((part + 0.055) / 1.055) ** 2.4 : part / 12.92;
  }) as [number, number, number];
  const curve = (value: number): number => (value > 0.008856 ? Math.cbrt(value) : 7.787 * value + 16 / 116);
  const x = curve((red * 0.4124 + green * 0.3576 + blue * 0.1805) / 0.95047);
  const y = curve(red * 0.2126 + green * 0.7152 + blue * 0.0722);
  const z = curve((red * 0.0193 + green * 0.1192 + blue * 0.9505) / 1.08883);
  return [116 * y - 16, 500 * (x - y), 200 * (y - z)];
};

const distance = (a: Rgb, b: Rgb): number => Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);
