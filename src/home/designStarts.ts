import { FolderOpen, Images, type LucideIcon, StickyNote } from 'lucide-react';
import { request } from '../messages/window/messages';
import { MOCK_MODE, MOCK_MODE_PRINT, MOCK_MODE_SAVE, MockPrinterId } from '../model/constants';

/** A way to begin, offered in the top bar and, while there are no designs, in the middle of Home. */
export interface DesignStart {
  readonly name: 'New Label' | 'Batch' | 'Open';
  /** Its button while there are no designs. */
  readonly caption: string;
  readonly icon: LucideIcon;
  readonly variant: 'filled' | 'light' | 'outline';
  /** Heads the explanation in the top bar; without it the explanation is one line. */
  readonly title?: string;
  readonly explanation: string;
  /** The explanation beside the button, where it differs. */
  readonly sentence?: string;
  readonly start: () => void;
}

const newDesign = (mode: string) => () =>
  void request('newWindow', { printer: MockPrinterId, printerConfig: { [MOCK_MODE]: mode } });

export const designStarts: readonly DesignStart[] = [
  {
    name: 'New Label',
    caption: 'New Label',
    icon: StickyNote,
    variant: 'filled',
    title: 'New Label',
    explanation: 'Individual labels on a roll. Useful for thermal printers.',
    start: newDesign(MOCK_MODE_PRINT),
  },
  {
    name: 'Batch',
    caption: 'Batch Job',
    icon: Images,
    variant: 'light',
    title: 'New Image Batch',
    explanation: 'Generate label images and save them to your computer.',
    start: newDesign(MOCK_MODE_SAVE),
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
