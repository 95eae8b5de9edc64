/*
 * Checks drawBarcode against bwip-js itself: the same options go to toCanvas and to drawBarcode,
 * and both results must agree in size and in each colour value. It needs a browser, whose canvases
 * hold the dots.
 */
import { toCanvas } from 'bwip-js/browser';
import { expect, test } from 'vitest';
import { drawBarcode } from './barcodeDrawing';
import { newBarcodeConfig, type RendererOptions, rendererOptions } from './barcodeOptions';
import { DOT_A_MODULE, enlargementOf, HALF_SIZE, isHalfSize } from './halfSize';
import { Barcodes } from './symbologies';

/** A canvas rounds the colours of dots that are partly transparent. */
const onCanvas = (
  width: number,
  height: number,
  draw: (canvas: OffscreenCanvasRenderingContext2D) => void,
) => {
  const canvas = new OffscreenCanvas(width, height).getContext('2d')!;
  canvas.imageSmoothingEnabled = false;
  draw(canvas);
  return canvas.getImageData(0, 0, width, height).data;
};

const isSame = (options: RendererOptions): boolean => {
  const element = document.createElement('canvas');
  toCanvas(element, { ...options, monochrome: false });
  const drawn = drawBarcode(options);
  const { width, height } = drawn;
  // The renderer draws a barcode of half size with each dot twice.
  const step = enlargementOf(options) * (isHalfSize(options) ? 2 : 1);
  // Compared first, because drawImage below stretches the element to the given size and would hide
  // a difference. At an enlargement of 3 and half size, step is 6, so 20 dots here need 120 there.
  if (element.width !== step * width || element.height !== step * height) return false;
  const dots = onCanvas(width, height, (canvas) => canvas.putImageData(drawn, 0, 0));
  const expected = onCanvas(width, height, (canvas) => canvas.drawImage(element, 0, 0, width, height));
  return expected.every((value, at) => value === dots[at]);
};

test.each(['N', 'R', 'L', 'I'])('turned by "%s", every symbology has the renderer\'s dots', (rotate) => {
  const others = [...Barcodes].filter(([, symbology]) => {
    const config = { ...newBarcodeConfig(symbology, '#12ab9f'), rotate, scale: 3 };
    return !isSame(rendererOptions(config));
  });
  // Comparing keys with an empty list makes a failure name the symbologies that differ.
  expect(others.map(([key]) => key)).toEqual([]);
});

test.each(['BARCODE_QRCODE', 'BARCODE_DATAMATRIX'])(
  '%s of large modules has the same dots when it is drawn small',
  (key) => {
    const config = { ...newBarcodeConfig(Barcodes.get(key)!, '#000000'), [HALF_SIZE]: true, scale: 9 };
    const options = rendererOptions({ ...config, rotate: 'R', [DOT_A_MODULE]: true });
    // isSame would also hold if nothing were shrunk, so the width proves that the modules are
    // small.
    expect(drawBarcode(options).width).toBeLessThan(60);
    expect(isSame(options)).toBe(true);
  },
);
