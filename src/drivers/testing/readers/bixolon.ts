/*
 * Reads a Bixolon receipt job, one raster picture between a fixed start and a closing cut, back
 * into the dots it prints.
 */
import { JobText } from './jobText';
import { blankPaper, type PrintedLabel, printRows } from './printedLabel';

export const readBixolon = (bytes: Uint8Array): PrintedLabel => {
  const job = new JobText(bytes);
  job.expect(/\x1b@\x1dL\0\0\x1dv00/y);
  // Low byte first, width before height: 0x48 0x00 is 72 bytes, or 576 dots.
  const [rowBytes, height] = [0, 1].map(() => Buffer.from(job.take(2)).readUInt16LE()) as [number, number];
  const rows = job.take(rowBytes * height);
  job.expect(/\0\x1dVA\0$/y);
  return { ...printRows(blankPaper(rowBytes * 8, height), rows, rowBytes), copies: 1, settings: {} };
};
