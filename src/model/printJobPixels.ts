import { unpackChangedDots } from '../lib/changedDots';
import { unpackOneColour } from '../lib/oneColour';
import type { PrintJobRecord } from './records';

/** The job's picture as RGBA pixels, however it came. */
export const printJobPixels = (job: PrintJobRecord): Uint8Array | null => {
  const { image, dots, changes, imageWidth, imageHeight } = job;
  if (dots) return unpackOneColour(dots, imageWidth, imageHeight);
  return changes ? unpackChangedDots(changes, imageWidth, imageHeight) : image;
};
