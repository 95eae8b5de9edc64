import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { DitherWithKind } from '../../lib/dither';
import { MOST_DOTS } from '../../lib/pictureSize';
import { DITHER_KIND_THRESHOLD, DitherKindMap } from '../../model/constants';
import { getWindowDpi } from '../../model/windowDpi';

/** Units of a PDF to the inch. */
const PDF_DPI = 72;
const DEFAULT_DPI = 203;
/** No browser draws more. */
const MOST_CANVAS_DOTS = 16_000 * 16_000;

/** The first page as a PNG picture in a data URI, at the label's dpi. */
export const pdfToImage = async (bytes: Uint8Array): Promise<string> =>
  withPdf(bytes, async (pdf) => {
    const canvas = document.createElement('canvas');
    await drawPage(pdf, 1, getWindowDpi() ?? DEFAULT_DPI, canvas, 'print');
    return canvas.toDataURL();
  });

/**
 * Each page as a picture of ink and paper: the next one is drawn when `use` has done with the one before. Ends at one
 * that can't be drawn.
 */
export const forEachPdfPage = (
  bytes: Uint8Array,
  dpi: number,
  use: (page: ImageData) => Promise<void>,
): Promise<void> =>
  withPdf(bytes, async (pdf) => {
    const canvas = document.createElement('canvas');
    for (let number = 1; number <= pdf.numPages; number++) {
      const context = await drawPage(pdf, number, dpi, canvas, 'any').catch((error: Error) => {
        throw new PageNotDrawn(`Page ${number} of ${pdf.numPages} can not be drawn: ${error.message}`);
      });
      const page = context.getImageData(0, 0, canvas.width, canvas.height);
      DitherWithKind(page, DitherKindMap.get(DITHER_KIND_THRESHOLD)!);
      await use(page);
    }
  });

export class PageNotDrawn extends Error {}

const codesOf = (word: string): readonly number[] => [...word].map((letter) => letter.charCodeAt(0));
const [STREAM, END, LINE_ENDS] = ['stream', 'end', '\r\n'].map(codesOf) as [number[], number[], number[]];

/** Whether the file ends in the middle of a picture or text, as half a download does: the reader fills it up in black. */
export const isPdfCutOff = (bytes: Uint8Array): boolean => {
  const isAt = (word: readonly number[], at: number) => word.every((letter, i) => bytes[at + i] === letter);
  for (let at = bytes.length - STREAM.length; at >= 0; at--) {
    if (!isAt(STREAM, at)) continue;
    if (isAt(END, at - END.length)) return false;
    if (LINE_ENDS.includes(bytes[at + STREAM.length]!)) return true;
  }
  return false;
};

const withPdf = async <T>(bytes: Uint8Array, read: (pdf: PDFDocumentProxy) => Promise<T>): Promise<T> => {
  const { openPdf } = await import('./pdfLibrary');
  const pdf = await openPdf(bytes);
  try {
    return await read(pdf);
  } finally {
    await pdf.loadingTask.destroy();
  }
};

const drawPage = async (
  pdf: PDFDocumentProxy,
  number: number,
  dpi: number,
  canvas: HTMLCanvasElement,
  intent: 'any' | 'print',
): Promise<CanvasRenderingContext2D> => {
  const page = await pdf.getPage(number);
  const size = page.getViewport({ scale: 1 });
  const mostDots = intent === 'print' ? MOST_DOTS : MOST_CANVAS_DOTS;
  const largest = Math.sqrt(mostDots / (size.width * size.height));
  const viewport = page.getViewport({ scale: Math.min(dpi / PDF_DPI, largest) });
  canvas.width = viewport.width;
  canvas.height = viewport.height;
  const context = canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
  await page.render({ canvas: null, canvasContext: context, viewport, intent }).promise;
  if (intent === 'any' && lacksPicture(page)) throw new Error('It holds a damaged picture.');
  return context;
};

/** The reader leaves out a picture that it can't decode, and says nothing. */
const lacksPicture = ({ objs, commonObjs }: PDFPageProxy): boolean =>
  [...objs, ...commonObjs].some(([id, data]) => data === null && id.includes('img_'));
