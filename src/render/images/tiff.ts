import { pngOfPixels } from './imageData';

/** A TIFF as a PNG, for when the main process can't convert it. */
export const tiffToPngBuffer = async (bytes: Uint8Array): Promise<Uint8Array> => {
  const { decode, decodeImage, toRGBA8 } = await import('utif2');
  const buffer = bytes.slice().buffer;
  const [picture] = decode(buffer);
  if (!picture) throw new Error('The TIFF holds no picture');
  decodeImage(buffer, picture);
  return pngOfPixels(toRGBA8(picture), picture.width, picture.height);
};
