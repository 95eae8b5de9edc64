import { MM_IN_INCHES } from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { checkWidth } from '../../headWidth';
import { dotSetting } from '../../jobSettings';
import { jobRaster, joinBytes, shiftRaster } from '../../raster';

/** The strips at the top and the left of a label that stay blank, in millimetres. */
const BLANK_MM = 4;

/** The first of them, in dots. */
export const blankRows = (dpi: number): number => Math.ceil((BLANK_MM * dpi) / MM_IN_INCHES);

/** The bytes of one label for a printer of the resolution. */
export const SeikoProcessJobToBuffer = (job: PrintJobRecord, dpi: number): Buffer => {
  const [mostBytes, headBytes] = dpi === 300 ? [80, 71] : [54, 48];
  const dotsPerMm = dpi / MM_IN_INCHES;
  const width = Math.min(mostBytes, Math.ceil(job.imageWidth / 8));
  const tune = dotSetting(job.config, 'tuneX');
  checkWidth(job, { dpi, headDots: mostBytes * 8, tune });
  const { bytes, height } = shiftRaster(jobRaster(job), tune, width);

  const free = headBytes - width;
  const marginMm = free > 0 ? Math.floor(((free + 2) * 4) / dotsPerMm) : 0;
  const cut = free > 0 ? 0 : Math.floor((BLANK_MM * dotsPerMm) / 8);
  const rows: Uint8Array[] = [];
  for (let row = blankRows(dpi); row < height; row++) {
    rows.push(Buffer.from([0x04, width - cut]), bytes.subarray(row * width + cut, (row + 1) * width));
  }
  return joinBytes(Buffer.from([0x0d, 0x00, 0x06, marginMm]), ...rows, Buffer.from([0x0c]));
};
