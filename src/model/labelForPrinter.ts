import type { Values } from '../lib/values';
import {
  COLOR_MODE,
  COLOR_MODE_1C,
  COLOR_MODE_FULL,
  DARKNESS,
  DPI_MODE,
  MM_IN_INCHES,
  MOCK_IMAGE_QUALITY,
  MOCK_IMAGE_QUALITY_DEFAULT,
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_DEFAULT,
  MOCK_MODE_PRINT,
  MOCK_MODE_SAVE,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
  MockPrinterId,
  SPEED,
} from './constants';
import type { AppStateRecord, LabelConfigRecord, PrinterRecord } from './records';
import { sheetFromPrinterConfig } from './sheets';

// What a printer gets of a label. The design may have been made for another printer: it stays as it is.

export const isPreviewPrinter = (id: string): boolean => id.startsWith(MockPrinterId);

export const offersFullColor = ({ defaultConfig }: PrinterRecord): boolean =>
  defaultConfig[COLOR_MODE]?.includes(COLOR_MODE_FULL) ?? false;

/** Whether the label prints in more colours than its ink. */
export const isFullColor = ({ printerConfig }: LabelConfigRecord): boolean =>
  printerConfig[COLOR_MODE] === COLOR_MODE_FULL;

/** The same of what the window shows: a printer without colours has none for it either. */
export const printsColors = ({
  labelConfig,
  selectedPrinter,
}: Pick<AppStateRecord, 'labelConfig' | 'selectedPrinter'>): boolean =>
  isFullColor(labelConfig) && (selectedPrinter === null || offersFullColor(selectedPrinter));

/** The resolution at which a printer prints a design of the given one: the preview takes any. */
export const printedDpi = ({ id, dpi }: PrinterRecord, designDpi: number): number =>
  isPreviewPrinter(id) ? designDpi : dpi || designDpi;

/**
 * A label's settings as the printer prints them: in its resolution and colours, with those of its settings that it
 * knows, and on a page only where it can hold that. On a page each label has the size of its place.
 */
export const labelForPrinter = (label: LabelConfigRecord, printer: PrinterRecord): LabelConfigRecord => {
  const dpi = printedDpi(printer, label.dpi);
  const mode = printedMode(label, printer);
  const printerConfig = {
    ...settingsForPrinter(label.printerConfig, printer),
    ...(isPreviewPrinter(printer.id) && { [DPI_MODE]: dpi }),
    ...(!offersFullColor(printer) && { [COLOR_MODE]: COLOR_MODE_1C }),
    ...(mode !== (label.printerConfig[MOCK_MODE] ?? MOCK_MODE_DEFAULT) && { [MOCK_MODE]: mode }),
  };
  const userContinuous = label.userContinuous && printer.continuous !== false && !isOnPages(mode);
  return {
    ...label,
    dpi,
    printerConfig,
    userContinuous,
    marginBottomMeasure: marginForPrinter(label, printer),
  };
};

/** The margin below the last object of an endless label: the printer can't reach the strip where it cuts. */
export const marginForPrinter = (
  { metric, dpi, marginBottomMeasure }: LabelConfigRecord,
  printer: PrinterRecord,
): string | number => {
  const inches = printer.unprintable.bottom / (printedDpi(printer, dpi) || 1);
  const unprintable = metric ? inches * MM_IN_INCHES : inches;
  return unprintable > Number(marginBottomMeasure) ? unprintable : marginBottomMeasure;
};

/** Without the speed and darkness of other printers: 30 is dark for one, and nothing that the next one knows. */
export const settingsForPrinter = (settings: Values, { id, defaultConfig }: PrinterRecord): Values => {
  if (isPreviewPrinter(id)) return settings;
  const isKnown = (name: string) =>
    ((defaultConfig[name] ?? []) as readonly unknown[]).some(
      (value) => String(value) === String(settings[name]),
    );
  return Object.fromEntries(
    Object.entries(settings).filter(([name]) => (name !== SPEED && name !== DARKNESS) || isKnown(name)),
  );
};

export const isOnPages = (mode: unknown): boolean => mode === MOCK_MODE_SHEET || mode === MOCK_MODE_BATCH_PDF;

/** Whether each label or page becomes a file in the folder that the design names. */
export const isSavingFiles = (mode: unknown): boolean =>
  mode === MOCK_MODE_SAVE || mode === MOCK_MODE_BATCH_PDF;

/** In percent, as JPEG files have it. */
export const pictureQuality = (printerConfig: Values): number =>
  Number(printerConfig[MOCK_IMAGE_QUALITY]) || MOCK_IMAGE_QUALITY_DEFAULT;

/** How the printer puts labels on paper. Files come from the plain preview only. */
const printedMode = (label: LabelConfigRecord, printer: PrinterRecord): string => {
  const { metric, printerConfig } = label;
  const mode = printerConfig[MOCK_MODE] ?? MOCK_MODE_DEFAULT;
  const isPreview = isPreviewPrinter(printer.id);
  if (isSavingFiles(mode)) return isPreview && !printerConfig[MOCK_TARGET_PRINTER] ? mode : MOCK_MODE_DEFAULT;
  if (mode !== MOCK_MODE_SHEET || isPreview) return mode;
  const page = sheetFromPrinterConfig({ ...printerConfig, metric });
  return !page || canHold(printer, page) ? mode : MOCK_MODE_PRINT;
};

/** In inches, as the label leaves the printer. */
export const sizeOnPaper = ({ widthMeasure, heightMeasure, metric, rotate }: LabelConfigRecord) => {
  const inches = (measure: string) => Number(measure) / (metric ? MM_IN_INCHES : 1);
  const [width, height] = [inches(widthMeasure), inches(heightMeasure)];
  return rotate ? { width: height, height: width } : { width, height };
};

/** What no label printer is wide enough for, where it doesn't tell its width. */
const WIDEST_INCHES = 8;

/** How much a page may be larger than what the printer reports, which is rounded. */
const TOLERANCE_INCHES = 0.05;

/** Whether paper of that size, in inches, goes through the printer, as far as that tells. */
export const canHold = (
  { dpi, mediaWidthDots, mediaLengthDots, maxWidthBytes }: PrinterRecord,
  { width, height }: { readonly width: number; readonly height: number },
): boolean => {
  const inches = (dots: number | null) => (dots && dpi ? dots / dpi : Number.POSITIVE_INFINITY);
  const most = Math.min(inches(mediaWidthDots), inches(maxWidthBytes && maxWidthBytes * 8));
  return (
    width <= (Number.isFinite(most) ? most : WIDEST_INCHES) + TOLERANCE_INCHES &&
    height <= inches(mediaLengthDots) + TOLERANCE_INCHES
  );
};
