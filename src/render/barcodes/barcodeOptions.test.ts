import { expect, test } from 'vitest';
import { rendererOptions } from './barcodeOptions';

test('Scanners get numbers and dates of Arabic lists in plain form, and texts as they are written', () => {
  const text = '١٬٢٥٠٫٥٠ ج.م ١٥/\u200f٢/\u200f٢٠٢٧';
  expect(rendererOptions({ bcid: 'gs1datamatrix', text }).text).toBe('1,250.50 ج.م 15/2/2027');
  expect(rendererOptions({ bcid: 'qrcode', text }).text).toBe(text);
});
