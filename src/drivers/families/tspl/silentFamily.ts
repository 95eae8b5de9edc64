import type { Values } from '../../../lib/values';
import type { PrintJobRecord } from '../../../model/records';
import type { PrinterSource } from '../../contract';
import { familySource } from '../../contract/familySource';
import { findByVendorIdPromise, write } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { usbPrinter } from '../../usbPrinter';

/** What one make of printers adds to what all silent ones share. */
interface SilentFamily {
  readonly name: string;
  /** The make as it stands in ids and in the names that printers give themselves. */
  readonly make: string;
  readonly vendorId: number;
  readonly defaultConfig: Values;
  modelOf?(device: UsbDeviceRecord): string;
  processJobToBuffer(job: PrintJobRecord): Buffer;
  readonly commands?: Readonly<Record<string, string>>;
}

/** Printers of 203 dpi that are never asked for their status: while they are attached, they are ready. */
export const silentFamily = (family: SilentFamily): PrinterSource => {
  const { name, make, vendorId, defaultConfig, commands } = family;
  return familySource({
    name,
    idPrefixes: [`${make}-USB`],
    devices: () => findByVendorIdPromise(vendorId),
    printersOf: async (device) =>
      usbPrinter({
        family: `${make}UsbPrinter`,
        device,
        id: `${make}-USB-${device.serial}`,
        name: `${name} ${family.modelOf?.(device) ?? device.productName}`
          .replace(` ${make} Printer`, '')
          .replace('\u0409 \u0409', name)
          .replace('\u0409', ''),
        dpi: 203,
        mfg: name,
        prod: device.productName,
        record: { defaultConfig },
        printJob: (job) => write(device, family.processJobToBuffer(job)),
        commands,
      }),
  });
};

const MOST_ROW_BYTES = 100;

/** The bytes of a row of the picture, as far as the print head reaches. */
export const silentRowBytes = ({ imageWidth }: PrintJobRecord): number =>
  Math.min(Math.ceil(imageWidth / 8), MOST_ROW_BYTES);
