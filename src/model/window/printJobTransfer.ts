import { callDesktop } from '../../desktop/window/calls';
import { packOneColour } from '../../lib/oneColour';
import { PACKED_DOTS, PACKED_PIXELS } from '../packedPicture';
import type { PrintJobRecord } from '../records';

export { revivePrintJob as printJobFromJSON } from '../printingRevival';

/**
 * Packs a picture of RGBA pixels into a temporary file of the main process and gives its path. Raw pixels of one
 * label would take a quarter of a second. Runs in workers too.
 */
export const storePicture = async (pixels: Uint8Array, width: number, height: number): Promise<string> => {
  const dots = packOneColour(pixels, width, height);
  const extension = dots ? PACKED_DOTS : PACKED_PIXELS;
  const response = await callDesktop('writeTemp', { extension }, await deflated(dots ?? pixels));
  return response.json();
};

/** The job with its picture in a temporary file, where a long queue takes no memory. */
export const withStoredPicture = async (job: PrintJobRecord): Promise<PrintJobRecord> => {
  const { image, imageWidth, imageHeight } = job;
  if (!image) return job;
  return { ...job, image: null, tempFile: await storePicture(image, imageWidth, imageHeight) };
};

const deflated = async (bytes: Uint8Array): Promise<Uint8Array> => {
  const stream = new Blob([bytes as BlobPart]).stream().pipeThrough(new CompressionStream('deflate'));
  return new Uint8Array(await new Response(stream).arrayBuffer());
};
