/*
 * Prints on Rollo label printers through the shared TSPL helpers. RolloCommon works out the shift,
 * darkness and speed of a job, and silentLabel makes the bytes from them.
 */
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
import { TSPL_DARKNESS } from '../tspl/capabilities';
import { silentFamily, silentLabel, silentRowBytes } from '../tspl/silentFamily';

/**
 * Used for the offered defaults and for jobs without a setting of their own, so the two must stay
 * the same.
 */
const FAMILY_DARKNESS = '6';
const FAMILY_SPEED = '4';

/** The turned picture ends at the last dot of the row. */
export const RolloCommon = (job: PrintJobRecord): Buffer => {
  const { config, imageWidth } = job;
  const tune = dotSetting(config, 'tuneX');
  // With rows of 13 bytes, a picture 100 dots wide and a tuneX of 3, the shift is 104 - 100 - 3 =
  // 1 dot.
  return silentLabel(job, {
    shift: silentRowBytes(job) * 8 - imageWidth - tune,
    tune,
    darkness: numberSetting(config, DARKNESS, FAMILY_DARKNESS),
    speed: numberSetting(config, SPEED, FAMILY_SPEED),
  });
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
