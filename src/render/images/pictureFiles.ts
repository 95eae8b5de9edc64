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
  const whole = picture[0] === 0x89 ? await withEndOfPng(picture) : await withEndOfPhoto(picture, url);
  if (!whole) throw new Error('The picture is cut off: a part of its file is missing.');
  return URI_DATA_IMAGE_PREFIX + base64OfBytes(whole);
};

// Null for a file that lacks more than its end.

const END_OF_PHOTO = Uint8Array.of(0xff, 0xd9);
/** Without the end mark, browsers leave out the last blocks of a photo, and what is mixed with them. */
const LAST_ROWS = 24;

const withEndOfPhoto = async (picture: Uint8Array, url: string): Promise<Uint8Array | null> => {
  if (!url.startsWith(`${URI_DATA_IMAGE_PREFIX}/9j/`)) return null;
  const photo = await util.loadImage(url);
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.drawImage(photo, 0, Math.min(0, LAST_ROWS + 1 - photo.naturalHeight));
  const isWhole = photo.naturalHeight <= LAST_ROWS || context.getImageData(0, 0, 1, 1).data[3] === 255;
  return isWhole ? joined([picture, END_OF_PHOTO]) : null;
};

const IDAT = 0x49444154;
const END_OF_PNG = Uint8Array.of(0, 0, 0, 0, 0x49, 0x45, 0x4e, 0x44, 0xae, 0x42, 0x60, 0x82);

const withEndOfPng = async (picture: Uint8Array): Promise<Uint8Array | null> => {
  const view = new DataView(picture.buffer, picture.byteOffset, picture.byteLength);
  const packed: Uint8Array<ArrayBuffer>[] = [];
  let end = 8;
  while (end + 12 <= picture.length && end + 12 + view.getUint32(end) <= picture.length) {
    const next = end + 12 + view.getUint32(end);
    if (view.getUint32(end + 4) === IDAT) packed.push(picture.slice(end + 8, next - 4));
    end = next;
  }
  try {
    const unpacked = new Blob(packed).stream().pipeThrough(new DecompressionStream('deflate'));
    await unpacked.pipeTo(new WritableStream());
    return joined([picture.subarray(0, end), END_OF_PNG]);
  } catch {
    return null;
  }
};
