import { DYMO_IGNORE_UNPRINTABLE_AREA, MM_IN_INCHES, MOCK_MODE, MOCK_MODE_SHEET } from './constants';
import { canHold, isPreviewPrinter, labelForPrinter, sizeOnPaper } from './labelForPrinter';
import type { LabelConfigRecord, PrinterRecord, UnprintableAreaRecord } from './records';

// What a printer leaves out of a label.

/** Strips along the edges of a label as it stands in its window, in inches. */
export type Strips = UnprintableAreaRecord;

/** The strips that the printer doesn't reach: the edges of the paper, and what lies beside its head. */
export const unreachedStrips = (label: LabelConfigRecord, printer: PrinterRecord): Strips => {
  const { dpi, unprintable, headDots } = printer;
  if (isPreviewPrinter(printer.id) || !dpi) return { top: 0, right: 0, bottom: 0, left: 0 };
  const besideHead = headDots ? sizeOnPaper(label).width - headDots / dpi : 0;
  const up = label.printerConfig[DYMO_IGNORE_UNPRINTABLE_AREA] === true ? 0 : unprintable.top / dpi;
  const right = Math.max(unprintable.right / dpi, besideHead);
  const [down, left] = [unprintable.bottom / dpi, unprintable.left / dpi];
  // The left side of a turned label leaves the printer first.
  const strips = label.rotate
    ? { top: right, right: down, bottom: left, left: up }
    : { top: up, right, bottom: down, left };
  return label.rotate180
    ? { top: strips.bottom, right: strips.left, bottom: strips.top, left: strips.right }
    : strips;
};

/** As much is taken for none: the edge of a dot. */
const TOLERANCE_INCHES = 0.005;

/**
 * What a label printer leaves out of a label or page, in words; null where all of it prints. `blank`: how far what prints
 * stays off the label's edges, where that is known.
 */
export const misfitOf = (
  label: LabelConfigRecord,
  printer: PrinterRecord,
  blank: Strips | null = null,
): string | null => {
  if (isPreviewPrinter(printer.id)) return null;
  if (label.printerConfig[MOCK_MODE] === MOCK_MODE_SHEET)
    return labelForPrinter(label, printer).printerConfig[MOCK_MODE] === MOCK_MODE_SHEET
      ? null
      : 'This page is too large for the printer. Each label prints by itself.';
  if (!canHold(printer, sizeOnPaper(label)))
    return 'This label is larger than those in the printer. What lies beside them does not print.';
  if (isAcrossHead(label, printer))
    return 'This label is too wide for the printer. Change its direction on the Label tab.';
  const unreached = unreachedStrips(label, printer);
  const sides = (['top', 'right', 'bottom', 'left'] as const).filter(
    (side) => blank && blank[side] < unreached[side] - TOLERANCE_INCHES,
  );
  if (sides.length === 0) return null;
  const widthOf = (inches: number) =>
    label.metric ? `${Math.round(inches * MM_IN_INCHES)} mm` : `${inches.toFixed(1)} inches`;
  const strips = sides.map((side) => `${side} ${widthOf(unreached[side])}`).join(' and the ');
  const remedy = DYMO_IGNORE_UNPRINTABLE_AREA in printer.defaultConfig ? ', or use "Ignore DYMO Margin"' : '';
  return `This printer does not reach the ${strips} of the label. Move what lies there${remedy}.`;
};

/** How wide the widest paper is that a printer takes, in widths of its head. */
const WIDEST_PAPER = 1.1;

/** Address labels are made lying, and leave their printer with the short side first. */
export const isAcrossHead = (label: LabelConfigRecord, { headDots, dpi }: PrinterRecord): boolean => {
  const { width, height } = sizeOnPaper(label);
  const head = (headDots ?? 0) / dpi;
  return height <= head && head * WIDEST_PAPER < width;
};
