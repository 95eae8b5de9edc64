import {
  ALL_SPEEDS,
  DARKNESS,
  DEFAULT_DARKNESS,
  DEFAULT_SPEED,
  SPEED,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
} from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { dotSetting, numberSetting } from '../../jobSettings';
import { jobRaster, shiftRaster } from '../../raster';
import { TSPL_DARKNESS } from '../tspl/capabilities';
import { tsplJob } from '../tspl/job';
import { silentFamily, silentRowBytes } from '../tspl/silentFamily';

const FAMILY_DARKNESS = '6';
const FAMILY_SPEED = '4';

/** The turned picture ends at the last dot of the row. */
export const RolloCommon = (job: PrintJobRecord): Buffer => {
  const { config, imageWidth, imageHeight } = job;
  const rowBytes = silentRowBytes(job);
  const width = rowBytes * 8;
  const commands = [
    `SIZE ${width} dot,${imageHeight} dot`,
    'REFERENCE 0,0',
    'DIRECTION 0,0',
    'GAP 3 mm,0 mm',
    'OFFSET 0 mm',
    `DENSITY ${numberSetting(config, DARKNESS, FAMILY_DARKNESS)}`,
    `SPEED ${numberSetting(config, SPEED, FAMILY_SPEED)}`,
    'SETC AUTODOTTED OFF',
    'SETC PAUSEKEY ON',
    'SETC WATERMARK OFF',
    'CLS',
  ];
  const shift = width - imageWidth - dotSetting(config, 'tuneX');
  return tsplJob(commands, shiftRaster(jobRaster(job, { turned: true }), shift, rowBytes));
};

export const RolloSource = silentFamily({
  name: 'ROLLO',
  make: 'Rollo',
  vendorId: 0x09c5,
  defaultConfig: {
    [THERMAL_MODE]: [THERMAL_MODE_DIRECT],
    tuneableX: true,
    [SPEED]: ALL_SPEEDS,
    [DEFAULT_SPEED]: FAMILY_SPEED,
    [DARKNESS]: TSPL_DARKNESS,
    [DEFAULT_DARKNESS]: FAMILY_DARKNESS,
  },
  processJobToBuffer: RolloCommon,
});
