import type { PrinterSource, UsbTransport } from '../drivers/contract';
import type { PrinterSwitch } from '../model/printerGroups';

/** What the printer manager needs of each group of printers. */
export interface ManagedPrinters {
  /** Missing for those that are always there. */
  readonly setting?: PrinterSwitch;
  /** In the order in which their printers are listed. */
  readonly sources: readonly PrinterSource[];
  /** For printers that may stop responding. */
  readonly transport?: UsbTransport;
}
