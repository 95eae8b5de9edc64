/*
 * Checks how option texts become settings, and that `rendererOptions` turns Arabic digits into
 * plain ones.
 */
import { expect, test } from 'vitest';
import { rendererOptions } from './barcodeOptions';
import { BarcodeOptsToMap } from './symbologies';

// Two blanks in a row add no option, a second "=" and what follows it are dropped, and numbers
// stay strings.
test.each([
  ['', {}],
  ['includetext  guardwhitespace', { includetext: true, guardwhitespace: true }],
  ['parse=false height="12.5" a=b=c', { parse: false, height: '12.5', a: 'b' }],
  ['versions=["8x8","9x9"]', { versions: ['8x8', '9x9'] }],
  ['versions="8x8,9x9"', { versions: ['8x8', '9x9'] }],
  ['versions=8x8,9x9', { versions: '8x8,9x9' }],
])('option text %s', (text, options) => {
  expect(BarcodeOptsToMap(text)).toEqual(options);
});

test.each(['datamatrix', 'code128'])('%s holds plain digits, whatever language writes the date', (bcid) => {
  expect(rendererOptions({ bcid, text: '٢٧٠٣٠٥' }).text).toBe('270305');
});
