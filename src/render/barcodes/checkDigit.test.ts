/*
 * Checks which numbers `twoReadings` finds ambiguous and that both ways to complete them are told.
 */
import { expect, test } from 'vitest';
import { twoReadings } from './checkDigit';
import { Barcodes } from './symbologies';

// 036000123456 is in doubt because 03600012345 has the weighted sum 54 and so the check digit 6,
// which is its last digit. A leading zero, the full length or a symbology without a fixed length
// gives null.
test.each<readonly [bcid: string, text: string, readings: string | null]>([
  ['upca', '36000123456', '"036000123456" or "360001234560"'],
  ['upca', '36000123456 12', '"036000123456" or "360001234560"'],
  ['upce', '1234565', '"01234565" or "12345656"'],
  ['ean13', '850012345015', '"0850012345015" or "8500123450154"'],
  ['itf14', '4006381333931', '"04006381333931" or "40063813339314"'],
  ['upca', '03600012345', null],
  ...Array.from(Barcodes.values(), ({ bcid, text }) => [bcid, text, null] as const),
  ['upca', '036000123456', null],
  ['ean13', '400638133394', null],
  ['code128', '36000123456', null],
])('%s of %s is read as %s', (bcid, text, readings) => {
  const told = twoReadings({ bcid, text });
  if (readings) expect(told).toContain(readings);
  else expect(told).toBeNull();
});
