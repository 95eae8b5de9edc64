/*
 * Finds the attached Argox devices, asks each for its status and makes a printer of device and
 * answer. The search, its time limit and the look-up by id come from familySource. A job is turned
 * into bytes as a whole and then written to the same device.
 */
import { THERMAL_MODE, THERMAL_MODE_DIRECT, THERMAL_MODE_TRANSFER } from '../../../model/constants';
import type { SourcePrinter } from '../../contract';
import { familySource } from '../../familySource';
import { labelRests } from '../../labelRests';
import { findByVendorIdPromise, read, write } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { usbPrinter } from '../../usbPrinter';
import { ArgoxProcessJobToBuffer } from './job';
import { type ArgoxStatus, argoxStatus, STATUS_REQUEST } from './status';

const VENDOR_ID = 0x1664;

export const ArgoxSource = familySource({
  name: 'Argox',
  idPrefixes: ['Argox-USB'],
  devices: () => findByVendorIdPromise(VENDOR_ID),
  // When the status request fails, this rejects and familySource logs the error and leaves out
  // just this device.
  printersOf: async (device) => ArgoxUsbPrinter(device, await statusPromise(device)),
});

const statusPromise = async (device: UsbDeviceRecord): Promise<ArgoxStatus> => {
  // Nothing else may reach the device between the two.
  const [, reply] = await Promise.all([write(device, STATUS_REQUEST), read(device)]);
  return argoxStatus(device.productName, reply);
};

/**
 * The id must begin with the prefix given in idPrefixes and is built from the serial, so it stays
 * the same in every search. A product name that itself begins with "ARGOX" does not get the
 * maker's name twice.
 */
const ArgoxUsbPrinter = (device: UsbDeviceRecord, { model, dpi, error }: ArgoxStatus): SourcePrinter =>
  usbPrinter({
    family: 'ArgoxUsbPrinter',
    device,
    id: `Argox-USB-${device.serial}`,
    name: `Argox ${model}`.replace('Argox ARGOX', 'Argox'),
    dpi,
    mfg: 'Argox',
    prod: device.productName,
    record: {
      error,
      defaultConfig: {
        tuneableX: true,
        tuneableY: true,
        [THERMAL_MODE]: [THERMAL_MODE_DIRECT, THERMAL_MODE_TRANSFER],
      },
    },
    printJob: (job) => write(device, ArgoxProcessJobToBuffer(job), { rest: labelRests.epl }),
  });
