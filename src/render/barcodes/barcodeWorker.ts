import { drawingCanvas, render } from 'bwip-js/browser';
import { loadLettersFont } from './barcodeFont';
import type { RendererOptions } from './barcodeOptions';

// Draws barcodes that the page will need soon, while the page does something else.

export interface BarcodeTask {
  readonly key: string;
  readonly options: RendererOptions;
}

export interface BarcodeAnswer {
  readonly key: string;
  /** Null for a barcode that only the page can draw, or that can't be drawn: the page finds out why. */
  readonly bitmap: ImageBitmap | null;
}

const draw = async (options: RendererOptions): Promise<ImageBitmap | null> => {
  if (options.backgroundcolor) return null;
  let picture: ImageData | undefined;
  // Into plain memory: without a graphics card, each new drawing on a worker's canvas waits for the page.
  const drawing = {
    ...drawingCanvas(new OffscreenCanvas(1, 1)),
    image(width: number, height: number) {
      picture = new ImageData(width, height);
      return { buffer: picture.data, ispng: false };
    },
    end() {},
  };
  try {
    render({ ...options, monochrome: false }, drawing);
    return picture ? await createImageBitmap(picture) : null;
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
