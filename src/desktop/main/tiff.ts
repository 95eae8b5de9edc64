import { PNG } from 'pngjs';
import UTIF from 'utif2';
import { loadImageProcessor } from '../../lib/main/imageProcessor';

/** The first picture of a TIFF file as a PNG. */
export const pngOfTiff = (tiff: Buffer): Promise<Uint8Array> =>
  tiffToPngWithImageProcessor(tiff).catch((error: Error) => {
    console.warn(`pngOfTiff: decoding without the image processor: ${error.message}`);
    return tiffToPngBuffer(tiff);
  });

const tiffToPngWithImageProcessor = async (tiff: Buffer): Promise<Uint8Array> => {
  const { Image } = await loadImageProcessor();
  const image = Image.newFromBuffer(tiff);
  const inColour = image.interpretation === 'srgb' ? image : image.colourspace('srgb');
  try {
    return inColour.writeToBuffer('.png');
  } finally {
    inColour.delete();
    if (inColour !== image) image.delete();
  }
};

const tiffToPngBuffer = (tiff: Buffer): Uint8Array => {
  const [first] = UTIF.decode(tiff);
  if (!first) throw new Error('The TIFF holds no picture');
  UTIF.decodeImage(tiff, first);
  const { width, height } = first;
  const png = new PNG({ width, height });
  png.data = Buffer.from(UTIF.toRGBA8(first));
  return PNG.sync.write(png);
};
