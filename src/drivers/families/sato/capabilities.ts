/*
 * Holds the settings that SATO printers offer and the byte sequences of their maintenance
 * commands. There are two sets of settings, one for printers that speak SATO's own language and
 * one for hybrids that take ZPL, both built on the same common part. Commands go out in a command
 * mode that "Arg" opens and "exit" closes.
 */
import type { Values } from '../../../lib/values';
import {
  ALL_SPEEDS,
  CMD_CALIBRATE_MEDIA_REFLECTIVE,
  CMD_CALIBRATE_MEDIA_SEE_THROUGH,
  CMD_POWER_ON_RESET,
  DARKNESS,
  DEFAULT_DARKNESS,
  DEFAULT_SPEED,
  JOB_HANDLES_COPIES,
  SENSOR_MODE,
  SENSOR_MODE_DEFAULT,
  SENSOR_MODE_REFLECTIVE,
  SENSOR_MODE_SEE_THROUGH,
  SPEED,
  SPEED_DEFAULT_INDEX,
  THERMAL_MODE,
  THERMAL_MODE_DEFAULT,
  THERMAL_MODE_DIRECT,
  THERMAL_MODE_TRANSFER,
} from '../../../model/constants';
import { joinBytes } from '../../raster';
import { ZPL_DARKNESS, ZPL_DEFAULT_DARKNESS } from '../zebra/zpl';

/**
 * Copies belong to the job itself: SATOCommon writes their number into its bytes.
 */
const common: Values = {
  tuneableX: true,
  tuneableY: true,
  [JOB_HANDLES_COPIES]: true,
  [SENSOR_MODE]: [SENSOR_MODE_DEFAULT, SENSOR_MODE_REFLECTIVE, SENSOR_MODE_SEE_THROUGH],
};

export const satoCapabilities: Values = {
  ...common,
  [THERMAL_MODE]: [THERMAL_MODE_DEFAULT, THERMAL_MODE_DIRECT, THERMAL_MODE_TRANSFER],
  [SPEED]: ['1', '2', '3', '4', '5'],
  [DEFAULT_SPEED]: '3',
  [DARKNESS]: ['1', '2', '3', '4'],
  [DEFAULT_DARKNESS]: '3',
};

/**
 * The three command flags stand only here, though satoCommands is handed to printers of both
 * kinds.
 */
export const wsHybridCapabilities: Values = {
  ...common,
  [THERMAL_MODE]: [THERMAL_MODE_DIRECT],
  [SPEED]: ALL_SPEEDS,
  [DEFAULT_SPEED]: ALL_SPEEDS[SPEED_DEFAULT_INDEX],
  [DARKNESS]: ZPL_DARKNESS,
  [DEFAULT_DARKNESS]: ZPL_DEFAULT_DARKNESS,
  [CMD_POWER_ON_RESET]: true,
  [CMD_CALIBRATE_MEDIA_SEE_THROUGH]: true,
  [CMD_CALIBRATE_MEDIA_REFLECTIVE]: true,
};

/** Every item after the first begins with two escapes. */
const commandMode = (...items: readonly string[]): string =>
  items.map((item) => `\x1b${item}\r\n`).join('\x1b');

/**
 * This gives ESC "Arg" CR LF, ESC ESC "info" CR LF, ESC ESC "exit" CR LF. The printer's answer is
 * read by hybridStatus.
 */
export const IDENTIFICATION_REQUEST = joinBytes(commandMode('Arg', 'info', 'exit'));

/**
 * The two calibrations differ only in the number after "sc", and each of the three commands
 * reboots before it leaves the mode.
 */
export const satoCommands: Readonly<Record<string, string>> = {
  [CMD_POWER_ON_RESET]: commandMode('Arg', 'resetcommand 0', 'reboot 3', 'exit'),
  [CMD_CALIBRATE_MEDIA_SEE_THROUGH]: commandMode('Arg', 'sc 2', 'reboot 3', 'exit'),
  [CMD_CALIBRATE_MEDIA_REFLECTIVE]: commandMode('Arg', 'sc 1', 'reboot 3', 'exit'),
};
