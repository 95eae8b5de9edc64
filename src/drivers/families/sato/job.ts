import {
  DARKNESS,
  SENSOR_MODE,
  SENSOR_MODE_REFLECTIVE,
  SENSOR_MODE_SEE_THROUGH,
  SPEED,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
  THERMAL_MODE_TRANSFER,
} from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { dotSetting, numberSetting } from '../../jobSettings';
import { jobRaster, joinBytes, shiftRaster } from '../../raster';

const thermalModes: Readonly<Record<string, string>> = {
  [THERMAL_MODE_DIRECT]: 'PH1',
  [THERMAL_MODE_TRANSFER]: 'PH0',
};

const sensorModes: Readonly<Record<string, string>> = {
  [SENSOR_MODE_REFLECTIVE]: 'IG0',
  [SENSOR_MODE_SEE_THROUGH]: 'IG1',
};

/** The bytes of a job. The picture stands at the right end of its rows. */
export const SATOCommon = (job: PrintJobRecord): Buffer => {
  const { config, copies, imageWidth, imageHeight } = job;
  const tuneX = dotSetting(config, 'tuneX');
  const raster = jobRaster(job, { turned: true });
  const { bytes, rowBytes } = shiftRaster(raster, raster.rowBytes * 8 - imageWidth - tuneX);
  // Pictures come in groups of eight rows.
  const groups = Math.ceil(imageHeight / 8);
  const commands = [
    'A',
    thermalModes[config[THERMAL_MODE]],
    sensorModes[config[SENSOR_MODE]],
    `A1${digits(imageHeight, 4)}${digits(imageWidth, 4)}`,
    `CS${numberSetting(config, SPEED, '3')}`,
    `#E${numberSetting(config, DARKNESS, '3')}`,
    `A3H${signed(tuneX)}V${signed(dotSetting(config, 'tuneY'))}`,
    'V0000',
    'H0000',
    `GB${digits(rowBytes, 3)}${digits(groups, 3)}`,
  ];
  return joinBytes(
    '\x02',
    ...commands.filter((command) => command !== undefined).map((command) => `\x1b${command}`),
    bytes,
    new Uint8Array((groups * 8 - imageHeight) * rowBytes),
    `\x1bQ${copies || 1}\x1bZ\x03`,
  );
};

const signed = (dots: number): string => `${dots < 0 ? '-' : '+'}${Math.abs(dots)}`;

/** A number in a field of fixed length. One that doesn't fit would make the printer read all that follows wrongly. */
const digits = (value: number, length: number): string => {
  const text = String(value).padStart(length, '0');
  if (text.length > length) throw new Error('The label is too large for this printer');
  return text;
};
