/*
 * Holds the GoDEX command strings and derives from a model's name what the printer offers. The
 * keys of the command table are also announced as capabilities, so a command added there is
 * offered for every model.
 */
import type { Values } from '../../../lib/values';
import {
  ALL_SPEEDS,
  CMD_CALIBRATE_MEDIA_AUTO,
  CMD_CALIBRATE_MEDIA_REFLECTIVE,
  CMD_CALIBRATE_MEDIA_SEE_THROUGH,
  CMD_POWER_ON_RESET,
  CUT_MODE,
  CUT_MODE_CUT_EACH,
  CUT_MODE_NONE,
  CUT_MODE_UNINSTALLED,
  DARKNESS,
  SPEED,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
  THERMAL_MODE_TRANSFER,
} from '../../../model/constants';
import type { GoDEXModel } from './model';

export const godexCommands: Readonly<Record<string, string>> = {
  [CMD_CALIBRATE_MEDIA_AUTO]: '\n^G2\n~S,SENSOR\n',
  [CMD_CALIBRATE_MEDIA_SEE_THROUGH]: '\n^G1\n~S,SENSOR\n',
  [CMD_CALIBRATE_MEDIA_REFLECTIVE]: '\n^G0\n~S,SENSOR\n',
  [CMD_POWER_ON_RESET]: '\n^Z\n',
};

/**
 * Tested from the start of the name and sensitive to case: RT230 and HD830 match, X500 doesn't.
 * Without a match the cut setting is missing altogether, not merely empty.
 */
const MODELS_WITH_CUTTER = /^(DT|RT[278]|G|B|ZX|EZ|HD8)/;

export const godexCapabilities = ({ name }: GoDEXModel): Values => ({
  tuneableX: true,
  tuneableY: true,
  stopPositionable: true,
  [THERMAL_MODE]: name.startsWith('DT')
    ? [THERMAL_MODE_DIRECT]
    : [THERMAL_MODE_DIRECT, THERMAL_MODE_TRANSFER],
  ...(MODELS_WITH_CUTTER.test(name) && {
    [CUT_MODE]: [CUT_MODE_UNINSTALLED, CUT_MODE_NONE, CUT_MODE_CUT_EACH],
  }),
  [DARKNESS]: Array.from({ length: 20 }, (_, darkness) => String(darkness)),
  [SPEED]: ALL_SPEEDS,
  ...Object.fromEntries(Object.keys(godexCommands).map((command) => [command, true])),
});
