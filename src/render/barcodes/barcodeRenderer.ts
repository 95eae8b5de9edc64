import { placeholderElement } from '../images/placeholder';
import type { RendererOptions } from './barcodeOptions';
import type { BarcodeAnswer, BarcodeTask } from './barcodeWorker';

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
  const [library, { loadLettersFont }, placeholder] = await Promise.all([
    import('bwip-js/browser'),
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
      const element = document.createElement('canvas');
      // The renderer writes its own fields into the options that it is given.
      library.toCanvas(element, { ...options, monochrome: false });
      return remember(key, element);
    },
  };
};

/** The last drawings, oldest first. A label printed in one colour is drawn black and back in every row. */
const drawn = new Map<string, HTMLCanvasElement>();
const MOST_DRAWN = 64;

const remember = (key: string, element: HTMLCanvasElement): HTMLCanvasElement => {
  rememberSource(element);
  drawn.set(key, element);
  if (drawn.size > MOST_DRAWN) drawn.delete(drawn.keys().next().value as string);
  return element;
};

/** The picture never changes, and every step that can be undone asks for its PNG. */
const rememberSource = (element: HTMLCanvasElement): void => {
  let url: string | undefined;
  element.toDataURL = () => {
    url ??= HTMLCanvasElement.prototype.toDataURL.call(element);
    return url;
  };
};

// A worker draws the barcodes of the next label while the page draws this one: they take longer than all texts.

let worker: Worker | undefined;
/** False until its first answer: loading it takes longer than drawing some labels in the page. */
let isWorkerQuick = false;
/** What the worker still draws, and what to call then. */
const asked = new Set<string>();
let finish = (): void => {};

/** Resolves when `draw` has the barcodes at hand, or when the page does better to draw them itself. */
export const drawAhead = async (barcodes: readonly RendererOptions[]): Promise<void> => {
  if (asked.size > 0) return;
  for (const options of barcodes) {
    const key = JSON.stringify(options);
    if (drawn.has(key) || asked.has(key)) continue;
    worker ??= startWorker();
    asked.add(key);
    const task: BarcodeTask = { key, options };
    worker.postMessage(task);
  }
  if (asked.size === 0 || !isWorkerQuick) return;
  await new Promise<void>((resolve) => {
    finish = resolve;
  });
};

const startWorker = (): Worker => {
  const started = new Worker(new URL('./barcodeWorker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data: { key, bitmap } }: MessageEvent<BarcodeAnswer>) => {
    isWorkerQuick = true;
    asked.delete(key);
    if (bitmap && !drawn.has(key)) remember(key, elementOf(bitmap));
    if (asked.size === 0) finish();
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
  const { width, height } = bitmap;
  const element = Object.assign(document.createElement('canvas'), { width, height });
  element.getContext('bitmaprenderer')?.transferFromImageBitmap(bitmap);
  return element;
};
