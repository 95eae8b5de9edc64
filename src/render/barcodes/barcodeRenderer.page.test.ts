/*
 * Runs the real renderer and its workers in a page and checks what `draw` hands back. One test
 * draws the same barcodes in the page and through `drawAhead` and compares dots and PNGs, with
 * spies that tell which side did the work. The other fills the store of drawings and sees which
 * elements come back as the same object.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { newBarcodeConfig, rendererOptions } from './barcodeOptions';
import { drawAhead, loadBarcodeRenderer } from './barcodeRenderer';
import { Barcodes } from './symbologies';

/**
 * Copies into a canvas of its own, since an element from a worker has a `bitmaprenderer` context
 * and gives no 2d one.
 */
const pixelsOf = (canvas: HTMLCanvasElement): Uint8ClampedArray => {
  const { width, height } = canvas;
  const copy = new OffscreenCanvas(width, height).getContext('2d')!;
  copy.drawImage(canvas, 0, 0);
  return copy.getImageData(0, 0, width, height).data;
};

test.each(['BARCODE_QRCODE', 'BARCODE_CODE128'])(
  '%s drawn ahead is the same to the dot, and so is its PNG',
  async (key) => {
    const renderer = await loadBarcodeRenderer();
    // Each worker draws two, the second one in the memory of the first.
    const barcodes = [1, 2, 3, 4].map((parcel) =>
      rendererOptions(newBarcodeConfig(Barcodes.get(key)!, '#000000', `PARCEL ${parcel}`)),
    );
    // What the renderer doesn't know makes it another barcode to the page.
    const here = barcodes.map((options) => renderer.draw({ ...options, note: 'here' }));
    const [dots, pngs] = [here.map(pixelsOf), here.map((element) => element.toDataURL())];
    // Spied on after the page has drawn its own four, so that the count is of canvases made for
    // the workers' answers alone.
    const create = vi.spyOn(document, 'createElement');
    const read = vi.spyOn(OffscreenCanvasRenderingContext2D.prototype, 'getImageData');
    onTestFinished(() => {
      vi.restoreAllMocks();
    });
    drawAhead(barcodes, true);
    // The workers load their library first.
    await vi.waitFor(() => expect(create).toHaveBeenCalledTimes(barcodes.length), 10_000);
    read.mockClear();
    const ahead = barcodes.map((options) => renderer.draw(options));
    expect(ahead.map((element) => element.toDataURL())).toEqual(pngs);
    // Still four: `draw` found each barcode under its key and made no canvas. No dots were read
    // either, so the PNGs came from the workers. `pixelsOf` reads dots itself and has to come
    // after this.
    expect(create).toHaveBeenCalledTimes(barcodes.length);
    expect(read).not.toHaveBeenCalled();
    expect(ahead.map(pixelsOf)).toEqual(dots);
  },
);

test('many small drawings are kept, and few large ones', async () => {
  const renderer = await loadBarcodeRenderer();
  const draw = (text: string, scale: number) =>
    renderer.draw(
      rendererOptions({ ...newBarcodeConfig(Barcodes.get('BARCODE_QRCODE')!, '#000000', text), scale }),
    );
  const small = Array.from({ length: 100 }, (_, index) => draw(`small ${index}`, 1));
  expect(draw('small 0', 1)).toBe(small[0]);
  const large = draw('large', 100);
  expect(draw('large', 100)).toBe(large);
  // Four newer ones put the first at index 4, behind the `ALWAYS_KEPT` ones, and together they
  // have more than `MOST_DOTS`.
  for (let index = 0; index < 4; index++) draw(`large ${index}`, 100);
  expect(draw('large', 100)).not.toBe(large);
});
