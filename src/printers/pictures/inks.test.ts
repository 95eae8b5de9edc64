/*
 * Follows a colour through the whole path to a CMYK JPEG and reads the inks back from the file.
 * Typed inks must return unchanged outside photos, while a photo takes the inks of a press except
 * where it is fully black.
 */
import { expect, test } from 'vitest';
import { loadImageProcessor } from '../../lib/main/imageProcessor';
import { hexToCmykString, normalizeColor } from '../../render/colorTexts';
import { imageDataToJpegBuffer } from './jpeg';

/**
 * The label is one even colour, so the lossy compression has no edges that could disturb the dot
 * read at its middle.
 */
const SIDE = 16;

/** What the middle of a label of one colour holds of each ink, in percent. */
const printedInks = async (hex: string, isPhoto: boolean): Promise<string> => {
  const dot = [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16));
  const pixels = Uint8Array.from(
    Array(SIDE * SIDE)
      .fill([...dot, 255])
      .flat(),
  );
  const photos = isPhoto ? [{ x: 0, y: 0, width: SIDE, height: SIDE }] : [];
  const jpeg = await imageDataToJpegBuffer(pixels, SIDE, SIDE, 70, true, photos);
  const { Image } = await loadImageProcessor();
  const inks = Image.newFromBuffer(jpeg).getpoint(SIDE / 2, SIDE / 2) as number[];
  // Inks run from 0 to 255 in the file: 102 / 2.55 gives 40 percent.
  const [cyan, magenta, yellow, black] = inks.map((ink) => Math.round(ink / 2.55));
  return `C${cyan} M${magenta} Y${yellow} K${black}`;
};

test.each(['C0 M0 Y0 K100', 'C100 M0 Y0 K0', 'C0 M50 Y100 K0', 'C20 M0 Y0 K40', 'C0 M0 Y0 K0'])(
  'the inks %s reach the paper as they were typed',
  async (typed) => {
    const hex = normalizeColor(typed)!;
    expect(hexToCmykString(hex)).toBe(typed);
    expect(await printedInks(hex, false)).toBe(typed);
  },
);

// By the plain formula #808080 would be C0 M0 Y0 K50. Black has its black ink at 255 already,
// which inksOf leaves alone even inside a photo.
test('a photo keeps the mixture of inks that suits a press, and the text on it its black', async () => {
  expect(await printedInks('#808080', true)).not.toMatch(/^C0 M0 Y0/);
  expect(await printedInks('#000000', true)).toBe('C0 M0 Y0 K100');
});
