import { base64OfBytes } from '../images/base64';
import { twoColourPng } from '../images/twoColourPng';
import { drawBarcode } from './barcodeDrawing';
import { loadLettersFont } from './barcodeFont';
import type { RendererOptions } from './barcodeOptions';
import { storedEnlargementOf } from './halfSize';

// Draws barcodes that the page will need soon, while the page does something else.

export interface BarcodeTask {
  readonly barcodes: readonly RendererOptions[];
  /** Whether the page will ask for their PNGs, too. */
  readonly withPngs: boolean;
}

interface DrawnBarcode {
  readonly bitmap: ImageBitmap;
  /** Its address, where it was asked for. */
  readonly png: string | undefined;
}

/** In the order of the task. Null for a barcode that can't be drawn: the page finds out why. */
export type BarcodeAnswer = readonly (DrawnBarcode | null)[];

/** Of the barcode before: fifty megabytes of them would pile up. */
let memory = new ArrayBuffer(0);

const newPicture = (width: number, height: number): ImageData => {
  const bytes = width * height * 4;
  if (memory.byteLength < bytes) memory = new ArrayBuffer(bytes);
  return new ImageData(new Uint8ClampedArray(memory, 0, bytes).fill(0), width, height);
};

/** One for all, as in the page. */
const canvas = new OffscreenCanvas(1, 1);
const context = canvas.getContext('2d', { willReadFrequently: true })!;

/** The same to the byte as the page's own. */
const pngOf = async (picture: ImageData, options: RendererOptions): Promise<string> => {
  const png = twoColourPng(picture, storedEnlargementOf(options));
  if (png) return png;
  Object.assign(canvas, { width: picture.width, height: picture.height });
  context.putImageData(picture, 0, 0);
  const file = await canvas.convertToBlob();
  return `data:image/png;base64,${base64OfBytes(new Uint8Array(await file.arrayBuffer()))}`;
};

const draw = async (options: RendererOptions, withPng: boolean): Promise<DrawnBarcode | null> => {
  try {
    const picture = drawBarcode(options, newPicture);
    // Both take the dots over at once: the next barcode may have their memory.
    const [bitmap, png] = await Promise.all([
      createImageBitmap(picture),
      withPng ? pngOf(picture, options) : undefined,
    ]);
    return { bitmap, png };
  } catch {
    return null;
  }
};

loadLettersFont();

addEventListener('message', async ({ data: { barcodes, withPngs } }: MessageEvent<BarcodeTask>) => {
  const answer: BarcodeAnswer = await Promise.all(barcodes.map((options) => draw(options, withPngs)));
  postMessage(answer, { transfer: answer.flatMap((drawn) => drawn?.bitmap ?? []) });
});
