import { THERMAL_MODE, THERMAL_MODE_DIRECT } from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { dotSetting } from '../../jobSettings';
import { jobRaster, shiftRaster } from '../../raster';
import { tsplJob } from '../tspl/job';
import { silentFamily, silentRowBytes } from '../tspl/silentFamily';

const HEAD_DOTS = 800;

/** The picture is printed in the middle of the head. */
export const PhomemoCommon = (job: PrintJobRecord): Buffer => {
  const { config, imageWidth, imageHeight } = job;
  const rowBytes = silentRowBytes(job);
  const left = Math.max(0, Math.ceil((HEAD_DOTS - imageWidth) / 2) - dotSetting(config, 'tuneX'));
  const commands = [
    `SIZE ${rowBytes * 8} dot,${imageHeight} dot`,
    `REFERENCE ${left},0`,
    'DIRECTION 0,0',
    'GAP 3 mm,0 mm',
    'OFFSET 0 mm',
    'DENSITY 6',
    'SPEED 4',
    'SETC AUTODOTTED OFF',
    'SETC PAUSEKEY ON',
    'SETC WATERMARK OFF',
    'CLS',
  ];
  return tsplJob(commands, shiftRaster(jobRaster(job, { turned: true }), 0, rowBytes));
};

export const PhomemoSource = silentFamily({
  name: 'Phomemo',
  make: 'Phomemo',
  vendorId: 0x0fe6,
  modelOf: ({ pid, productName }) => (pid === 0x811e ? 'PM246' : productName),
  defaultConfig: { [THERMAL_MODE]: [THERMAL_MODE_DIRECT], tuneableX: true },
  processJobToBuffer: PhomemoCommon,
});
