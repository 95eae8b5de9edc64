import { drawBarcode } from './barcodeDrawing';
import { loadLettersFont } from './barcodeFont';
import type { RendererOptions } from './barcodeOptions';

// Draws barcodes that the page will need soon, while the page does something else.

export interface BarcodeTask {
  readonly key: string;
  readonly options: RendererOptions;
}

export interface BarcodeAnswer {
  readonly key: string;
  /** Null for a barcode that can't be drawn: the page finds out why. */
  readonly bitmap: ImageBitmap | null;
}

const draw = async (options: RendererOptions): Promise<ImageBitmap | null> => {
  try {
    return await createImageBitmap(drawBarcode(options));
  } catch {
    return null;
  }
};

loadLettersFont();

addEventListener('message', async ({ data: { key, options } }: MessageEvent<BarcodeTask>) => {
  const bitmap = await draw(options);
  const answer: BarcodeAnswer = { key, bitmap };
  postMessage(answer, { transfer: bitmap ? [bitmap] : [] });
});
