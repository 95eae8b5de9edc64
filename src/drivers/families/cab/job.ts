import {
  CUT_MODE,
  CUT_MODE_CUT_EACH,
  DARKNESS,
  MM_IN_INCHES,
  SENSOR_MODE,
  SENSOR_MODE_REFLECTIVE,
} from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { dotSetting, isThermalDirect, numberSetting } from '../../jobSettings';
import { jobRaster, joinBytes } from '../../raster';
import { compressHexRows } from './compressHexRows';

export const CAB_DPI = 300;
const GAP_MM = 3;

/** The bytes of a job: the picture, then how it is placed and printed. Tunes are millimetres here. */
export const processBuffer = (job: PrintJobRecord): Buffer => {
  const { config, copies, continuous, imageWidth, imageHeight } = job;
  const raster = jobRaster(job);
  const [x, y] = [dotSetting(config, 'tuneX'), dotSetting(config, 'tuneY')];
  // The tune is added after rounding: 450 dots are 38.1 mm, so 38, and a tune of 2 makes 40.
  const labelHeight = millimetres(imageHeight) + y;
  const sensor = config[SENSOR_MODE] === SENSOR_MODE_REFLECTIVE ? 'l2' : 'l1';
  // The width counts the padding of the last byte: 812 dots take 102 bytes, so 816 or 0330.
  const size = `${hexWord(raster.rowBytes * 8)} ${hexWord(raster.height)}`;
  const lines = [
    'mm',
    'J',
    'O R,P',
    `H75,${numberSetting(config, DARKNESS, '0')},${isThermalDirect(config) ? 'D' : 'T'}`,
    `S ${continuous ? 'e' : sensor};0,0,${labelHeight},${labelHeight + GAP_MM},${millimetres(imageWidth)}`,
    `I ${x},${y + 1.5},0,1,1;tvg`,
    config[CUT_MODE] === CUT_MODE_CUT_EACH ? 'C 1' : '',
    `A ${copies || 1}`,
  ];
  return joinBytes(`\r\rr\rd ASC;tvg\r${size}\r`, compressHexRows(raster), `${lines.join('\r')}\r\r`);
};

const millimetres = (dots: number): number => Math.round((dots / CAB_DPI) * MM_IN_INCHES);

const hexWord = (value: number): string => value.toString(16).padStart(4, '0');
