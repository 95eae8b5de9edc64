import type { Values } from '../../lib/values';
import { MOCK_TARGET_PRINTER, MockPrinterId } from '../../model/constants';
import type { AppStateRecord, PrinterRecord } from '../../model/records';

export const PDFDisplayName = 'Print Preview';

/** A printer behind the preview printer: a system printer by its queue's name, a network printer by its address. */
export interface TargetPrinter {
  readonly id: string;
  readonly name: string;
  readonly defaultConfig?: Values;
}

export type PrinterKind = 'preview' | 'usb' | 'system' | 'network';

export interface PrinterChoice {
  readonly kind: PrinterKind;
  /** Null is the preview printer without a printer behind it. */
  readonly id: string | null;
  readonly text: string;
  /** The USB printer. */
  readonly printer?: PrinterRecord;
}

export const isNetworkTarget = (id: string): boolean => id.includes('://');

/** The system and network printers that the preview printer can hand its pages to. */
export const targetPrinters = (printers: readonly PrinterRecord[]): readonly TargetPrinter[] =>
  printers.find(({ id }) => id === MockPrinterId)?.defaultConfig[MOCK_TARGET_PRINTER] ?? [];

/** All that a design can print on, in the order of the list. */
export const printerChoices = (printers: readonly PrinterRecord[]): readonly PrinterChoice[] => {
  const targets = targetPrinters(printers).map(
    ({ id, name }): PrinterChoice => ({ kind: isNetworkTarget(id) ? 'network' : 'system', id, text: name }),
  );
  const usb = printers.filter(({ id }) => id !== MockPrinterId);
  return [
    { kind: 'preview', id: null, text: PDFDisplayName },
    ...usb.map(
      (printer): PrinterChoice => ({
        kind: 'usb',
        id: printer.id,
        text: printer.nickname || printer.name,
        printer,
      }),
    ),
    ...targets.filter(({ kind }) => kind === 'system'),
    ...targets.filter(({ kind }) => kind === 'network'),
  ];
};

/** What the design prints on now. */
export interface PrinterSelection {
  /** The selected printer is the preview printer. */
  readonly isPreview: boolean;
  readonly usbId: string | null;
  /** The printer behind the preview printer; a design keeps it while a USB printer is selected. */
  readonly targetId: string | null;
}

export const printerSelection = ({
  selectedPrinter,
  labelConfig,
}: Pick<AppStateRecord, 'selectedPrinter' | 'labelConfig'>): PrinterSelection => {
  const isPreview = selectedPrinter?.id === MockPrinterId;
  return {
    isPreview,
    usbId: isPreview ? null : (selectedPrinter?.id ?? null),
    targetId: isPreview ? labelConfig.printerConfig[MOCK_TARGET_PRINTER] || null : null,
  };
};

export const isChosen = ({ kind, id }: PrinterChoice, { isPreview, usbId, targetId }: PrinterSelection) =>
  kind === 'usb' ? id === usbId : isPreview && id === targetId;

const unknownNames: Readonly<Record<PrinterKind, string>> = {
  preview: PDFDisplayName,
  usb: 'Unknown USB Printer',
  system: 'Unknown System Printer',
  network: 'Unknown Network Printer',
};

/** The text of the closed list. */
export const chosenPrinterText = (choices: readonly PrinterChoice[], selection: PrinterSelection): string => {
  const chosen = choices.find((choice) => isChosen(choice, selection));
  return chosen ? chosen.text || unknownNames[chosen.kind] : PDFDisplayName;
};

/** The name by which print commands of other programs address the selected printer. */
export const commandNameOf = ({ isPreview, usbId, targetId }: PrinterSelection): string => {
  if (!isPreview) return usbId ?? '';
  return targetId === null ? 'Preview' : `System-${targetId}`;
};
