/*
 * Pins down the display texts of driver options, their values and label sizes by example.
 */
import { expect, test } from 'vitest';
import { formatDims, formatOptionKey, formatOptionValue } from './driverTexts';

// 'EPIJ_Thck' is in no table and merely loses its prefix. 'toString' proves that the lookup
// ignores what each object inherits; otherwise a function would come back instead of a text.
test.each([
  ['PageSize', 'Page Size'],
  ['cupsPrintQuality', 'Cups Print Quality'],
  ['print-color-mode', 'Print Color Mode'],
  ['EPIJ_Thck', 'Thck'],
  ['EPIJ_Medi', 'Media Coating'],
  ['toString', 'To String'],
])('The option %s is called %s', (key, text) => expect(formatOptionKey(key)).toBe(text));

// The last two rows belong together: 2003 has a name under EPIJ_Qual only, and stays a bare number
// under MediaType.
test.each([
  ['Resolution', '300dpi', '300 DPI'],
  ['Resolution', '300x600dpi', '300×600 DPI'],
  ['Resolution', '300X600DPI', '300X600 DPI'],
  ['PageSize', 'w79h252', '79"×252"'],
  ['PageSize', '4x6', '4×6'],
  ['PageSize', 'A4', 'A4'],
  ['InputSlot', 'AUTO', 'Auto'],
  ['InputSlot', 'InputSlotManual', 'Manual'],
  ['Duplex', 'DuplexNoTumble', 'No Tumble'],
  ['MediaType', 'thermal-direct', 'Thermal Direct'],
  ['ColorModel', 'rgb', 'Rgb'],
  ['EPIJ_Qual', '2003', 'Normal'],
  ['MediaType', '2003', '2003'],
])('Of the option %s, the value %s is called %s', (key, value, text) =>
  expect(formatOptionValue(key, value, true)).toBe(text),
);

test('The size of a label', () => {
  expect(formatDims(50.8, 25.4, true)).toBe('50.8 × 25.4 mm');
  expect(formatDims(2.625, 1, false)).toBe('2.63 × 1.00"');
});
