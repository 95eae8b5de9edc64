import { placeholderElement } from '../images/placeholder';
import { twoColourPng } from '../images/twoColourPng';
import { BarcodeHelper } from './BarcodeHelper';
import type { RendererOptions } from './barcodeOptions';
import { storedEnlargementOf } from './halfSize';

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

const remember = (
  key: string,
  element: HTMLCanvasElement,
  options: RendererOptions,
  png?: string,
): HTMLCanvasElement => {
  rememberSource(element, storedEnlargementOf(options), png);
  drawn.set(key, element);
  let dots = 0;
  for (const [index, [oldKey, { width, height }]] of [...drawn].reverse().entries()) {
    dots += width * height;
    if (dots > MOST_DOTS && index >= ALWAYS_KEPT) drawn.delete(oldKey);
  }
  return element;
};

/** The picture never changes, and every step that can be undone asks for its PNG. */
const rememberSource = (element: HTMLCanvasElement, enlargement: number, png?: string): void => {
  let url = png;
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

// Workers draw the barcodes of the next label while the page draws this one: they take as long as all else together.

const helpers = [new BarcodeHelper(), new BarcodeHelper()];

/**
 * Resolves when `draw` has the barcodes at hand, or when the page does better to draw them itself. `withPngs` is for labels
 * that hold them as PNGs, as vectors do.
 */
export const drawAhead = async (barcodes: readonly RendererOptions[], withPngs = false): Promise<void> => {
  const wanted = new Map(barcodes.map((options) => [JSON.stringify(options), options]));
  // By their kinds, of which some take three times as long as others: each helper gets as many of each.
  const missing = [...wanted]
    .filter(([key]) => !drawn.has(key))
    .sort(([, one], [, other]) => one.bcid.localeCompare(other.bcid));
  // To wake a helper for a single barcode takes longer than it saves, unless that makes its PNG, too.
  const free = helpers
    .slice(0, Math.ceil(missing.length / (withPngs ? 1 : 2)))
    .filter(({ isBusy }) => !isBusy);
  await Promise.all(
    free.map((helper, turn) => {
      const share = missing.filter((_, index) => index % free.length === turn);
      return helper.draw({ barcodes: share.map(([, options]) => options), withPngs }, (answer) => {
        for (const [index, [key, options]] of share.entries()) {
          const drawing = answer[index];
          if (drawing && !drawn.has(key)) remember(key, elementOf(drawing.bitmap), options, drawing.png);
        }
      });
    }),
  );
};

const elementOf = (bitmap: ImageBitmap): HTMLCanvasElement => {
  const element = newCanvas(bitmap.width, bitmap.height);
  element.getContext('bitmaprenderer')?.transferFromImageBitmap(bitmap);
  return element;
};
