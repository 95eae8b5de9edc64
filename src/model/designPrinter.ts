import { MOCK_MODE, MOCK_MODE_DEFAULT, MOCK_TARGET_PRINTER, MockPrinterId } from './constants';
import { canHold, isPreviewPrinter, sizeOnPaper } from './labelForPrinter';
import type {
  AppSavedRecord,
  AppStateRecord,
  DesignInFile,
  DesignPrinter,
  LabelConfigRecord,
  LastSave,
  PrinterRecord,
} from './records';

// Which printer a design prints on. Only its owner chooses that: printers come and go by themselves.

type Design = Pick<AppStateRecord, 'designPrinter' | 'labelConfig' | 'printers' | 'saved'>;

/**
 * The design's own printer; null while that isn't there. A design without one goes to the only label printer, and to the
 * preview where there are several. So does a saved one whose label that printer can't take as it is: it was made for
 * something else.
 */
export const printerOfDesign = ({
  designPrinter,
  labelConfig,
  printers,
  saved,
}: Design): PrinterRecord | null => {
  if (designPrinter?.id) return listedPrinter(designPrinter, printers);
  const only = onlyLabelPrinter(labelConfig, printers);
  const isTaken = only !== null && (!saved?.path || canHold(only, sizeOnPaper(labelConfig)));
  return isTaken ? only : (printers.find(({ id }) => id === MockPrinterId) ?? null);
};

export const printerOfFile = ({
  printerId,
  printerNickname,
  printerName,
}: AppSavedRecord): DesignPrinter => ({
  id: printerId,
  nickname: printerNickname,
  name: printerName,
});

export const layoutInFile = (saved: LastSave): DesignInFile => saved.inFile ?? saved;

/** A printer goes by its nickname first: the same name may stand for another device on another computer. */
export const listedPrinter = (
  { id, nickname }: DesignPrinter,
  printers: readonly PrinterRecord[],
): PrinterRecord | null =>
  (nickname && printers.find((printer) => printer.nickname === nickname)) ||
  (printers.find((printer) => printer.id === id) ?? null);

/** What people call the design's printer, which may not be there. */
export const nameOfDesignPrinter = ({ designPrinter }: Pick<Design, 'designPrinter'>): string =>
  designPrinter?.nickname || designPrinter?.name || designPrinter?.id || '';

/** What a person should know before he prints; null while the design's printer is there. */
export const standInNote = (design: Design): string | null => {
  if (!design.designPrinter?.id || printerOfDesign(design)) return null;
  const target = design.labelConfig.printerConfig[MOCK_TARGET_PRINTER] || 'Print Preview';
  return `${nameOfDesignPrinter(design)} is not connected. ${target} prints in its place.`;
};

/** The only label printer there is, unless the design makes pages or files. */
const onlyLabelPrinter = (
  labelConfig: LabelConfigRecord,
  printers: readonly PrinterRecord[],
): PrinterRecord | null => {
  const [only, ...more] = labelPrinters(printers);
  return only && more.length === 0 && makesLabels(labelConfig) ? only : null;
};

const labelPrinters = (printers: readonly PrinterRecord[]): readonly PrinterRecord[] =>
  printers.filter(({ id }) => !isPreviewPrinter(id));

/** Rather than pages, files, or documents for a printer that takes those. */
const makesLabels = ({ printerConfig }: LabelConfigRecord): boolean =>
  (printerConfig[MOCK_MODE] ?? MOCK_MODE_DEFAULT) === MOCK_MODE_DEFAULT &&
  !printerConfig[MOCK_TARGET_PRINTER];
