import { type PrintCommandRecord, PrinterRecord, type PrintJobRecord } from '../model/records';
import { ConnectionLost, NothingSent, type SourcePrinter } from './contract';
import { withPrinterDefaults } from './jobSettings';
import { joinBytes } from './raster';
import { write, writesTakenBy } from './usb/access';
import type { UsbDeviceRecord } from './usb/deviceRecord';
import { DeviceFailure } from './usb/protocol';
import { WorkerFailure } from './usb/workerClient';

interface UsbPrinterOptions
  extends Pick<SourcePrinter, 'id' | 'name' | 'dpi' | 'mfg' | 'prod' | 'isBusy' | 'errorFor'> {
  /** Names the family in logs. */
  readonly family: string;
  readonly device: UsbDeviceRecord;
  /** What the printer's record holds beside id, name and dpi. */
  readonly record: Partial<PrinterRecord>;
  printJob(job: PrintJobRecord): Promise<unknown>;
  /** What the printer is sent for each command that it knows. */
  readonly commands?: Readonly<Record<string, string>>;
}

/** Nobody but us knows of the processes behind a printer. */
const inWords = (error: Error): never => {
  if (error instanceof WorkerFailure)
    throw new ConnectionLost('The connection to the printer was interrupted', { cause: error });
  throw error;
};

/** A printer object made of what its family knows of it. */
export const usbPrinter = (options: UsbPrinterOptions): SourcePrinter => {
  const { family, device, record, commands, ...printer } = options;
  const { id, name, dpi, isBusy } = printer;
  const command = async ({ command }: PrintCommandRecord): Promise<null> => {
    if (!commands || !Object.hasOwn(commands, command)) throw new Error('unknown command');
    await write(device, joinBytes(commands[command]!));
    return null;
  };
  const printJob = async (job: PrintJobRecord): Promise<unknown> => {
    const before = writesTakenBy(device);
    try {
      return await options.printJob(withPrinterDefaults(job));
    } catch (error) {
      // Some families write a label in several parts.
      const isGone = error instanceof DeviceFailure && error.fault === 'gone';
      if (isGone && writesTakenBy(device) === before) throw new NothingSent(error.message, { cause: error });
      return inWords(error as Error);
    }
  };
  const found = {
    ...printer,
    ...(isBusy && { isBusy: (job: PrintJobRecord) => isBusy(withPrinterDefaults(job)) }),
    printJob,
    nativeDevice: device,
    toString: () => `${family} ${name} (${id})`,
    toRecord: () => PrinterRecord({ id, name, dpi, ...record }),
    ...(commands && { command }),
  };
  return found;
};
