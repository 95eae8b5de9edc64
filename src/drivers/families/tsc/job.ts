/*
 * Turns a print job into the bytes of one TSPL label. Set-up commands built from the job's config
 * come first, and tsplJob then adds the inverted picture and the print command. Settings missing
 * from the config fall back to the printer's first thermal mode or to the two defaults exported
 * here.
 */
import {
  CUT_MODE,
  CUT_MODE_CUT_EACH,
  DARKNESS,
  MM_IN_INCHES,
  SPEED,
  STOP_POSITION,
  THERMAL_MODE,
} from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { dotSetting, isThermalDirect, numberSetting } from '../../jobSettings';
import { jobRaster, shiftRaster } from '../../raster';
import { tsplJob } from '../tspl/job';

export const TSC_DEFAULT_SPEED = '4';
export const TSC_DEFAULT_DARKNESS = 7;

/** The bytes of one label for a printer of the resolution. The picture ends at the last dot of the row. */
export const TSCCommon = (job: PrintJobRecord, dpi: number): Buffer => {
  const { config, printer, imageWidth, imageHeight } = job;
  const width = Math.ceil(imageWidth / 8) * 8;
  // A row of 10 dots is padded to 16, so the picture moves 6 dots right to end at the last one; a
  // tuneX of -1 makes that 5.
  const shift = width - imageWidth + dotSetting(config, 'tuneX');
  // OFFSET is sent in millimetres: 8 dots at 203 dpi are 8 / 203 * 25.4, sent as 1.0 mm.
  const stopPosition = (dotSetting(config, STOP_POSITION) / dpi) * MM_IN_INCHES;
  const offered = printer.defaultConfig[THERMAL_MODE] as readonly string[] | undefined;
  const thermalMode = config[THERMAL_MODE] || offered?.[0];
  const commands = [
    `SIZE ${width} dot,${imageHeight} dot`,
    `SET RIBBON ${isThermalDirect({ [THERMAL_MODE]: thermalMode }) ? 'OFF' : 'ON'}`,
    `SET CUTTER ${config[CUT_MODE] === CUT_MODE_CUT_EACH ? '1' : 'OFF'}`,
    'REFERENCE 0,0',
    'DIRECTION 1,0',
    job.continuous ? 'GAP 0,0' : '',
    `SHIFT ${dotSetting(config, 'tuneY')}`,
    `OFFSET ${stopPosition.toFixed(1)} mm`,
    `DENSITY ${numberSetting(config, DARKNESS, TSC_DEFAULT_DARKNESS)}`,
    `SPEED ${numberSetting(config, SPEED, TSC_DEFAULT_SPEED)}`,
    'CLS',
  ];
  return tsplJob(commands, shiftRaster(jobRaster(job), shift));
};
