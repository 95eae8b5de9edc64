/*
 * Checks the helpers that resize SVG drawings, pick a palette, turn a picture and read PDF pages.
 * The SVG tests go from text to a data URI, through the helper and back to a parsed root element,
 * whose size and text are compared. The picture tests read four bytes at a time as one number, so
 * a pixel can be compared as a whole.
 */
import { expect, test, vi } from 'vitest';
import { rotatedImageDataCW } from './imageData';
import {
  fixInlineSVGDimensions,
  inlineSVGOfText,
  scaleInlineSVGDimensions,
  setInlineSVGDimensions,
} from './inlineSvg';
import { distinctColors, urlToPaletteHexColors } from './palette';
import { forEachPdfPage } from './pdfPictures';

const svg = (attributes: string): string =>
  inlineSVGOfText(`<svg xmlns="http://www.w3.org/2000/svg" ${attributes}><text>ä→</text></svg>`);

/**
 * atob gives one character per byte, so the bytes must still be read as UTF-8, or "ä→" would come
 * back garbled.
 */
const rootOf = (url: string): Element =>
  new DOMParser().parseFromString(
    new TextDecoder().decode(Uint8Array.from(atob(url.split(',')[1]!), (c) => c.charCodeAt(0))),
    'image/svg+xml',
  ).documentElement;

const sizeOf = (url: string): (string | null)[] =>
  ['width', 'height'].map((side) => rootOf(url).getAttribute(side));

// The view box stands in for a width of 0 and for percentages, while a usable "100px" stays as
// written. With neither size nor view box, both attributes stay absent.
test.each([
  ['width="0" viewBox="0 0 50 20"', ['50', '20']],
  ['width="100px" height="10" viewBox="0 0 50 20"', ['100px', '10']],
  ['width="100%" height="100%" viewBox="0,0,50,20"', ['50', '20']],
  ['', [null, null]],
])('the size of an SVG with %s', (attributes, size) => {
  expect(sizeOf(fixInlineSVGDimensions(svg(attributes)))).toEqual(size);
});

test('an SVG is scaled, never below a pixel, and keeps its texts', () => {
  const scaled = scaleInlineSVGDimensions(svg('width="10" height="40"'), 0.05)!;
  // 10 × 0.05 is half a pixel and is raised to 1, which sets the warning; 40 × 0.05 is 2.
  expect(sizeOf(scaled.svg)).toEqual(['1', '2']);
  expect(scaled).toMatchObject({ oldDimensions: { width: 10, height: 40 }, subpixelWarning: true });
  expect(rootOf(scaled.svg).textContent).toBe('ä→');
});

test.each([
  ['ISO-8859-1', (text: string) => text],
  ['UTF-16', (text: string) => `\xff\xfe${[...text].join('\0')}\0`],
])('an SVG saved as %s keeps its umlauts at another size', (encoding, save) => {
  const text = `<?xml version="1.0" encoding="${encoding}"?><svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><text>Größe</text></svg>`;
  // btoa writes each character as one byte, so the unchanged text is ISO-8859-1, as its
  // declaration says.
  const file = `data:image/svg+xml;base64,${btoa(save(text))}`;
  expect(rootOf(setInlineSVGDimensions(file, 20, 20)).textContent).toBe('Größe');
});

test('the palette leaves out white and colours that are alike', async () => {
  // 205 is too near to 200, and the earlier of the two stays. 250 in all channels counts as white.
  const near = distinctColors([
    [200, 0, 0],
    [205, 0, 0],
    [250, 250, 250],
    [0, 0, 200],
  ]);
  expect(near).toEqual([
    [200, 0, 0],
    [0, 0, 200],
  ]);
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d')!;
  // A new canvas is 300 by 150, so the three stripes cover it and no transparent pixels are left.
  ['#ffffff', '#cc0000', '#0000cc'].forEach((color, i) => {
    context.fillStyle = color;
    context.fillRect(i * 100, 0, 100, 150);
  });
  expect((await urlToPaletteHexColors(canvas.toDataURL())).sort()).toEqual(['#0000cc', '#cc0000']);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // A picture that can't be decoded yields an empty palette and not a rejected promise.
  expect(await urlToPaletteHexColors('data:image/png;base64,AA')).toEqual([]);
});

test('a picture is turned clockwise', () => {
  // Six pixels at a width of 3 make the rows 1 2 3 and 4 5 6. Turned, the left column read upwards
  // becomes the top row: 4 1, then 5 2 and 6 3.
  const picture = new ImageData(new Uint8ClampedArray(new Uint32Array([1, 2, 3, 4, 5, 6]).buffer), 3);
  const turned = rotatedImageDataCW(picture);
  expect([turned.width, turned.height, ...new Uint32Array(turned.data.buffer)]).toEqual([
    2, 3, 4, 1, 5, 2, 6, 3,
  ]);
});

/** Two pages of 72 x 144 units, each filled in its lower half. */
const pdf = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R 5 0 R]/Count 2/MediaBox[0 0 72 144]>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>>>endobj
5 0 obj<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>>>endobj
4 0 obj<</Length 56>>stream
0 0 72 72 re f BT /F 40 Tf 4 90 Td (Hi) Tj ET           
endstream endobj
trailer<</Root 1 0 R>>`;

test('PDF pages are read at the dpi of the printer, in ink and paper', async () => {
  const bytes = new TextEncoder().encode(pdf);
  const pages: ImageData[] = [];
  await forEachPdfPage(bytes, 203, async (page) => void pages.push(page));
  // PDF units are 1/72 inch, so a page is 1 by 2 inches: 203 by 406 dots.
  expect(pages.map(({ width, height }) => [width, height])).toEqual([
    [203, 406],
    [203, 406],
  ]);
  const pixels = new Uint32Array(pages[1]!.data.buffer);
  // Ink is opaque black; paper is white with an alpha of 0.
  expect(new Set(pixels)).toEqual(new Set([0xff000000, 0x00ffffff]));
  // The filled half begins at row 203. The rows next to the edge are left out, here and in the
  // check of the letters above it.
  expect(pixels.slice(203 * 204).every((pixel) => pixel === 0xff000000)).toBe(true);
  expect(pixels.slice(0, 203 * 202).filter((pixel) => pixel === 0xff000000).length).toBeGreaterThan(500);
  await expect(forEachPdfPage(new Uint8Array([1, 2, 3]), 203, async () => {})).rejects.toThrow();
});
