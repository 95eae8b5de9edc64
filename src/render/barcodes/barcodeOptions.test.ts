/*
 * Checks which characters rendererOptions changes in a text before the renderer gets it.
 */
import { expect, test } from 'vitest';
import { rendererOptions } from './barcodeOptions';

test('Scanners get numbers and dates of Arabic lists in plain form, and texts as they are written', () => {
  const text = '١٬٢٥٠٫٥٠ ج.م ١٥/\u200f٢/\u200f٢٠٢٧';
  expect(rendererOptions({ bcid: 'gs1datamatrix', text }).text).toBe('1,250.50 ج.م 15/2/2027');
  expect(rendererOptions({ bcid: 'qrcode', text }).text).toBe(text);
});

// A qrcode loses unseen marks only in texts like the link. The rows after it stay whole: other
// scripts and joined emoji need their marks, and a soft hyphen belongs to the word.
test.each([
  ['code128', 'ABC\u00ad12', 'ABC12'],
  ['ean13', '4006381333931\u200b', '4006381333931'],
  ['code128', 'A\u00a0B C', 'A B C'],
  ['code128', '٢٠٢٧/\u200f٣/\u200f٥', '2027/3/5'],
  ['qrcode', '\ufeffhttps://a.example/\u200b', 'https://a.example/'],
  ...['می\u200cخواهم', 'שלום \u200f(5)', '12,50\u00a0€', 'Kühl\u00adschrank', '👩\u200d🔧'].map((text) => [
    'qrcode',
    text,
    text,
  ]),
])('%s of %j holds %j', (bcid, text, held) => {
  expect(rendererOptions({ bcid, text }).text).toBe(held);
});
