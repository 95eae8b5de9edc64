/*
 * Builds the commands and the raster for one label, with the user's offsets worked in.
 */
import type { PrintJobRecord } from '../../../model/records';
import { dotSetting, isThermalDirect } from '../../jobSettings';
import { invertRaster, jobRaster, joinBytes, shiftRaster } from '../../raster';

/** The bytes of one label. The printer prints the dots whose bit is 0. */
export const ArgoxProcessJobToBuffer = (job: PrintJobRecord): Buffer => {
  const { config, imageWidth, imageHeight } = job;
  // tuneX moves the dots themselves, before inverting, so the columns left empty become 1 and stay
  // white; tuneY only changes the R command, where -30 gives R0,-5.
  const shifted = shiftRaster(jobRaster(job, { turned: true }), dotSetting(config, 'tuneX'));
  const { bytes, rowBytes } = invertRaster(shifted);
  return joinBytes(
    `R0,${25 + dotSetting(config, 'tuneY')}\r\nq${imageWidth}\r\nZT\r\nN\r\n`,
    `O${isThermalDirect(config) ? 'D' : ''}\r\n`,
    `GW0,0,${rowBytes},${imageHeight},`,
    bytes,
    '\r\nJF\r\nP1\r\n',
  );
};
