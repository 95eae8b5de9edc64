import { toCanvas } from 'bwip-js/browser';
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

const draw = (options: RendererOptions): ImageBitmap | null => {
  try {
    const canvas = new OffscreenCanvas(1, 1);
    toCanvas(canvas, { ...options, monochrome: false });
    return canvas.transferToImageBitmap();
  } catch {
    return null;
  }
};

addEventListener('message', ({ data: { key, options } }: MessageEvent<BarcodeTask>) => {
  const bitmap = draw(options);
  const answer: BarcodeAnswer = { key, bitmap };
  postMessage(answer, { transfer: bitmap ? [bitmap] : [] });
});
