/*
 * Turns a TIFF into a PNG in one of two ways. The image processor goes first; when it can't be
 * loaded, or fails on the file, the plain decoder of utif2 gets the same bytes. That one is
 * checked beforehand against lists of what it can do, so that a file beyond it ends in an error
 * that names the cause.
 */
import { PNG } from 'pngjs';
import UTIF, { type IFD } from 'utif2';
import { loadImageProcessor } from '../../lib/main/imageProcessor';

/** The first picture of a TIFF file as a PNG. Fails for one that would come out black, white or in part. */
export const pngOfTiff = async (tiff: Buffer): Promise<Uint8Array> => {
  const processor = await loadImageProcessor().catch((error: Error) => {
    console.warn(`pngOfTiff: decoding without the image processor: ${error.message}`);
    return null;
  });
  if (!processor) return tiffToPngBuffer(tiff);
  try {
    // With this setting damaged data throws, rather than giving a picture that is only partly
    // filled.
    const image = processor.Image.newFromBuffer(tiff, '', { fail_on: 'error' });
    // The catch below takes this up as well, so the plain decoder has the last word on such a
    // file.
    if (image.interpretation === 'multiband') throw new Error('it has colours of another kind');
    const inColour = image.interpretation === 'srgb' ? image : image.colourspace('srgb');
    try {
      return inColour.writeToBuffer('.png');
    } finally {
      // These objects hold memory that the garbage collector doesn't free. An image that was in
      // sRGB already is the same object under both names and may be deleted only once.
      inColour.delete();
      if (inColour !== image) image.delete();
    }
  } catch (error) {
    console.warn(`pngOfTiff: the image processor can't read it: ${(error as Error).message}`);
    return tiffToPngBuffer(tiff);
  }
};

/**
 * The decoder keeps each tag as a list under "t" and its number. A tag that the file lacks gives
 * an empty list, so callers can set a default while destructuring.
 */
const numbersOf = (picture: IFD, tag: number): readonly number[] =>
  (picture[`t${tag}`] as readonly number[] | undefined) ?? [];

const PHOTOMETRIC = 262;
const COMPRESSION = 259;
const PLANES = 284;
/** Where the strips or tiles lie, and how long they are. */
const PLACES = [
  [273, 279],
  [324, 325],
] as const;

/** What the plain decoder unpacks, and the colours that it knows. */
const PACKINGS = [1, 2, 3, 4, 5, 6, 7, 8, 32773, 32809, 32946];
const COLOURS = [0, 1, 2, 3, 5, 6];

/**
 * All checks come before decodeImage, which would not reliably report what it can't unpack.
 */
const tiffToPngBuffer = (tiff: Buffer): Uint8Array => {
  const [picture] = UTIF.decode(tiff);
  if (!picture) throw new Error('The TIFF holds no picture.');
  const [colours = 1] = numbersOf(picture, PHOTOMETRIC);
  if (!COLOURS.includes(colours)) throw new Error(`The TIFF has unknown colours (${colours}).`);
  // Each strip or tile has to end within the file: one at offset 200 with 50 bytes needs at least
  // 250.
  for (const [offsets, lengths] of PLACES)
    for (const [index, offset] of numbersOf(picture, offsets).entries())
      if (offset + (numbersOf(picture, lengths)[index] ?? 0) > tiff.length)
        throw new Error('The TIFF is cut off.');
  if (numbersOf(picture, PLANES)[0] === 2) throw new Error('The TIFF holds each colour by itself.');
  const [packing = 1] = numbersOf(picture, COMPRESSION);
  if (!PACKINGS.includes(packing)) throw new Error(`The TIFF is packed in an unknown way (${packing}).`);
  UTIF.decodeImage(tiff, picture);
  // The size can be read only now, since decodeImage is what sets it on the picture.
  const { width, height } = picture;
  const png = new PNG({ width, height });
  png.data = Buffer.from(UTIF.toRGBA8(picture));
  return PNG.sync.write(png);
};
