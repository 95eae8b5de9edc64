/*
 * Gives the darkness choices and the raw command strings for TSPL printers, the latter keyed by
 * the constants of the commands.
 */
import {
  CMD_CALIBRATE_MEDIA_AUTO,
  CMD_CALIBRATE_MEDIA_REFLECTIVE,
  CMD_CALIBRATE_MEDIA_SEE_THROUGH,
  CMD_POWER_ON_RESET,
} from '../../../model/constants';

/**
 * The strings '0' to '15', not numbers.
 */
export const TSPL_DARKNESS: readonly string[] = Array.from({ length: 16 }, (_, darkness) => String(darkness));

export const tsplCommands: Readonly<Record<string, string>> = {
  [CMD_POWER_ON_RESET]: '\r\n~!E\r\n\x1b!R\r\n',
  [CMD_CALIBRATE_MEDIA_AUTO]: '\r\nAUTODETECT\r\n',
  [CMD_CALIBRATE_MEDIA_SEE_THROUGH]: '\r\nGAPDETECT\r\n',
  [CMD_CALIBRATE_MEDIA_REFLECTIVE]: '\r\nBLINEDETECT\r\n',
};
