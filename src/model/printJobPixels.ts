import { unpackChangedDots } from '../lib/changedDots';
import { unpackOneColour } from '../lib/oneColour';
import type { PrintJobRecord } from './records';

/** The picture that a job came with, as RGBA pixels. */
export const printJobPixels = (job: PrintJobRecord): Uint8Array | null => {
  const { dots, changes, imageWidth, imageHeight } = job;
  if (dots) return unpackOneColour(dots, imageWidth, imageHeight);
  return changes ? unpackChangedDots(changes, imageWidth, imageHeight) : null;
};
