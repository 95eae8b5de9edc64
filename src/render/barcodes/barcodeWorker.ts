import { drawBarcode } from './barcodeDrawing';
import { loadLettersFont } from './barcodeFont';
import type { RendererOptions } from './barcodeOptions';

// Draws barcodes that the page will need soon, while the page does something else.

export type BarcodeTask = readonly RendererOptions[];

/** In the order of the task. Null for a barcode that can't be drawn: the page finds out why. */
export type BarcodeAnswer = readonly (ImageBitmap | null)[];

const draw = async (options: RendererOptions): Promise<ImageBitmap | null> => {
  try {
    return await createImageBitmap(drawBarcode(options));
  } catch {
    return null;
  }
};

loadLettersFont();

addEventListener('message', async ({ data }: MessageEvent<BarcodeTask>) => {
  const answer: BarcodeAnswer = await Promise.all(data.map(draw));
  postMessage(answer, { transfer: answer.filter((bitmap) => bitmap !== null) });
});
