/*
 * Turns a TIFF into a PNG in a temporary file. The image processor is tried first; if it can't be
 * loaded or fails on the picture, a decoder in plain JavaScript takes over, and only its failure
 * reaches the caller.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { PNG } from 'pngjs';
import UTIF from 'utif2';
import { temporaryPath } from '../../desktop/main/temporaryFiles';
import { loadImageProcessor } from '../../printers/pictures/imageProcessor';

/** Writes the first picture of a TIFF file as a PNG and gives the new file's path. */
export const convertTiff = async (path: string): Promise<string> => {
  const tiff = await readFile(path);
  const png = await tiffToPngWithImageProcessor(tiff).catch((error: Error) => {
    console.warn(`convertTiff: decoding without the image processor: ${error.message}`);
    return tiffToPngWithDecoder(tiff);
  });
  const target = temporaryPath('.png');
  await writeFile(target, png);
  return target;
};

const tiffToPngWithImageProcessor = async (tiff: Uint8Array): Promise<Uint8Array> => {
  const { Image } = await loadImageProcessor();
  const image = Image.newFromBuffer(tiff);
  const inColour = image.interpretation === 'srgb' ? image : image.colourspace('srgb');
  try {
    return inColour.writeToBuffer('.png');
  } finally {
    // These objects are released by hand. A picture already in sRGB is the same object under both
    // names and must be deleted only once.
    inColour.delete();
    if (inColour !== image) image.delete();
  }
};

const tiffToPngWithDecoder = (tiff: Buffer): Uint8Array => {
  const [first] = UTIF.decode(tiff);
  // Fills in the size and pixels of `first` in place, so it has to run before they are read.
  UTIF.decodeImage(tiff, first);
  const { width, height } = first;
  const png = new PNG({ width, height });
  png.data = Buffer.from(UTIF.toRGBA8(first));
  return PNG.sync.write(png);
};
