import { drawBarcode } from './barcodeDrawing';
import { loadLettersFont } from './barcodeFont';
import type { RendererOptions } from './barcodeOptions';

// Draws barcodes that the page will need soon, while the page does something else.

export type BarcodeTask = readonly RendererOptions[];

/** In the order of the task. Null for a barcode that can't be drawn: the page finds out why. */
export type BarcodeAnswer = readonly (ImageBitmap | null)[];

/** Of the barcode before: fifty megabytes of them would pile up. */
let memory = new ArrayBuffer(0);

const newPicture = (width: number, height: number): ImageData => {
  const bytes = width * height * 4;
  if (memory.byteLength < bytes) memory = new ArrayBuffer(bytes);
  return new ImageData(new Uint8ClampedArray(memory, 0, bytes).fill(0), width, height);
};

const draw = async (options: RendererOptions): Promise<ImageBitmap | null> => {
  try {
    // Takes the dots over at once: the next barcode may have their memory.
    return await createImageBitmap(drawBarcode(options, newPicture));
  } catch {
    return null;
  }
};

loadLettersFont();

addEventListener('message', async ({ data }: MessageEvent<BarcodeTask>) => {
  const answer: BarcodeAnswer = await Promise.all(data.map(draw));
  postMessage(answer, { transfer: answer.filter((bitmap) => bitmap !== null) });
});
