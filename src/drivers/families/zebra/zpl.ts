/*
 * Turns a print job into ZPL: a block of settings, the picture, and the commands that close the
 * label. ZplCommon joins the three; the settings come from the design's config through helpers
 * that let only numbers or fixed letters into the commands, the pixels from jobRaster. The cut
 * interval is worked out once and steers print mode, quantity and backfeed together. Beside this
 * stand what such a printer offers in the settings, which depends on its cutter, and the texts of
 * its maintenance commands.
 */
import type { Values } from '../../../lib/values';
import {
  ALL_SPEEDS,
  BLACK_MARK_OFFSET,
  CMD_CALIBRATE_MEDIA_AUTO,
  CMD_CALIBRATE_MEDIA_REFLECTIVE,
  CMD_CALIBRATE_MEDIA_SEE_THROUGH,
  CMD_MEMORY_RESET,
  CMD_NETWORK_RESET,
  CMD_POWER_ON_RESET,
  CUT_MODE,
  CUT_MODE_CUT_BETWEEN_COPIES,
  CUT_MODE_CUT_EACH,
  CUT_MODE_CUT_LAST,
  CUT_MODE_NONE,
  DARKNESS,
  DEFAULT_DARKNESS,
  DEFAULT_SPEED,
  JOB_HANDLES_COPIES,
  PRINT_MODE,
  PRINT_MODE_DEFAULT,
  PRINT_MODE_PEEL_OFF,
  PRINT_MODE_REWIND,
  PRINT_MODE_TEAR_OFF,
  SENSOR_MODE,
  SENSOR_MODE_REFLECTIVE,
  SENSOR_MODE_SEE_THROUGH,
  SPEED,
  SPEED_DEFAULT_INDEX,
  STOP_POSITION,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
  THERMAL_MODE_TRANSFER,
} from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { dotSetting, isThermalDirect, numberSetting } from '../../jobSettings';
import { bytesToHex, jobRaster, joinBytes } from '../../raster';
import type { ZebraStatus } from './status';

/**
 * The texts "0" to "30"; each stands at the index that equals its number.
 */
export const ZPL_DARKNESS: readonly string[] = Array.from({ length: 31 }, (_, darkness) => String(darkness));
export const ZPL_DEFAULT_DARKNESS = '16';
const ZPL_DEFAULT_SPEED = ALL_SPEEDS[SPEED_DEFAULT_INDEX]!;

/**
 * Without a cutter the spread adds nothing, so the key for cut modes is missing altogether instead
 * of holding an empty list.
 */
export const zplCapabilities = ({ cutter }: Pick<ZebraStatus, 'cutter'>): Values => ({
  [JOB_HANDLES_COPIES]: true,
  [PRINT_MODE]: [PRINT_MODE_DEFAULT, PRINT_MODE_TEAR_OFF, PRINT_MODE_PEEL_OFF, PRINT_MODE_REWIND],
  [THERMAL_MODE]: [THERMAL_MODE_DIRECT, THERMAL_MODE_TRANSFER],
  [SPEED]: ALL_SPEEDS,
  [DEFAULT_SPEED]: ZPL_DEFAULT_SPEED,
  [DARKNESS]: ZPL_DARKNESS,
  [DEFAULT_DARKNESS]: ZPL_DEFAULT_DARKNESS,
  tuneableX: true,
  tuneableY: true,
  stopPositionable: true,
  blackMarkOffsetPositionable: true,
  [CMD_CALIBRATE_MEDIA_AUTO]: true,
  [CMD_POWER_ON_RESET]: true,
  [CMD_NETWORK_RESET]: true,
  [CMD_MEMORY_RESET]: true,
  ...(cutter && {
    [CUT_MODE]: [CUT_MODE_NONE, CUT_MODE_CUT_EACH, CUT_MODE_CUT_BETWEEN_COPIES, CUT_MODE_CUT_LAST],
  }),
});

/**
 * In the calibrations ^JS chooses the sensor before ~JC measures with it, so the order within a
 * text matters.
 */
export const zplCommands: Readonly<Record<string, string>> = {
  [CMD_CALIBRATE_MEDIA_AUTO]: '\n^JSA\n~JC\n',
  [CMD_CALIBRATE_MEDIA_REFLECTIVE]: '\n^JSR\n~JC\n',
  [CMD_CALIBRATE_MEDIA_SEE_THROUGH]: '\n^JST\n~JC\n',
  [CMD_POWER_ON_RESET]: '\n^JUF\n~JR\n',
  [CMD_NETWORK_RESET]: '\n^JUN\n~WR\n',
  [CMD_MEMORY_RESET]: '\n^XA^JBA^JBB^JBE^XZ\n~JB\n',
};

export const jobSpeed = ({ config }: PrintJobRecord): string =>
  numberSetting(config, SPEED, ZPL_DEFAULT_SPEED);

/** A job's settings, its picture and its end, to be written in this order. */
export const ZplCommon = (job: PrintJobRecord): readonly Buffer[] => {
  // The label grows by twice the tune, and the picture starts at twice a positive one. With 301
  // dots and a tune of 5 that is a width of 311 and a start at 10; with -5 it is 311 and 0. Seen
  // from the label's middle, the picture moves by 5 dots either way.
  const tuneX = dotSetting(job.config, 'tuneX');
  return [
    joinBytes(settingsBlock(job, job.imageWidth + 2 * Math.abs(tuneX))),
    pictureBlock(job, 2 * Math.max(0, tuneX)),
    joinBytes('\n^FS^XZ\n\n'),
  ];
};

/**
 * Writes one whole format with the printer's settings, then opens a second with ^XA and leaves it
 * open: the picture goes into it, and ZplCommon's last part closes it.
 */
const settingsBlock = (job: PrintJobRecord, printWidth: number): string => {
  const { config, copies, continuous, imageHeight, moreLabelsToPrint } = job;
  const speed = jobSpeed(job);
  const darkness = numberSetting(config, DARKNESS, ZPL_DEFAULT_DARKNESS);
  const interval = cutInterval(job);
  // Undefined for the default mode, which leaves its line empty. A known mode is written after
  // ^MMC or ^MMT, so it is the later command that counts.
  const printMode = printModes[config[PRINT_MODE]];
  // A command that is left out leaves its line empty.
  return [
    '\n\nCT~~CD,~CC^~CT~',
    '^XA',
    interval > 0 ? '^MMC' : '^MMT',
    `~TA${stopPosition(config)}`,
    '~JSN',
    '^LT0',
    `^MN${mediaTracking(job)}`,
    `^MT${isThermalDirect(config) ? 'D' : 'T'}`,
    printMode ? `^MM${printMode}` : '',
    '^PON',
    '^PMN',
    '^LH0,0',
    `^JMA^PR${speed},${speed}`,
    `~SD${darkness}`,
    '^LRN',
    '^CI0',
    '^XZ',
    '^XA',
    '^LH0,0',
    `^PQ${copies},${interval},0,Y`,
    moreLabelsToPrint && interval === 0 ? '^XB' : '',
    `^PW${printWidth}`,
    continuous ? `^LL${imageHeight}` : '',
    `^LT${dotSetting(config, 'tuneY')}`,
  ].join('\n');
};

/**
 * In both forms the length counts the raster's bytes, also where the hex text that follows is
 * twice as long. The hex form stores the picture under a name first and then recalls it at x; the
 * other puts the raw bytes straight into the field.
 */
const pictureBlock = (job: PrintJobRecord, x: number): Buffer => {
  const { bytes, rowBytes } = jobRaster(job);
  if (takesHex(job))
    return joinBytes(
      `~DGR:TV.GRF,${bytes.length},${rowBytes},${bytesToHex(bytes)}\n^FS\n^FO${x},0\n^XGR:TV.GRF,1,1`,
    );
  return joinBytes(`^FO${x},0^GFB,${bytes.length},${bytes.length},${rowBytes},`, bytes);
};

const printModes: Readonly<Record<string, string>> = {
  [PRINT_MODE_TEAR_OFF]: 'T',
  [PRINT_MODE_PEEL_OFF]: 'P',
  [PRINT_MODE_REWIND]: 'R',
};

/** After how many labels the printer cuts; 0 when it doesn't. */
const cutInterval = ({ config, copies, moreLabelsToPrint }: PrintJobRecord): number => {
  // With 3 copies: 1 for a cut after each, 3 for a cut between copies, and for a cut at the end 3
  // on the job's last label but 0 on those before it.
  const mode = config[CUT_MODE];
  if (mode === CUT_MODE_CUT_EACH) return 1;
  if (mode === CUT_MODE_CUT_BETWEEN_COPIES) return copies;
  return mode === CUT_MODE_CUT_LAST && !moreLabelsToPrint ? copies : 0;
};

const stopPosition = (config: Values): string => {
  // Keeps the number within three digits. The sign is set apart because padding "-5" as it is
  // would give "0-5"; this way -5 becomes "-005", 12 becomes "012" and 1200 becomes "999".
  const dots = Math.max(-999, Math.min(999, dotSetting(config, STOP_POSITION)));
  return `${dots < 0 ? '-' : ''}${String(Math.abs(dots)).padStart(3, '0')}`;
};

const sensors: Readonly<Record<string, string>> = {
  [SENSOR_MODE_REFLECTIVE]: 'M',
  [SENSOR_MODE_SEE_THROUGH]: 'W',
};

const mediaTracking = ({ config, continuous, printer }: PrintJobRecord): string => {
  // The order decides: a continuous medium has no gaps or marks to look for, so it wins over
  // sensor and offset.
  if (continuous) return 'N';
  // Some printers let the user choose the sensor, others say where the black mark is.
  if (printer.defaultConfig[SENSOR_MODE]) return sensors[config[SENSOR_MODE]] ?? 'A';
  const blackMarkOffset = dotSetting(config, BLACK_MARK_OFFSET);
  // Only an offset other than 0 tells that there is a black mark; 24 gives "M,24".
  if (blackMarkOffset !== 0) return `M,${blackMarkOffset}`;
  return printer.id.startsWith('HP-USB') ? 'W' : 'A';
};

/**
 * Matches anywhere in the name but heeds upper and lower case.
 */
const HEX_MODELS = /2824|2844|S4M|ZQ110|EM220/;

/** Some printers take pictures only as text. */
const takesHex = ({ printer }: PrintJobRecord): boolean =>
  HEX_MODELS.test(printer.name) || !!printer.manufacturer?.includes('Datamax-O`Neil');
