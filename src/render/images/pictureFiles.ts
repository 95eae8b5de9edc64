import { readPicture } from '../../desktop/window/files';
import { refuseCutOffPicture } from '../../lib/cutOffPicture';
import { extensionOf } from '../../lib/paths';
import { base64OfBytes } from './base64';
import { URI_DATA_SVG_PREFIX } from './inlineSvg';
import { pdfToImage } from './pdfPictures';

/** The browser finds out itself which kind of picture it is. */
const URI_DATA_IMAGE_PREFIX = 'data:image/*;base64,';

/** A picture file as a data URI. */
export const urlOfPictureFile = async (path: string): Promise<string> => {
  const picture = await readPicture([path]);
  if (picture instanceof Uint8Array) return urlOfPicture(picture, path);
  throw new Error(picture ? `${path} is a folder.` : `There is no file ${path}.`);
};

/** Of a PDF its first page. The ending of its name says what the picture is. */
export const urlOfPicture = async (picture: Uint8Array, name: string): Promise<string> => {
  if (picture.length === 0) throw new Error('file empty');
  const extension = extensionOf(name);
  if (extension === '.pdf') return pdfToImage(picture);
  if (extension === '.svg') return URI_DATA_SVG_PREFIX + base64OfBytes(picture);
  refuseCutOffPicture(picture);
  return URI_DATA_IMAGE_PREFIX + base64OfBytes(picture);
};
