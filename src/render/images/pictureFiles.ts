import { readBytes } from '../../desktop/window/files';
import { request } from '../../shell/messages/window/messages';
import { base64OfBytes } from './base64';
import { URI_DATA_SVG_PREFIX } from './inlineSvg';
import { pdfToImage } from './pdfPictures';
import { tiffToPngBuffer } from './tiff';

/** The browser finds out itself which kind of picture it is. */
const URI_DATA_IMAGE_PREFIX = 'data:image/*;base64,';

export const urlOfPictureBytes = (bytes: Uint8Array): string => URI_DATA_IMAGE_PREFIX + base64OfBytes(bytes);

/** A picture file as a data URI; of a PDF its first page. The path's ending says what the file holds. */
export const urlOfPictureFile = async (path: string): Promise<string> => {
  const bytes = await readBytes(path);
  if (bytes.length === 0) throw new Error('file empty');
  if (path.endsWith('.pdf')) return pdfToImage(bytes);
  if (path.endsWith('.svg')) return URI_DATA_SVG_PREFIX + base64OfBytes(bytes);
  if (/\.tiff?$/.test(path)) return urlOfPictureBytes(await pngOfTiff(path, bytes));
  return urlOfPictureBytes(bytes);
};

const pngOfTiff = async (path: string, bytes: Uint8Array): Promise<Uint8Array> => {
  try {
    return await readBytes(await request('convertTiff', path));
  } catch (error) {
    console.warn(`could not convert ${path}`, error);
    return tiffToPngBuffer(bytes);
  }
};
