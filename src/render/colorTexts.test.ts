/*
 * Checks which spellings are read as colours, with their limits, and how hex colours are written
 * in CMYK.
 */
import { expect, test } from 'vitest';
import { hexToCmykString, normalizeColor } from './colorTexts';

test.each([
  [' WHITE ', '#ffffff'],
  ['#FAB', '#ffaabb'],
  ['#12ab3C', '#12ab3c'],
  ['rgb( 1, 20 ,255)', '#0114ff'],
  ['rgb(1,2,256)', null],
  ['C0 M0 Y0 K100', '#000000'],
  ['c0m0y0b50', '#808080'],
  ['cmyk(0, 0, 0, 50)', '#808080'],
  ['c 0 m0 y0 k0', null],
  ['C101 M0 Y0 K0', null],
  ['toString', null],
  ['', null],
])('%j is the colour %s', (text, color) => {
  expect(normalizeColor(text)).toBe(color);
});

// In '#c8c7c8' the brightest level is 200 of 255, hence K22. '#fff' lacks six digits and gets the
// fallback without ink.
test.each([
  ['#000000', 'C0 M0 Y0 K100'],
  ['#FEFFFF', 'C0 M0 Y0 K0'],
  ['#c8c7c8', 'C0 M0 Y0 K22'],
  ['#ff8000', 'C0 M50 Y100 K0'],
  ['#fff', 'C0 M0 Y0 K0'],
])('%s is written %s', (hex, text) => {
  expect(hexToCmykString(hex)).toBe(text);
});
