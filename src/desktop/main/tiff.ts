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
  const { Image, BandFormat } = processor;
  const lab = labPicture(tiff);
  if (lab) {
    const raw = Image.newFromMemory(lab.data, lab.width, lab.height, 3, BandFormat.float);
    const image = raw.copy({ interpretation: 'lab' });
    const inColour = image.colourspace('srgb');
    try {
      return inColour.writeToBuffer('.png');
    } finally {
      for (const part of [inColour, image, raw]) part.delete();
    }
  }
  try {
    const image = Image.newFromBuffer(tiff, '', { fail_on: 'error' });
    const inColour = image.interpretation === 'srgb' ? image : image.colourspace('srgb');
    try {
      return inColour.writeToBuffer('.png');
    } finally {
      inColour.delete();
      if (inColour !== image) image.delete();
    }
  } catch (error) {
    console.warn(`pngOfTiff: the image processor can't read it: ${(error as Error).message}`);
    return tiffToPngBuffer(tiff);
  }
};

const numbersOf = (picture: IFD, tag: number): readonly number[] =>
  (picture[`t${tag}`] as readonly number[] | undefined) ?? [];

const PHOTOMETRIC = 262;
const COMPRESSION = 259;
const PLANES = 284;
const BITS = 258;
/** Where the strips or tiles lie, and how long they are. */
const PLACES = [
  [273, 279],
  [324, 325],
] as const;

/** What the plain decoder unpacks, and the colours that it knows. */
const PACKINGS = [1, 2, 3, 4, 5, 6, 7, 8, 32773, 32809, 32946];
const COLOURS = [0, 1, 2, 3, 5, 6];

const CIE_LAB = 8;
const ICC_LAB = 9;

const firstPicture = (tiff: Buffer): IFD => {
  const [first] = UTIF.decode(tiff);
  if (!first) throw new Error('The TIFF holds no picture.');
  return first;
};

const unpack = (tiff: Buffer, picture: IFD): void => {
  for (const [offsets, lengths] of PLACES)
    for (const [index, offset] of numbersOf(picture, offsets).entries())
      if (offset + (numbersOf(picture, lengths)[index] ?? 0) > tiff.length)
        throw new Error('The TIFF is cut off.');
  if (numbersOf(picture, PLANES)[0] === 2) throw new Error('The TIFF holds each colour by itself.');
  const [packing = 1] = numbersOf(picture, COMPRESSION);
  if (!PACKINGS.includes(packing)) throw new Error(`The TIFF is packed in an unknown way (${packing}).`);
  UTIF.decodeImage(tiff, picture);
};

/** A picture of eight bits in Lab colours, which neither decoder reads; null for any other. */
const labPicture = (tiff: Buffer): { data: Float32Array; width: number; height: number } | null => {
  let picture: IFD;
  try {
    picture = firstPicture(tiff);
  } catch {
    return null;
  }
  const [colours = 0] = numbersOf(picture, PHOTOMETRIC);
  const [bits, ...others] = numbersOf(picture, BITS);
  if ((colours !== CIE_LAB && colours !== ICC_LAB) || bits !== 8) return null;
  unpack(tiff, picture);
  const { width, height, data } = picture;
  const samples = others.length + 1;
  const lab = new Float32Array(width * height * 3);
  // One kind counts from -128 on, the other has the sign in its highest bit.
  const signed = (byte = 0) => (colours === ICC_LAB ? byte - 128 : (byte << 24) >> 24);
  for (let from = 0, to = 0; to < lab.length; from += samples, to += 3) {
    lab[to] = ((data[from] ?? 0) * 100) / 255;
    lab[to + 1] = signed(data[from + 1]);
    lab[to + 2] = signed(data[from + 2]);
  }
  return { data: lab, width, height };
};

const tiffToPngBuffer = (tiff: Buffer): Uint8Array => {
  const picture = firstPicture(tiff);
  const [colours = 1] = numbersOf(picture, PHOTOMETRIC);
  if (!COLOURS.includes(colours)) throw new Error(`The TIFF has unknown colours (${colours}).`);
  unpack(tiff, picture);
  const { width, height } = picture;
  const png = new PNG({ width, height });
  png.data = Buffer.from(UTIF.toRGBA8(picture));
  return PNG.sync.write(png);
};
