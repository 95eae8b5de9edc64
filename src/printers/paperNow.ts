import { jobRaster, type Raster } from '../drivers/raster';
import { canHold, isPreviewPrinter } from '../model/labelForPrinter';
import type { PrinterRecord, PrintJobRecord } from '../model/records';

/**
 * Why a label can't come out whole on the paper that is in its printer now; null where it can. Whoever prints by hand has
 * read it before, unless the paper was changed since.
 */
export const paperFault = (job: PrintJobRecord, now: PrinterRecord): string | null => {
  const { isCommanded, printer: known, imageWidth, imageHeight } = job;
  const isKnown =
    known.mediaWidthDots === now.mediaWidthDots && known.mediaLengthDots === now.mediaLengthDots;
  if ((isKnown && !isCommanded) || isPreviewPrinter(now.id) || !now.dpi) return null;
  const holds = (width: number, height: number) =>
    canHold(now, { width: width / now.dpi, height: height / now.dpi });
  // A margin may be lost.
  if (holds(imageWidth, imageHeight) || holds(...inkSize(jobRaster(job)))) return null;
  return 'This label is larger than those in the printer now';
};

/** Width and height of what is printed, in dots; the width in steps of eight. */
const inkSize = ({ bytes, rowBytes, height }: Raster): [number, number] => {
  let [left, right, top, bottom] = [rowBytes, 0, height, 0];
  for (let at = bytes.findIndex(Boolean); at >= 0 && at < bytes.length; at++) {
    if (!bytes[at]) continue;
    const [row, column] = [Math.floor(at / rowBytes), at % rowBytes];
    left = Math.min(left, column);
    right = Math.max(right, column + 1);
    top = Math.min(top, row);
    bottom = row + 1;
  }
  return [Math.max(0, right - left) * 8, Math.max(0, bottom - top)];
};
