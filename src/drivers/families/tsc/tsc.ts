/*
 * Finds TSC and xPrinter devices by their USB vendor ids, asks each for its status and describes
 * it as a printer with its settings and commands. The resolution learned at look-up stays with the
 * printer and is used for each job, which TSCCommon turns into bytes before they are written to
 * the device.
 */
import {
  CMD_CALIBRATE_MEDIA_AUTO,
  CMD_CALIBRATE_MEDIA_REFLECTIVE,
  CMD_CALIBRATE_MEDIA_SEE_THROUGH,
  CUT_MODE,
  CUT_MODE_CUT_EACH,
  CUT_MODE_NONE,
  CUT_MODE_UNINSTALLED,
  DARKNESS,
  DEFAULT_DARKNESS,
  DEFAULT_SPEED,
  SPEED,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
  THERMAL_MODE_TRANSFER,
} from '../../../model/constants';
import type { SourcePrinter } from '../../contract';
import { familySource } from '../../familySource';
import { labelRests } from '../../labelRests';
import { findByVendorIdsPromise, write } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { usbPrinter } from '../../usbPrinter';
import { TSC_DEFAULT_DARKNESS, TSC_DEFAULT_SPEED, TSCCommon } from './job';
import { statusPromise, type TscStatus } from './status';

const TSC_VENDOR_ID = 0x1203;
const XPRINTER_VENDOR_ID = 0x1fc9;

export const TSCSource = familySource({
  name: 'TSC',
  idPrefixes: ['xPrinter', 'TSC'],
  devices: () => findByVendorIdsPromise([TSC_VENDOR_ID, XPRINTER_VENDOR_ID]),
  // TSCUsbPrinter is a constant set further down, so this callback may run only after the module
  // has loaded.
  printersOf: async (device) => TSCUsbPrinter(device, await statusPromise(device)),
});

const TSCUsbPrinter = (device: UsbDeviceRecord, status: TscStatus): SourcePrinter => {
  // This serial is the one the printer answered with, or its USB serial if that answer was empty;
  // the printer's id is built from it.
  const { dpi, error, serial } = status;
  const isXPrinter = device.vid === XPRINTER_VENDOR_ID;
  const mfg = isXPrinter ? 'xPrinter' : 'TSC';
  // What an xPrinter reports as its model means nothing to its owner.
  const model = isXPrinter ? productStringXPrinter(device.pid) : status.model;
  // A model that already names its make would double it: TSC TE200 gives TSC TSC TE200, which is
  // cut back to TSC TE200.
  const name = `${mfg} ${model}`.replace('TSC TSC', 'TSC').replace('\u0409', '');
  // The order matters, as TSCCommon takes the first mode when a job names none. Names with TTP get
  // transfer first, so their labels turn the ribbon on by default.
  const modes = [THERMAL_MODE_DIRECT, THERMAL_MODE_TRANSFER];
  return usbPrinter({
    family: 'TSCUsbPrinter',
    device,
    id: `${mfg}-USB-${serial}`,
    name,
    dpi,
    mfg,
    prod: device.productName,
    record: {
      error,
      defaultConfig: {
        tuneableX: true,
        tuneableY: true,
        stopPositionable: true,
        [THERMAL_MODE]: name.toUpperCase().includes('TTP') ? modes.toReversed() : modes,
        [SPEED]: ['1', '2', '3', '4', '5', '6', '8', '10', '12'],
        [DEFAULT_SPEED]: TSC_DEFAULT_SPEED,
        [DARKNESS]: Array.from({ length: 31 }, (_, darkness) => darkness),
        [DEFAULT_DARKNESS]: TSC_DEFAULT_DARKNESS,
        [CMD_CALIBRATE_MEDIA_AUTO]: true,
        [CMD_CALIBRATE_MEDIA_REFLECTIVE]: true,
        [CMD_CALIBRATE_MEDIA_SEE_THROUGH]: true,
        [CUT_MODE]: [CUT_MODE_UNINSTALLED, CUT_MODE_NONE, CUT_MODE_CUT_EACH],
      },
    },
    printJob: (job) => write(device, TSCCommon(job, dpi), { rest: labelRests.tspl }),
    commands,
  });
};

/**
 * Any other product id gives the plain name xPrinter Printer.
 */
const productStringXPrinter = (pid: number): string => (pid === 0x2016 ? 'XP-370B' : 'Printer');

/**
 * The keys match the three calibration flags in defaultConfig; a new flag there needs its command
 * here.
 */
const commands = {
  [CMD_CALIBRATE_MEDIA_AUTO]: '\nAUTODETECT\n',
  [CMD_CALIBRATE_MEDIA_SEE_THROUGH]: '\nGAPDETECT\n',
  [CMD_CALIBRATE_MEDIA_REFLECTIVE]: '\nBLINEDETECT\n',
};
