/*
 * Prints on IDPRT label printers with TSPL commands, and declares the family to silentFamily with
 * its vendor ID, settings and job builder. A job becomes a list of setup commands followed by the
 * raster, which tsplJob puts together.
 */
import { roundUp } from '../../../lib/numbers';
import {
  ALL_SPEEDS,
  CMD_CALIBRATE_MEDIA_SEE_THROUGH,
  CMD_POWER_ON_RESET,
  DARKNESS,
  DEFAULT_DARKNESS,
  DEFAULT_SPEED,
  MM_IN_INCHES,
  SPEED,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
} from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { numberSetting } from '../../jobSettings';
import { TSPL_DARKNESS, tsplCommands } from '../tspl/capabilities';
import { tsplJob } from '../tspl/job';
import { silentFamily, silentRaster, silentRowBytes } from '../tspl/silentFamily';

/**
 * The defaults serve both the offered settings and the job, so a design without its own values
 * prints with those shown as default.
 */
const FAMILY_DARKNESS = '8';
const FAMILY_SPEED = '5';
/**
 * Sizes are reckoned at 203 dpi, about 7.99 dots per millimetre, whatever the job says.
 */
const DOTS_PER_MM = 203 / MM_IN_INCHES;

export const IDPRTCommon = (job: PrintJobRecord): Buffer => {
  const rowBytes = silentRowBytes(job);
  // The width comes from the bytes of a row, not from the picture: 100 bytes are 800 dots, about
  // 100.1 mm before rounding up.
  const widthMm = roundUp((rowBytes * 8) / DOTS_PER_MM);
  const heightMm = roundUp(job.imageHeight / DOTS_PER_MM);
  const commands = [
    `SIZE ${widthMm} mm, ${heightMm} mm`,
    'SET TEAR ON',
    'SET CUTTER OFF',
    'SET PEEL OFF',
    'DIRECTION 0,0',
    'GAP 3 mm,0 mm',
    'OFFSET 0 mm',
    `DENSITY ${numberSetting(job.config, DARKNESS, FAMILY_DARKNESS)}`,
    `SPEED ${numberSetting(job.config, SPEED, FAMILY_SPEED)}`,
    'SETC AUTODOTTED OFF',
    'CLS',
  ];
  return tsplJob(commands, silentRaster(job));
};

export const IDPRTSource = silentFamily({
  name: 'IDPRT',
  make: 'IDPRT',
  vendorId: 0x20d1,
  defaultConfig: {
    [THERMAL_MODE]: [THERMAL_MODE_DIRECT],
    [SPEED]: ALL_SPEEDS,
    [DEFAULT_SPEED]: FAMILY_SPEED,
    [DARKNESS]: TSPL_DARKNESS,
    [DEFAULT_DARKNESS]: FAMILY_DARKNESS,
    [CMD_POWER_ON_RESET]: true,
    [CMD_CALIBRATE_MEDIA_SEE_THROUGH]: true,
  },
  processJobToBuffer: IDPRTCommon,
  commands: tsplCommands,
});
