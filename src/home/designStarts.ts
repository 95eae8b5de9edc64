import { FolderOpen, Grid3x3, Images, type LucideIcon, StickyNote } from 'lucide-react';
import { request } from '../messages/window/messages';
import { MOCK_MODE, MOCK_MODE_SAVE, MockPrinterId } from '../model/constants';
import type { HomePrinter } from './printers/homePrinters';
import type { PrinterDesk } from './printers/usePrinterDesk';

/** A way to begin, offered in the top bar and, while there are no designs, in the middle of Home. */
export interface DesignStart {
  readonly name: 'New Label' | 'New Page' | 'Batch' | 'Open';
  /** Its button while there are no designs. */
  readonly caption: string;
  readonly icon: LucideIcon;
  readonly variant: 'filled' | 'light' | 'outline';
  /** Heads the explanation in the top bar; without it the explanation is one line. */
  readonly title?: string;
  readonly explanation: string;
  /** The explanation beside the button, where it differs. */
  readonly sentence?: string;
  /** The new design prints on the default printer. */
  readonly usesDefault?: boolean;
  /** A page can be begun for the printer whose card is open. */
  readonly start: (desk: PrinterDesk, printer?: HomePrinter) => void;
}

export const labelStart: DesignStart = {
  name: 'New Label',
  caption: 'New Label',
  icon: StickyNote,
  variant: 'filled',
  title: 'New Label',
  explanation: 'Individual labels on a roll. Useful for thermal printers.',
  usesDefault: true,
  start: ({ newLabel }) => newLabel(),
};

export const pageStart: DesignStart = {
  name: 'New Page',
  caption: 'New Page',
  icon: Grid3x3,
  variant: 'light',
  title: 'New Page',
  explanation: 'Multi-label templates. Useful for inkjet/laser sheets and complex groupings of labels.',
  usesDefault: true,
  start: ({ newPage }, printer) => newPage(printer),
};

export const designStarts: readonly DesignStart[] = [
  labelStart,
  pageStart,
  {
    name: 'Batch',
    caption: 'Batch Job',
    icon: Images,
    variant: 'light',
    title: 'New Image Batch',
    explanation: 'Generate label images and save them to your computer.',
    start: () =>
      void request('newWindow', { printer: MockPrinterId, printerConfig: { [MOCK_MODE]: MOCK_MODE_SAVE } }),
  },
  {
    name: 'Open',
    caption: 'Open Design',
    icon: FolderOpen,
    variant: 'outline',
    explanation: 'Open Design Document (tqc)',
    sentence: 'Open a saved design.',
    start: () => void request('openDocumentDialog'),
  },
];
