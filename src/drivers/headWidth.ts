import { MM_IN_INCHES } from '../model/constants';
import type { PrintJobRecord } from '../model/records';
import { Unprintable } from './contract';
import { inkedPart, jobRaster } from './raster';

/** How a label lies on a print head, in dots. */
interface OnHead {
  readonly dpi: number;
  readonly headDots: number;
  /** Where the label begins on the head. */
  readonly left?: number;
  /** How far the user has moved it from there. */
  readonly tune?: number;
  /** How much of the label's edges the head needn't reach. */
  readonly edgeMm?: number;
}

/** What the edges of labels may lose: a frame around one that is a little wider than the head still prints. */
const EDGE_MM = 2.2;
/** Carriers' pages are made for paper: nobody can make them narrower. */
const EDGE_OF_PAGE_MM = 5;

/**
 * Fails when the head is too narrow for what is on the label. Somebody who moves a label sees what that takes away, and
 * may move onto the head what was beside it.
 */
export const checkWidth = (job: PrintJobRecord, label: OnHead): void => {
  const isPage = job.labelSize === null;
  const { dpi, headDots, left = 0, tune = 0, edgeMm = isPage ? EDGE_OF_PAGE_MM : EDGE_MM } = label;
  if ((!isPage && isTold(job)) || (left >= 0 && left + job.imageWidth <= headDots)) return;
  const ink = inkedPart(jobRaster(job));
  const edge = Math.round((edgeMm * dpi) / MM_IN_INCHES);
  const isCutAt = (at: number) => at + ink.left < -edge || at + ink.right > headDots + edge;
  if (!isCutAt(left) || !isCutAt(left + tune)) return;
  const inches = headDots / dpi;
  const most = `${Math.floor(inches * MM_IN_INCHES)} mm (${inches.toFixed(2)} inches)`;
  throw new Unprintable(
    `This printer prints ${most} across, and the label has more beside that. Please make it narrower, or turn it on the Label tab.`,
  );
};

/** Of printers that tell their width, the window says beforehand what they leave out. No program reads that. */
const isTold = ({ isCommanded, printer }: PrintJobRecord): boolean =>
  !isCommanded && Boolean(printer.maxWidthBytes);
