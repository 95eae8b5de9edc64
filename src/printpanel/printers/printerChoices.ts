import type { Values } from '../../lib/values';
import { MOCK_TARGET_PRINTER } from '../../model/constants';
import { isPreviewPrinter } from '../../model/labelForPrinter';
import {
  groupOfKind,
  kindOfTarget,
  PDFDisplayName,
  type PrinterKind,
  printerGroups,
} from '../../model/printerGroups';
import type { AppStateRecord, PrinterRecord } from '../../model/records';
import { readSupplies, type Supply } from './supplies';

/** A printer behind the preview printer: a system printer by its queue's name, a network printer by its address. */
export interface TargetPrinter {
  readonly id: string;
  readonly name: string;
  readonly defaultConfig?: Values;
}

export interface PrinterChoice {
  readonly kind: PrinterKind;
  /** Null is the preview printer without a printer behind it. */
  readonly id: string | null;
  readonly text: string;
  /** The USB printer. */
  readonly printer?: PrinterRecord;
}

/** The system and network printers that the preview printer can hand its pages to. */
export const targetPrinters = (printers: readonly PrinterRecord[]): readonly TargetPrinter[] =>
  printers.find(({ id }) => isPreviewPrinter(id))?.defaultConfig[MOCK_TARGET_PRINTER] ?? [];

/** All that a design can print on, in the order of the list. */
export const printerChoices = (printers: readonly PrinterRecord[]): readonly PrinterChoice[] => {
  const choices: readonly PrinterChoice[] = [
    { kind: 'preview', id: null, text: PDFDisplayName },
    ...printers
      .filter(({ id }) => !isPreviewPrinter(id))
      .map((printer): PrinterChoice => {
        const { id, name, nickname } = printer;
        return { kind: 'usb', id, text: nickname || name, printer };
      }),
    ...targetPrinters(printers).map(({ id, name }) => ({ kind: kindOfTarget(id), id, text: name })),
  ];
  return printerGroups.flatMap(({ kind }) => choices.filter((choice) => choice.kind === kind));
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
  const isPreview = isPreviewPrinter(selectedPrinter?.id ?? '');
  return {
    isPreview,
    usbId: isPreview ? null : (selectedPrinter?.id ?? null),
    targetId: isPreview ? labelConfig.printerConfig[MOCK_TARGET_PRINTER] || null : null,
  };
};

export const isChosen = ({ kind, id }: PrinterChoice, { isPreview, usbId, targetId }: PrinterSelection) =>
  kind === 'usb' ? id === usbId : isPreview && id === targetId;

/** The supplies of the printer behind the preview printer. */
export const suppliesOf = (
  printers: readonly PrinterRecord[],
  { targetId }: PrinterSelection,
): readonly Supply[] =>
  readSupplies(targetPrinters(printers).find(({ id }) => id === targetId)?.defaultConfig?.inkLevels);

/** The text of the closed list. A design's printer that isn't found still is the one that it prints on. */
export const chosenPrinterText = (choices: readonly PrinterChoice[], selection: PrinterSelection): string => {
  const chosen = choices.find((choice) => isChosen(choice, selection));
  if (chosen) return chosen.text || groupOfKind(chosen.kind).unnamed;
  const { targetId } = selection;
  if (targetId === null) return PDFDisplayName;
  const kind = kindOfTarget(targetId);
  return kind === 'system' ? targetId : groupOfKind(kind).unnamed;
};

export const kindOfSelection = ({ isPreview, targetId }: PrinterSelection): PrinterKind => {
  if (!isPreview) return 'usb';
  return targetId === null ? 'preview' : kindOfTarget(targetId);
};

/** The name by which print commands of other programs address the selected printer. */
export const commandNameOf = ({ isPreview, usbId, targetId }: PrinterSelection): string => {
  if (!isPreview) return usbId ?? '';
  return targetId === null ? 'Preview' : `System-${targetId}`;
};
