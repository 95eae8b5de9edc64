import { util } from 'fabric';
import { readPicture } from '../../desktop/window/files';
import { joined } from '../../lib/bytes';
import { isCutOff } from '../../lib/cutOffPicture';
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
  const url = URI_DATA_IMAGE_PREFIX + base64OfBytes(picture);
  if (!isCutOff(picture)) return url;
  if (!(await lacksOnlyItsEnd(url)))
    throw new Error('The picture is cut off: a part of its file is missing.');
  return URI_DATA_IMAGE_PREFIX + base64OfBytes(joined([picture, END_OF_PHOTO]));
};

const END_OF_PHOTO = Uint8Array.of(0xff, 0xd9);
/** Without the end mark, browsers leave out the last blocks of a photo, and what is mixed with them. */
const LAST_ROWS = 24;

const lacksOnlyItsEnd = async (url: string): Promise<boolean> => {
  if (!url.startsWith(`${URI_DATA_IMAGE_PREFIX}/9j/`)) return false;
  const photo = await util.loadImage(url);
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.drawImage(photo, 0, Math.min(0, LAST_ROWS + 1 - photo.naturalHeight));
  return photo.naturalHeight <= LAST_ROWS || context.getImageData(0, 0, 1, 1).data[3] === 255;
};
