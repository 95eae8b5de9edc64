import { inkedPart, jobRaster } from '../drivers/raster';
import { canHold, isPreviewPrinter } from '../model/labelForPrinter';
import type { PrinterRecord, PrintJobRecord } from '../model/records';

/**
 * Why a label can't come out whole on the paper that is in its printer now; null where it can. Whoever prints by hand has
 * read it before, unless the paper was changed since. What is beside the print head, the printer's driver knows.
 */
export const paperFault = (job: PrintJobRecord, now: PrinterRecord): string | null => {
  const { isCommanded, printer: known, imageWidth, imageHeight } = job;
  const isKnown =
    known.mediaWidthDots === now.mediaWidthDots && known.mediaLengthDots === now.mediaLengthDots;
  const tellsPaper = now.dpi && (now.mediaWidthDots || now.mediaLengthDots);
  if ((isKnown && !isCommanded) || isPreviewPrinter(now.id) || !tellsPaper) return null;
  const holds = (width: number, height: number) =>
    canHold({ ...now, maxWidthBytes: null }, { width: width / now.dpi, height: height / now.dpi });
  if (holds(imageWidth, imageHeight)) return null;
  // A margin may be lost. A label begins at the paper's upper edge. Printers lay it at the left one, at the right one or in
  // the middle: as much must be blank on both sides as the paper lacks.
  const { left, right, bottom } = inkedPart(jobRaster(job));
  if (holds(Math.max(imageWidth - left, right), bottom)) return null;
  return 'This label is larger than the paper in the printer now. Please put in the right roll.';
};
