import { MM_IN_INCHES } from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { dotSetting } from '../../jobSettings';
import { jobRaster, joinBytes, shiftRaster } from '../../raster';

export const DPI = 180;

/** The strip at either side of the paper that stays blank, in dots. */
export const UNPRINTABLE_SIDE = Math.round((4 * DPI) / MM_IN_INCHES);

const ROW_BYTES = 128;
const MOST_ROWS = 0xffff;

/** The bytes of one print, cut off behind it. */
export const BixolonCommon = (job: PrintJobRecord): Buffer => {
  const { config, imageHeight } = job;
  if (imageHeight > MOST_ROWS) throw new Error('The label is too long for this printer');
  const { bytes } = shiftRaster(jobRaster(job), dotSetting(config, 'tuneX') - UNPRINTABLE_SIDE, ROW_BYTES);
  const size = Buffer.from([ROW_BYTES, 0, imageHeight & 0xff, imageHeight >> 8]);
  return joinBytes('\x1b@\x1dL\0\0\x1dv00', size, bytes, '\0\x1dVA\0');
};
