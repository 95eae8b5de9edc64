import type { OnWait, PrinterSource, UsbTransport } from '../drivers/contract';
import type { Values } from '../lib/values';
import type { PrinterKind, PrinterSwitch } from '../model/printerGroups';

/** What the printer manager needs of each group of printers. */
export interface ManagedPrinters {
  /** Missing for those that are always there. */
  readonly setting?: PrinterSwitch;
  /** In the order in which their printers are listed. */
  readonly sources: readonly PrinterSource[];
  /** For printers that may stop responding. */
  readonly transport?: UsbTransport;
  /** Told with each switch, and once at the start. */
  onSwitch?(isOn: boolean): void;
}

/** Printers behind the preview printer: they print its finished documents. */
export interface TargetPrinters extends ManagedPrinters {
  readonly kind: PrinterKind;
  /** As they were found last. */
  list(): readonly TargetPrinter[];
  /** Resolves when the printer, or the system for it, has taken the whole document. */
  print(id: string, document: FinishedDocument): Promise<void>;
  readonly drivers?: PrinterDrivers;
}

/** What Windows tells of its printers' drivers. */
export interface PrinterDrivers {
  /** The present settings of a driver as base64 text; null when it has none. */
  getPrinterSettings(printerName: string): Promise<string | null>;
  listPapers(printerName: string): Promise<readonly WindowsPaper[]>;
}

/** A paper that a driver knows by its number. */
export interface WindowsPaper {
  readonly id: number;
  readonly width: number;
  readonly height: number;
  readonly unit: string;
  readonly name: string;
}

export interface TargetPrinter {
  readonly id: string;
  readonly name: string;
  /** Tells it from others with the same name; the id does it without one. */
  readonly ownName?: string;
  readonly defaultConfig?: Values;
}

export interface FinishedDocument {
  /** Of the PDF file. */
  readonly path: string;
  readonly copies: number;
  /** Of a page, in inches. */
  readonly width: number;
  readonly height: number;
  readonly isPortrait: boolean;
  /** The settings of the print. */
  readonly config: Values;
  /** Aborted when the user cancels the print. */
  readonly signal: AbortSignal;
  /** Told why the document waits, and null when it no longer does. */
  readonly onWait?: OnWait;
  /** Told when the system has taken the document and doesn't print it. */
  readonly onTrouble?: (text: string) => void;
}
