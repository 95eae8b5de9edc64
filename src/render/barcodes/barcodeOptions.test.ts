import { expect, test } from 'vitest';
import { rendererOptions } from './barcodeOptions';

test('Scanners get numbers and dates of Arabic lists in plain form', () => {
  const { text } = rendererOptions({ bcid: 'qrcode', text: '١٬٢٥٠٫٥٠ ج.م ١٥/\u200f٢/\u200f٢٠٢٧' });
  expect(text).toBe('1,250.50 ج.م 15/2/2027');
});
