import type { Values } from '../../../lib/values';
import type { PrintJobRecord } from '../../../model/records';
import type { PrinterSource } from '../../contract';
import { familySource } from '../../contract/familySource';
import { labelRests } from '../../labelRests';
import { jobRaster, shiftRaster } from '../../raster';
import { findByVendorIdPromise, write } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { usbPrinter } from '../../usbPrinter';
import { tsplJob } from './job';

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
        printJob: (job) => write(device, family.processJobToBuffer(job), { rest: labelRests.tspl }),
        commands,
      }),
  });
};

const MOST_ROW_BYTES = 100;

/** The bytes of a row of the picture, as far as the print head reaches. */
export const silentRowBytes = ({ imageWidth }: PrintJobRecord): number =>
  Math.min(Math.ceil(imageWidth / 8), MOST_ROW_BYTES);

interface SilentLabel {
  /** Blank dots before the rows. */
  readonly left?: number;
  /** How far the picture moves within its rows. */
  readonly shift?: number;
  readonly darkness: string;
  readonly speed: string;
}

/** The bytes of one label, as Phomemo and Rollo printers take it. */
export const silentLabel = (job: PrintJobRecord, label: SilentLabel): Buffer => {
  const { left = 0, shift = 0, darkness, speed } = label;
  const rowBytes = silentRowBytes(job);
  const commands = [
    `SIZE ${rowBytes * 8} dot,${job.imageHeight} dot`,
    `REFERENCE ${left},0`,
    'DIRECTION 0,0',
    'GAP 3 mm,0 mm',
    'OFFSET 0 mm',
    `DENSITY ${darkness}`,
    `SPEED ${speed}`,
    'SETC AUTODOTTED OFF',
    'SETC PAUSEKEY ON',
    'SETC WATERMARK OFF',
    'CLS',
  ];
  return tsplJob(commands, shiftRaster(jobRaster(job, { turned: true }), shift, rowBytes));
};
