import type { Values } from '../../../lib/values';
import type { PrintJobRecord } from '../../../model/records';
import type { PrinterSource } from '../../contract';
import { familySource } from '../../familySource';
import { checkWidth } from '../../headWidth';
import { labelRests } from '../../labelRests';
import { jobRaster, type Raster, shiftRaster } from '../../raster';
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
        dpi: DPI,
        mfg: name,
        prod: device.productName,
        record: { defaultConfig },
        printJob: (job) => write(device, family.processJobToBuffer(job), { rest: labelRests.tspl }),
        commands,
      }),
  });
};

const DPI = 203;
export const HEAD_DOTS = 800;

/** The bytes of a row of the picture, as far as the print head reaches. */
export const silentRowBytes = ({ imageWidth }: PrintJobRecord): number =>
  Math.min(Math.ceil(imageWidth / 8), HEAD_DOTS / 8);

/** The picture with a half turn, moved within its rows. */
export const silentRaster = (
  job: PrintJobRecord,
  { shift = 0, tune = 0 }: Pick<SilentLabel, 'shift' | 'tune'> = {},
): Raster => {
  const left = HEAD_DOTS - job.imageWidth - shift - tune;
  checkWidth(job, { dpi: DPI, headDots: HEAD_DOTS, left, tune });
  return shiftRaster(jobRaster(job, { turned: true }), shift, silentRowBytes(job));
};

interface SilentLabel {
  /** Blank dots before the rows. */
  readonly left?: number;
  /** How far the picture moves within its rows, and how much of that the user has moved it. */
  readonly shift?: number;
  readonly tune?: number;
  readonly darkness: string;
  readonly speed: string;
}

/** The bytes of one label, as Phomemo and Rollo printers take it. */
export const silentLabel = (job: PrintJobRecord, label: SilentLabel): Buffer => {
  const { left = 0, darkness, speed } = label;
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
  return tsplJob(commands, silentRaster(job, label));
};
