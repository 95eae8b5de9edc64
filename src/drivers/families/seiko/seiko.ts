/*
 * Finds Seiko label printers by their USB vendor ID and makes a printer of each device that takes
 * the status request. The product ID decides the resolution, which in turn sets the blank strip at
 * the top and the layout of the job.
 */
import { THERMAL_MODE, THERMAL_MODE_DIRECT } from '../../../model/constants';
import { UnprintableAreaRecord } from '../../../model/records';
import type { SourcePrinter } from '../../contract';
import { familySource } from '../../familySource';
import { labelRests } from '../../labelRests';
import { findByVendorIdPromise, read, write } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { usbPrinter } from '../../usbPrinter';
import { blankRows, SeikoProcessJobToBuffer } from './job';

const VENDOR_ID = 0x0619;
const SLP_620 = 0x125;
const SLP_650 = 0x126;
const STATUS_REQUEST = Buffer.from([0x01]);

export const SeikoSource = familySource({
  name: 'SII',
  idPrefixes: ['Seiko-USB'],
  devices: () => findByVendorIdPromise(VENDOR_ID),
  // The reply is dropped, so no error state reaches the record. A write or read that rejects still
  // makes the lookup of this device fail.
  printersOf: async (device) => {
    // Whatever it answers, it is there.
    await Promise.all([write(device, STATUS_REQUEST), read(device)]);
    return SeikoUsbPrinter(device);
  },
});

const SeikoUsbPrinter = (device: UsbDeviceRecord): SourcePrinter => {
  const { pid, productName, serial } = device;
  // Any product ID but that of the SLP 650 counts as 203 dpi, where blankRows gives 32 rows; at
  // 300 dpi it gives 48.
  const dpi = pid === SLP_650 ? 300 : 203;
  return usbPrinter({
    family: 'SeikoUsbPrinter',
    device,
    id: `Seiko-USB-${serial}`,
    name: `SII ${productName || modelForPid(pid)}`,
    dpi,
    mfg: 'SII',
    prod: productName,
    record: {
      unprintable: UnprintableAreaRecord({ top: blankRows(dpi) }),
      defaultConfig: { [THERMAL_MODE]: [THERMAL_MODE_DIRECT], tuneableX: true },
    },
    printJob: (job) => write(device, SeikoProcessJobToBuffer(job, dpi), { rest: labelRests.seiko }),
  });
};

const modelForPid = (pid: number): string => {
  if (pid === SLP_620) return 'SLP 620';
  return pid === SLP_650 ? 'SLP 650' : 'Printer';
};
