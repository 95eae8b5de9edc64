/*
 * Builds the application's single PrinterManager and wires the USB drivers, the system's printers
 * and network printers into it. The first call creates it and later calls return the same object.
 */
import { join } from 'node:path';
import { usbSources } from '../drivers/sources';
import { USBManager } from '../drivers/usb/manager';
import { PRINTER_SOURCE_USB } from '../model/constants';
import type { ManagedPrinters } from './groups';
import { PrinterManager } from './manager';
import { IPPClient } from './network/ippClient';
import { KnownPrinters } from './network/knownPrinters';
import { MockPrinter, type MockPrinterOptions } from './preview/mockPrinter';
import { Cups } from './system/cups';
import { SystemPrinters } from './system/systemPrinters';
import { WindowsPrinters } from './system/windows/windowsPrinters';

interface SetupOptions extends MockPrinterOptions {
  /** Where programs that print for us may keep data of their own. */
  readonly userDataPath: string;
  /** Where those programs stand, on Windows. */
  readonly programs?: string;
}

let manager: PrinterManager | null = null;

/** The application's one printer manager, made by the first call. */
export const setupManager = (options: SetupOptions): PrinterManager => {
  // Options of a later call are ignored, whatever they hold.
  if (manager) return manager;
  const { userDataPath: userData, programs = '' } = options;
  const transport = USBManager.getInstance();
  transport.noteLabels(join(userData, 'labelsUnderWay.json'));
  const usbPrinters: ManagedPrinters = { setting: PRINTER_SOURCE_USB, sources: usbSources, transport };
  // Windows prints through helper programs and so needs their folder and a place for data; macOS
  // and Linux share the Cups class.
  const system = process.platform === 'win32' ? new WindowsPrinters({ programs, userData }) : new Cups();
  const targets = [
    new SystemPrinters(system),
    new IPPClient(new KnownPrinters(join(userData, 'networkPrinters.json'))),
  ];
  // The same target objects go to the preview printer and to the manager, so both see one state of
  // them.
  manager = new PrinterManager(new MockPrinter({ ...options, targets }), [usbPrinters, ...targets]);
  return manager;
};
