/*
 * Checks which invisible characters a barcode's text may hold, as `rendererOptions` passes it on,
 * and what the refusal says.
 */
import { expect, test } from 'vitest';
import { rendererOptions } from './barcodeOptions';
import { invisibleCharacter } from './invisibleCharacters';

const told = (bcid: string, text: string) => invisibleCharacter(rendererOptions({ bcid, text }));

// Positions count from 1. Even a QR code refuses a joint at the end of its text, as no letter
// follows it.
test.each([
  ['code128', 'ABC\u00ad12', "Character 4 is a soft hyphen, which can't be seen. Please delete it."],
  ['ean13', '4006381333931\u200b', 'Character 14 is a zero-width space'],
  ['code39', '\u200fA1', 'Character 1 is a right-to-left mark'],
  ['code128', 'A\u00a0B C', 'Character 2 is a non-breaking space'],
  ['qrcode', 'https://a.example/\u200b', 'Character 19 is a zero-width space'],
  ['gs1datamatrix', '(10)A\u200e1', 'Character 6 is a left-to-right mark'],
])('%s refuses %j', (bcid, text, reason) => {
  expect(told(bcid, text)).toContain(reason);
});

// Code 128 isn't among the codes for texts, so its date passes only because `rendererOptions` has
// already taken out the marks.
test.each([
  ['code128', 'Größe 5'],
  ['code128', '٢٠٢٧/\u200f٣/\u200f٥'],
  ['qrcode', 'می\u200cخواهم'],
  ['qrcode', 'क्\u200dष'],
  ['datamatrix', 'שלום \u200f(5)'],
  ['qrcode', '12,50\u00a0€'],
  ['qrcode', 'Kühl\u00adschrank'],
  ['qrcode', '٢٠٢٧/\u200f٣/\u200f٥'],
])('%s holds %j', (bcid, text) => {
  expect(told(bcid, text)).toBeNull();
});
