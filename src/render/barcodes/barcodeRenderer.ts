import { placeholderElement } from '../images/placeholder';
import type { RendererOptions } from './barcodeOptions';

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
  const [library, placeholder] = await Promise.all([import('bwip-js/browser'), placeholderElement()]);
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
      rememberSource(element);
      drawn.set(key, element);
      if (drawn.size > MOST_DRAWN) drawn.delete(drawn.keys().next().value as string);
      return element;
    },
  };
};

/** The last drawings, oldest first. A label printed in one colour is drawn black and back in every row. */
const drawn = new Map<string, HTMLCanvasElement>();
const MOST_DRAWN = 64;

/** The picture never changes, and every step that can be undone asks for its PNG. */
const rememberSource = (element: HTMLCanvasElement): void => {
  let url: string | undefined;
  element.toDataURL = () => {
    url ??= HTMLCanvasElement.prototype.toDataURL.call(element);
    return url;
  };
};
