/*
 * Lists the USB devices with one vendor and product id as printers for continuous paper, and
 * prints on them. While listing, each device is asked for its status, and the reply becomes the
 * error text in the printer's record. A job takes a path of its own: BixolonCommon turns it into
 * bytes, which are written to the same device without asking for the status again.
 */
import { MM_IN_INCHES, THERMAL_MODE, THERMAL_MODE_DIRECT } from '../../../model/constants';
import { UnprintableAreaRecord } from '../../../model/records';
import type { SourcePrinter } from '../../contract';
import { familySource } from '../../familySource';
import { labelRests } from '../../labelRests';
import { joinBytes } from '../../raster';
import { type StatusBit, textsOfBits } from '../../statusBits';
import { findByVendorIdPromise, read, write } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { windowsBatches } from '../../usb/windowsBatches';
import { usbPrinter } from '../../usbPrinter';
import { BixolonCommon, DPI, UNPRINTABLE_SIDE } from './job';

const VENDOR_ID = 0x1504;
const PRODUCT_ID = 0x1d;
/**
 * 80 × 180 / 25.4 makes the media about 566.9 dots wide; the value is not rounded.
 */
const PAPER_MM = 80;
const STATUS_REQUEST = joinBytes('\x1da\x40');

export const BixolonSource = familySource({
  name: 'BIXOLON',
  idPrefixes: ['Bixolon-USB'],
  devices: async () => (await findByVendorIdPromise(VENDOR_ID)).filter(({ pid }) => pid === PRODUCT_ID),
  printersOf: async (device) => {
    // Both transfers are started before either is awaited, and a failure of either one rejects the
    // whole call.
    const [, reply] = await Promise.all([write(device, STATUS_REQUEST), read(device)]);
    // Without a set bit the joined text is empty and becomes null.
    return BixolonUsbPrinter(device, textsOfBits(reply, errors).join(', ') || null);
  },
});

const BixolonUsbPrinter = (device: UsbDeviceRecord, error: string | null): SourcePrinter =>
  usbPrinter({
    family: 'BixolonUsbPrinter',
    device,
    id: `Bixolon-USB-${device.serial}`,
    name: `${device.manufacturerName || 'Bixolon'} ${device.productName}`.replace(
      'Bixolon Bixolon',
      'Bixolon',
    ),
    dpi: DPI,
    mfg: 'Bixolon',
    prod: device.productName,
    record: {
      error,
      unprintable: UnprintableAreaRecord({ left: UNPRINTABLE_SIDE, right: UNPRINTABLE_SIDE }),
      continuous: true,
      mediaWidthDots: (PAPER_MM * DPI) / MM_IN_INCHES,
      defaultConfig: { [THERMAL_MODE]: [THERMAL_MODE_DIRECT], tuneableX: true },
    },
    printJob: (job) => write(device, BixolonCommon(job), { ...windowsBatches, rest: labelRests.escPos }),
  });

/**
 * Index of the reply byte, mask within it, and text: 0x0a in byte 2 gives 'Paper low, Paper out'.
 */
const errors: readonly StatusBit[] = [
  [0, 0x20, 'Cover open'],
  [2, 0x02, 'Paper low'],
  [2, 0x08, 'Paper out'],
];
