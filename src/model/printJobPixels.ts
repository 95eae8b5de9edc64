import { unpackOneColour } from '../lib/oneColour';
import type { PrintJobRecord } from './records';

/** The job's picture as RGBA pixels, for printers that want more than its dots. */
export const printJobPixels = ({
  image,
  dots,
  imageWidth,
  imageHeight,
}: PrintJobRecord): Uint8Array | null => (dots ? unpackOneColour(dots, imageWidth, imageHeight) : image);
