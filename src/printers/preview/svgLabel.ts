import { remapCjkTspans } from './cjkText';
import type { FontResolver } from './fonts';
import { warnOnce } from './warnOnce';

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** Draws a label's SVG into the box, which is in points. Its texts stay texts. */
export const drawSvgLabel = async (
  document: PDFKit.PDFDocument,
  svg: string,
  { x, y, width, height }: Box,
  fonts: FontResolver,
): Promise<void> => {
  const { default: SVGtoPDF } = await import('svg-to-pdfkit');
  SVGtoPDF(document as never, remapCjkTspans(svg), x, y, {
    width,
    height,
    // Any value makes the label fill the box instead of keeping its own size.
    preserveAspectRatio: 'xMidYMid meet',
    fontCallback: fonts.fontCallback as never,
    warningCallback: (warning) => warnOnce(`SVGtoPDF warning:${warning}`),
  });
};
