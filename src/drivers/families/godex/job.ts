/*
 * Builds the bytes of one GoDEX label: a header of text commands, the picture as framed binary
 * rows, and a closing command. The picture is shifted by the horizontal tuning and cut to the
 * width of the print head before it is framed. Settings missing from the design fall back to
 * defaults, some of which depend on the model.
 */
import { roundUp } from '../../../lib/numbers';
import type { Values } from '../../../lib/values';
import {
  ALL_SPEEDS,
  CUT_MODE,
  CUT_MODE_CUT_EACH,
  CUT_MODE_UNINSTALLED,
  DARKNESS,
  MM_IN_INCHES,
  SPEED,
  SPEED_DEFAULT_INDEX,
  STOP_POSITION,
} from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { checkWidth } from '../../headWidth';
import { dotSetting, isThermalDirect, numberSetting } from '../../jobSettings';
import { jobRaster, joinBytes, type Raster, shiftRaster } from '../../raster';
import { type GoDEXModel, printWidthIn, tearOffStopPositionDefault } from './model';

/** The bytes of one label. */
export const GoDEXProcessJobToBuffer = (model: GoDEXModel, job: PrintJobRecord): Buffer => {
  const { config, continuous, imageWidth, imageHeight } = job;
  const { dpi, mfg } = model;
  const picture = jobRaster(job);
  // 4.25 inches at 203 dpi make 107.84 bytes before rounding up, so the last byte may reach past
  // the stated width.
  const printHeadBytes = roundUp((printWidthIn(model) * dpi) / 8);
  const rowBytes = Math.min(printHeadBytes, picture.rowBytes);
  const tune = dotSetting(config, 'tuneX');
  checkWidth(job, { dpi, headDots: printHeadBytes * 8, tune });
  const raster = shiftRaster(picture, tune, rowBytes);
  const millimetres = (dots: number) => Math.round((dots / dpi) * MM_IN_INCHES);
  const { command, stop } = cutter(config, model);
  const tuneY = dotSetting(config, 'tuneY');
  // Commands that don't apply stay behind as empty lines. The empty last item ends the "~G" line,
  // so that the first row starts right after it.
  const header = [
    continuous ? '^XSET,SENSING,2' : '',
    continuous ? `^Q${millimetres(imageHeight)},0,0-` : '',
    `~Q${tuneY > 0 ? '+' : ''}${tuneY}`,
    '^L',
    `^H${numberSetting(config, DARKNESS, '10')}`,
    `^W${millimetres(imageWidth)}`,
    `^S${numberSetting(config, SPEED, ALL_SPEEDS[SPEED_DEFAULT_INDEX])}`,
    `^A${isThermalDirect(config) ? 'D' : 'T'}`,
    '^C1',
    '^R0',
    '^O0',
    command,
    `^E${dotSetting(config, STOP_POSITION, stop)}`,
    '~G',
    '',
  ];
  return joinBytes(header.join('\r\n'), framedRows(raster), `\r\n${mfg === 'CAB' ? '&E' : 'E'}\r\n`);
};

/** The command for the cutter, and how far the label moves out where the design doesn't say. */
const cutter = (config: Values, model: GoDEXModel): { command: string; stop: number } => {
  // A design without a cut mode counts as having no cutter. The stop is then 16 for DT models and
  // CAB, 11 for others; a cutter that doesn't cut each label gets 40.
  const mode = config[CUT_MODE] || CUT_MODE_UNINSTALLED;
  if (mode === CUT_MODE_CUT_EACH) return { command: '^D1', stop: 27 };
  return { command: '^D0', stop: mode === CUT_MODE_UNINSTALLED ? tearOffStopPositionDefault(model) : 40 };
};

/** Each row behind a "G" and its length, before a line's end. */
const framedRows = ({ bytes, rowBytes, height }: Raster): Uint8Array => {
  // The length has a single byte, and 256 would be stored as 0. At 600 dpi the limit of 255 bytes,
  // or 2040 dots, is reached at 3.4 inches.
  if (rowBytes > 255) throw new Error('The label is too wide for this printer');
  const size = rowBytes + 4;
  const rows = new Uint8Array(size * height);
  for (let row = 0, at = 0; row < height; row++, at += size) {
    rows[at] = 0x47;
    rows[at + 1] = rowBytes;
    rows.set(bytes.subarray(row * rowBytes, (row + 1) * rowBytes), at + 2);
    rows[at + size - 2] = 0x0d;
    rows[at + size - 1] = 0x0a;
  }
  return rows;
};
