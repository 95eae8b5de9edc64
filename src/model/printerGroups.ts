import type { Values } from '../lib/values';
import {
  MOCK_MODE,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
  MockPrinterId,
  PRINTER_SOURCE_NETWORK_IPP,
  PRINTER_SOURCE_SYSTEM,
  PRINTER_SOURCE_USB,
  USE_PRINTER_ORIENTATION,
} from './constants';

export type PrinterKind = 'preview' | 'usb' | 'system' | 'network';

export type PrinterSwitch =
  typeof PRINTER_SOURCE_USB | typeof PRINTER_SOURCE_SYSTEM | typeof PRINTER_SOURCE_NETWORK_IPP;

/** Printers of one kind: they stand together in every list, and one setting switches them. */
export interface PrinterGroup {
  readonly kind: PrinterKind;
  /** The preview printer has none: it is always there. */
  readonly setting?: PrinterSwitch;
  /** Heads its printers in a list. */
  readonly title?: string;
  /** Stands for a printer without a name. */
  readonly unnamed: string;
  readonly about: string;
}

export const PDFDisplayName = 'Print Preview';

/** In the order of every list. */
export const printerGroups: readonly PrinterGroup[] = [
  {
    kind: 'preview',
    unnamed: PDFDisplayName,
    about:
      'Create PDFs and images for printing on any printer. Useful for previewing labels before printing.',
  },
  {
    kind: 'usb',
    setting: PRINTER_SOURCE_USB,
    title: 'USB Printers',
    unnamed: 'Unknown USB Printer',
    about: 'Connected via USB without system printer driver.',
  },
  {
    kind: 'system',
    setting: PRINTER_SOURCE_SYSTEM,
    title: 'System Printers',
    unnamed: 'Unknown System Printer',
    about: 'This printer uses a printer driver and system print queue.',
  },
  {
    kind: 'network',
    setting: PRINTER_SOURCE_NETWORK_IPP,
    title: 'Network Printers',
    unnamed: 'Unknown Network Printer',
    about: 'Discovered and available on your computer network.',
  },
];

export const printerSwitches = printerGroups.flatMap(({ setting }) => setting ?? []);

export const groupOfKind = (kind: PrinterKind): PrinterGroup =>
  printerGroups.find((group) => group.kind === kind)!;

/** Whether a printer behind the preview printer is a system printer, known by its queue's name, or has an address. */
export const kindOfTarget = (id: string): PrinterKind => (id.includes('://') ? 'network' : 'system');

/** Whether the printer behind the preview printer is to turn a turned label itself. It can't on a page of many. */
export const printerTurnsLabels = (printerConfig: Values): boolean =>
  Boolean(printerConfig[MOCK_TARGET_PRINTER] && printerConfig[USE_PRINTER_ORIENTATION]) &&
  printerConfig[MOCK_MODE] !== MOCK_MODE_SHEET;

/** Before the id of a printer behind the preview printer, where only one id is given; alone it means the preview. */
export const TARGET_ADDRESS = `___${MockPrinterId}___`;
