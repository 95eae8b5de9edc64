import { placeholderElement } from '../images/placeholder';
import { twoColourPng } from '../images/twoColourPng';
import type { RendererOptions } from './barcodeOptions';
import type { BarcodeAnswer, BarcodeTask } from './barcodeWorker';
import { enlargementOf, isHalfSize } from './halfSize';

// Draws barcodes as canvas elements, which the canvas library takes as they are: no detour through a PNG.

/** The renderer and the picture of a failure, both loaded: what follows runs at once, so drawings end in order. */
export interface BarcodeRenderer {
  /** Throws the renderer's failure. */
  draw(options: RendererOptions): HTMLCanvasElement;
  readonly placeholder: HTMLImageElement;
}

let renderer: Promise<BarcodeRenderer> | undefined;

/** A megabyte of code, loaded with the first barcode. */
export const loadBarcodeRenderer = (): Promise<BarcodeRenderer> => {
  renderer ??= load().catch((error) => {
    renderer = undefined;
    throw error;
  });
  return renderer;
};

const load = async (): Promise<BarcodeRenderer> => {
  const [{ drawBarcode }, { loadLettersFont }, placeholder] = await Promise.all([
    import('./barcodeDrawing'),
    import('./barcodeFont'),
    placeholderElement(),
  ]);
  loadLettersFont();
  return {
    placeholder,
    draw(options) {
      const key = JSON.stringify(options);
      const known = drawn.get(key);
      if (known) {
        drawn.delete(key);
        drawn.set(key, known);
        return known;
      }
      const picture = drawBarcode(options);
      const element = newCanvas(picture.width, picture.height);
      element.getContext('2d', { willReadFrequently: true })?.putImageData(picture, 0, 0);
      return remember(key, element, options);
    },
  };
};

const newCanvas = (width: number, height: number): HTMLCanvasElement =>
  Object.assign(document.createElement('canvas'), { width, height });

/** The last drawings, oldest first. A label printed in one colour is drawn black and back in every row. */
const drawn = new Map<string, HTMLCanvasElement>();
/** How many dots they have together; those of one label and the next stay whatever their size. */
const MOST_DOTS = 4_000_000;
const ALWAYS_KEPT = 4;

const remember = (key: string, element: HTMLCanvasElement, options: RendererOptions): HTMLCanvasElement => {
  rememberSource(element, enlargementOf(options) * (isHalfSize(options) ? 2 : 1));
  drawn.set(key, element);
  let dots = 0;
  for (const [index, [oldKey, { width, height }]] of [...drawn].reverse().entries()) {
    dots += width * height;
    if (dots > MOST_DOTS && index >= ALWAYS_KEPT) drawn.delete(oldKey);
  }
  return element;
};

/**
 * The picture never changes, and every step that can be undone asks for its PNG. Designs hold one that was drawn smaller
 * with all the dots that its size says.
 */
const rememberSource = (element: HTMLCanvasElement, enlargement: number): void => {
  let url: string | undefined;
  element.toDataURL = () => {
    url ??=
      twoColourPng(pixelsOf(element), enlargement) ?? HTMLCanvasElement.prototype.toDataURL.call(element);
    return url;
  };
};

/** One for all: the browser would keep those of a hundred labels. */
let reader: OffscreenCanvasRenderingContext2D | undefined;

const pixelsOf = (element: HTMLCanvasElement): ImageData => {
  const { width, height } = element;
  reader ??= new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
  // This clears it, too.
  Object.assign(reader.canvas, { width, height });
  reader.drawImage(element, 0, 0);
  return reader.getImageData(0, 0, width, height);
};

// A worker draws the barcodes of the next label while the page draws this one: they take as long as all else together.

let worker: Worker | undefined;
/** False until the first answer: loading the worker takes longer than drawing some labels in the page. */
let isWorkerQuick = false;
/** What the worker still draws, and what to call then. */
const asked = new Map<string, RendererOptions>();
let finish = (): void => {};

/** Resolves when `draw` has the barcodes at hand, or when the page does better to draw them itself. */
export const drawAhead = async (barcodes: readonly RendererOptions[]): Promise<void> => {
  if (asked.size > 0) return;
  for (const options of barcodes) {
    const key = JSON.stringify(options);
    if (!drawn.has(key)) asked.set(key, options);
  }
  if (asked.size === 0) return;
  worker ??= startWorker();
  // Together: to wake the other side for each of them would take the page as long as its texts.
  worker.postMessage([...asked.values()] satisfies BarcodeTask);
  if (!isWorkerQuick) return;
  await new Promise<void>((resolve) => {
    finish = resolve;
  });
};

const startWorker = (): Worker => {
  const started = new Worker(new URL('./barcodeWorker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data: bitmaps }: MessageEvent<BarcodeAnswer>) => {
    isWorkerQuick = true;
    for (const [index, [key, options]] of [...asked].entries()) {
      const bitmap = bitmaps[index];
      if (bitmap && !drawn.has(key)) remember(key, elementOf(bitmap), options);
    }
    asked.clear();
    finish();
  };
  // Without it the page draws everything: what was asked stays asked.
  started.onerror = (event) => {
    event.preventDefault();
    console.warn(`barcodeWorker: ${event.message}`);
    finish();
  };
  return started;
};

const elementOf = (bitmap: ImageBitmap): HTMLCanvasElement => {
  const element = newCanvas(bitmap.width, bitmap.height);
  element.getContext('bitmaprenderer')?.transferFromImageBitmap(bitmap);
  return element;
};
