/*
 * Checks how settings shape a text and which characters a list of positions picks. The settings
 * are spelled out as plain keys, so a renamed key shows up here. No locale is passed, so numbers
 * are read in the default way.
 */
import { expect, test } from 'vitest';
import { multipartSubstring, valueForFormat } from './format';

const twoDecimals = { precision: 2, trailing_pad: true };

// Rounding needs a number at the end of the text with no digits before it, so "12 kg" and
// "1,234.5" stay as they are. 1.005 must give 1.01, though its binary value lies just below.
// Twenty digits exceed what a number holds exactly, yet must lose only their leading zeros.
// Lengths count characters as readers see them: विनिता has three, so padding to five adds two
// zeros.
test.each([
  ['3.14159', twoDecimals, '3.14'],
  ['1.005', twoDecimals, '1.01'],
  ['$5', twoDecimals, '$5.00'],
  ['-2.5', twoDecimals, '-2.50'],
  ['$.5', twoDecimals, '$0.50'],
  ['No.5', twoDecimals, 'No.5.00'],
  ['abc', twoDecimals, 'abc'],
  ['12 kg', twoDecimals, '12 kg'],
  ['1,234.5', twoDecimals, '1,234.5'],
  ['  ', twoDecimals, '  '],
  [null, twoDecimals, ''],
  ['2.50', { precision: 2 }, '2.5'],
  ['00340123450000000018', { precision: 0 }, '340123450000000018'],
  ['4.5', { ...twoDecimals, superscript_trailing_pad: true }, '4.<^>50</^>'],
  [
    '4.5',
    { ...twoDecimals, superscript_trailing_pad: true, underline_trailing_pad: true, hide_decimal: true },
    '4<u><^>50</^></u>',
  ],
  ['4.5', { precision: 0, trailing_pad: true, superscript_trailing_pad: true }, '5'],
  ['1234.56', { decimal_alt_char: ',' }, '1234,56'],
  ['A-B-C', { format_split_string: '-', format_split_index: '-1' }, 'C'],
  ['A-B-C', { format_split_string: '-', format_split_index: '0' }, ''],
  ['A-B-C', { format_split_string: '-', format_split_index: '4' }, ''],
  ['A-B-C', { format_split_string: '-', format_split_index: '' }, 'A-B-C'],
  ['42', { format_pad_left_char: '0', format_pad_length: '5' }, '00042'],
  ['1234567', { format_pad_left_char: '0', format_pad_length: '5' }, '12345'],
  ['42', { ...twoDecimals, format_pad_left_char: '0', format_pad_length: '5' }, '42.00'],
  ['42', { format_pad_length: '0' }, ''],
  ['ABCDEF', { format_max_length: 3 }, 'ABC'],
  ['ABCDEF', { format_max_length: 3, format_max_length_right: true }, 'DEF'],
  ['विनिता', { format_max_length: 2 }, 'विनि'],
  ['विनिता', { format_pad_left_char: '0', format_pad_length: '5' }, '00विनिता'],
  ['a👩‍🔬é', { format_max_length: 2, format_max_length_right: true }, '👩‍🔬é'],
  ['AB-12 3', { format_only_alphanumeric: true }, 'AB123'],
  ['4.5', { ...twoDecimals, underline_trailing_pad: true, format_only_alphanumeric: true }, '4u50u'],
  ['7', { format_text_prefix: 'No.', format_text_prefix_superscript: true }, '<^>No.</^>7'],
])('%j with %j becomes %j', (text, config, shaped) => {
  expect(valueForFormat(text, config)).toBe(shaped);
});

// Only the leading number of an entry counts, so "1-3" is 1. Entries outside the text or without a
// number are dropped, but an empty list picks everything.
test.each([
  ['1, 2, -1', 'ABE'],
  ['2x, 1-3, 9, 0', 'BA'],
  ['x', ''],
  ['', 'ABCDE'],
  [null, 'ABCDE'],
])('the positions %j of ABCDE pick %j', (positions, picked) => {
  expect(multipartSubstring('ABCDE', positions)).toBe(picked);
});
