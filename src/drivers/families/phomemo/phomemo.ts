/*
 * Prints on Phomemo label printers through the shared TSPL helpers, with fixed darkness and speed.
 */
import { THERMAL_MODE, THERMAL_MODE_DIRECT } from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { dotSetting } from '../../jobSettings';
import { HEAD_DOTS, silentFamily, silentLabel } from '../tspl/silentFamily';

/** The picture is printed in the middle of the head. */
export const PhomemoCommon = (job: PrintJobRecord): Buffer => {
  // An odd remainder puts the extra dot on the left, and a positive tuneX lowers the offset. A
  // picture wider than the head would give a negative offset, hence the floor of 0 below.
  const left = Math.ceil((HEAD_DOTS - job.imageWidth) / 2) - dotSetting(job.config, 'tuneX');
  return silentLabel(job, { left: Math.max(0, left), darkness: '6', speed: '4' });
};

export const PhomemoSource = silentFamily({
  name: 'Phomemo',
  make: 'Phomemo',
  vendorId: 0x0fe6,
  modelOf: ({ pid, productName }) => (pid === 0x811e ? 'PM246' : productName),
  defaultConfig: { [THERMAL_MODE]: [THERMAL_MODE_DIRECT], tuneableX: true },
  processJobToBuffer: PhomemoCommon,
});
