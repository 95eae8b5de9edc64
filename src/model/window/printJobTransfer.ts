import { callDesktop } from '../../desktop/window/calls';
import { packOneColour } from '../../lib/oneColour';
import type { PrintJobRecord } from '../records';

export { revivePrintJob as printJobFromJSON } from '../printingRevival';

/**
 * The text that carries a job to the main process. Its picture goes ahead into a temporary file, packed on
 * the way: raw pixels of one label would take a quarter of a second.
 */
export const printJobToJSON = async (job: PrintJobRecord): Promise<string> => {
  if (!job.image) return JSON.stringify(job);
  const { image, imageWidth: width, imageHeight: height } = job;
  const dots = packOneColour(image, width, height);
  const response = await callDesktop(
    'writePicture',
    { packing: dots ? 'oneColour' : 'deflate', width, height },
    dots ?? (await deflated(image)),
  );
  return JSON.stringify({ ...job, image: null, tempFile: await response.json() });
};

const deflated = async (bytes: Uint8Array): Promise<Uint8Array> => {
  const stream = new Blob([bytes as BlobPart]).stream().pipeThrough(new CompressionStream('deflate-raw'));
  return new Uint8Array(await new Response(stream).arrayBuffer());
};
