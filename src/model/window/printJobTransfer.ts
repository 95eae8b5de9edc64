import { writeTemp } from '../../desktop/window/files';
import { packChangedDots } from '../../lib/changedDots';
import { packOneColour } from '../../lib/oneColour';
import { JPEG, PACKED_DOTS, PACKED_PIXELS } from '../packedPicture';

/**
 * Packs a picture of RGBA pixels into a temporary file of the main process and gives its path. Raw pixels of one
 * label would take a quarter of a second. Runs in workers too.
 */
export const storePicture = async (pixels: Uint8Array, width: number, height: number): Promise<string> => {
  const dots = packOneColour(pixels, width, height);
  return dots ? storeDots(dots) : writeTemp(await deflated(packChangedDots(pixels, width)), PACKED_PIXELS);
};

/** The same with dots that are packed already. */
export const storeDots = async (dots: Uint8Array): Promise<string> =>
  writeTemp(await deflated(dots), PACKED_DOTS);

/** The same with a picture that a PDF document takes as it is. */
export const storeJpeg = (jpeg: Uint8Array): Promise<string> => writeTemp(jpeg, JPEG);

const deflated = async (bytes: Uint8Array): Promise<Uint8Array> => {
  const { writable, readable } = new CompressionStream('deflate');
  // Written by hand: the stream of a Blob comes by way of the browser's own process, which takes longer.
  const writer = writable.getWriter();
  const written = Promise.all([writer.write(bytes as BufferSource), writer.close()]);
  const packed = await new Response(readable).arrayBuffer();
  await written;
  return new Uint8Array(packed);
};
