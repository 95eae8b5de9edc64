/*
 * Supports the older Zebra models that take EPL2 instead of ZPL. A device is recognised by its
 * product id, which also gives its name and width, since its status reply isn't used. EplCommon
 * turns a job into one block of bytes, with the picture centred on the width that was looked up.
 */
import type { Values } from '../../../lib/values';
import {
  CMD_CALIBRATE_MEDIA_AUTO,
  CMD_CALIBRATE_MEDIA_REFLECTIVE,
  CMD_CALIBRATE_MEDIA_SEE_THROUGH,
  CMD_MEMORY_RESET,
  CMD_NETWORK_RESET,
  CMD_POWER_ON_RESET,
  JOB_HANDLES_COPIES,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
  THERMAL_MODE_TRANSFER,
} from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { checkWidth } from '../../headWidth';
import { isThermalDirect } from '../../jobSettings';
import { invertRaster, jobRaster, joinBytes } from '../../raster';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { VENDOR_ZEBRA } from './makers';
import type { ZebraStatus } from './status';

// Zebra's older models speak EPL2. Their reply to a status request says nothing that we use.

const models: Readonly<Record<number, readonly [name: string, widthDots: number]>> = {
  6: ['UPS LP2844', 831],
  9: ['LP 2844', 831],
  10: ['TLP 2844', 831],
  21: ['LP 2824', 447],
  22: ['TLP 2824', 447],
};

export const isEplDevice = ({ vid, pid }: UsbDeviceRecord): boolean =>
  vid === VENDOR_ZEBRA && Object.hasOwn(models, pid);

/**
 * Call this only for a device that isEplDevice accepts, as an unknown product id throws here. The
 * buffer size of 0 means that busyTest never finds such a printer busy.
 */
export const eplStatus = ({ pid }: UsbDeviceRecord): ZebraStatus => {
  const [name, printerWidthDots] = models[pid]!;
  return { model: `${name} EPL`, dpi: 203, cutter: false, bufferSize: 0, printerWidthDots };
};

/**
 * Copies are left to the printer: EplCommon sends the picture once and puts the number into the P
 * command.
 */
export const eplCapabilities: Values = {
  [JOB_HANDLES_COPIES]: true,
  [THERMAL_MODE]: [THERMAL_MODE_DIRECT, THERMAL_MODE_TRANSFER],
  [CMD_CALIBRATE_MEDIA_AUTO]: true,
  [CMD_POWER_ON_RESET]: true,
};

const CALIBRATE = '\nxa\n';

/**
 * The three ways of calibrating all send the same command.
 */
export const eplCommands: Readonly<Record<string, string>> = {
  [CMD_CALIBRATE_MEDIA_AUTO]: CALIBRATE,
  [CMD_CALIBRATE_MEDIA_REFLECTIVE]: CALIBRATE,
  [CMD_CALIBRATE_MEDIA_SEE_THROUGH]: CALIBRATE,
  [CMD_POWER_ON_RESET]: '\n^default\n^@\n',
  [CMD_NETWORK_RESET]: '\n\n',
  [CMD_MEMORY_RESET]: '\n\n',
};

/** The bytes of a job. The printer prints the dots whose bit is 0. */
export const EplCommon = (job: PrintJobRecord): Buffer => {
  const { config, copies, imageWidth, imageHeight, printer } = job;
  const { bytes, rowBytes } = invertRaster(jobRaster(job, { turned: true }));
  // The width in bytes can be a fraction, such as 447 / 8 = 55.875, and must not be rounded on its
  // way here, or the dots would no longer come out as 447.
  const printerWidth = (printer.maxWidthBytes ?? 0) * 8;
  // A picture of 10 dots on a printer of 447 starts at dot 218, the half being dropped.
  const left = Math.floor((printerWidth - imageWidth) / 2);
  // A width of 0 means that it isn't known, so there is nothing to check against.
  if (printerWidth > 0) checkWidth(job, { dpi: printer.dpi, headDots: printerWidth, left });
  // N clears the image buffer before GW draws. GW takes rowBytes * imageHeight raw bytes after its
  // last comma, so a wrong count would make the printer read commands as picture or the reverse.
  return joinBytes(
    `Q${imageHeight},24\nq${printerWidth}\nZT\nJF\nO${isThermalDirect(config) ? 'D' : ''}\nR${left},0\nf100\nN\n`,
    `GW0,0,${rowBytes},${imageHeight},`,
    bytes,
    `\nP${copies || 1}\n\n`,
  );
};
