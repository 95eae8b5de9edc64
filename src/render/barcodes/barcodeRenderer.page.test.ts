import { expect, onTestFinished, test, vi } from 'vitest';
import { newBarcodeConfig, rendererOptions } from './barcodeOptions';
import { drawAhead, loadBarcodeRenderer } from './barcodeRenderer';
import { Barcodes } from './symbologies';

const pixelsOf = (canvas: HTMLCanvasElement): Uint8ClampedArray => {
  const { width, height } = canvas;
  const copy = new OffscreenCanvas(width, height).getContext('2d')!;
  copy.drawImage(canvas, 0, 0);
  return copy.getImageData(0, 0, width, height).data;
};

test.each(['BARCODE_QRCODE', 'BARCODE_CODE128'])('%s drawn ahead is the same to the dot', async (key) => {
  const renderer = await loadBarcodeRenderer();
  const options = rendererOptions(newBarcodeConfig(Barcodes.get(key)!, '#000000', 'PARCEL 1'));
  // What the renderer doesn't know makes it another barcode to the page.
  const here = pixelsOf(renderer.draw({ ...options, note: 'here' }));
  const create = vi.spyOn(document, 'createElement');
  onTestFinished(() => create.mockRestore());
  // The second one is drawn in the memory of the first.
  drawAhead([options, { ...options, text: 'PARCEL 2' }]);
  // The worker loads its library first.
  await vi.waitFor(() => expect(create).toHaveBeenCalled(), 10_000);
  create.mockClear();
  const ahead = renderer.draw(options);
  expect(create).not.toHaveBeenCalled();
  expect(pixelsOf(ahead)).toEqual(here);
});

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
  for (let index = 0; index < 4; index++) draw(`large ${index}`, 100);
  expect(draw('large', 100)).not.toBe(large);
});
