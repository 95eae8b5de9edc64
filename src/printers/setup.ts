import { PrinterManager } from './manager';
import { MockPrinter, type MockPrinterOptions } from './preview/mockPrinter';

export interface SetupOptions extends MockPrinterOptions {
  /** Where programs that print for us may keep data of their own. */
  readonly userDataPath: string;
}

let manager: PrinterManager | null = null;

/** The application's one printer manager, made by the first call. */
export const setupManager = (options: SetupOptions): PrinterManager => {
  manager ??= new PrinterManager(new MockPrinter(options));
  return manager;
};
