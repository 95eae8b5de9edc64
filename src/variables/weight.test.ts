/*
 * Sends typed weights through tareFromText, netWeight and printedWeight in turn and compares the
 * text that comes out. One table varies the weight and the settings, another adds a tare, and the
 * last test converts one weight into each listed unit. An expected text thus depends on reading,
 * subtraction, conversion, rounding and unit display together.
 */
import { expect, test } from 'vitest';
import { defaultConfigForKind, KIND_PREFIX_WEIGHT, WEIGHT_UNITS } from '../model/variableKinds';
import { netWeight, printedWeight, tareFromText } from './weight';

const poundsAndOunces = { toUnit: 'lb/oz' };
const negative = { WEIGHT_ALLOW_NEGATIVE: true };

/**
 * The changes are laid over the default settings of the weight kind. An empty tare comes back from
 * tareFromText as an empty string, which netWeight takes as nothing to subtract.
 */
const printed = (raw: string | null, changes: object, tare = '', locale = 'en') => {
  const config = { ...defaultConfigForKind(KIND_PREFIX_WEIGHT), ...changes };
  return printedWeight(netWeight(raw, config, tareFromText(tare, config, locale), locale), config);
};

// With lb/oz, 1.7 lb is 27.2 oz; one whole pound leaves 11.20 oz.
test.each([
  ['35 g', {}, '0.08 lb'],
  ['5 kg', {}, '11.02 lb'],
  ['12', {}, '12.00 lb'],
  ['12', { showUnit: false, precision: 0 }, '12'],
  ['1.7', poundsAndOunces, '1 lb 11.20 oz'],
  ['0.5 lb', poundsAndOunces, '0 lb 8.00 oz'],
  ['0.5 lb', { ...poundsAndOunces, trailing_pad: false }, '8 oz'],
  ['15.999 oz', poundsAndOunces, '0 lb 16.00 oz'],
  ['3/4.5 lb/oz', {}, '3.28 lb'],
  ['3/4.5', { fromUnit: 'lb/oz' }, '3.28 lb'],
  ['3 lb 4.5 oz', {}, '3.28 lb'],
  ['1 lb 8', {}, '1.00 lb'],
  ['12abc', {}, '12.00 lb'],
  ['1/2 lb', {}, 'Invalid Weight'],
  ['1.25 lbs', {}, 'Invalid Weight'],
  ['12OZ', {}, 'Invalid Weight'],
  ['12OZ', { fromUnit: 'oz' }, '0.75 lb'],
  ['5LB', {}, '5.00 lb'],
  ['5lbs', {}, '5.00 lb'],
  ['12.5kg', { toUnit: 'kg' }, '12.50 kg'],
  ['1e3g', { toUnit: 'kg' }, '1.00 kg'],
  ['3lb 4.5oz', {}, '3.28 lb'],
  ['12.5\tkg', { toUnit: 'kg' }, '12.50 kg'],
  ['12.5\u00a0kg', { toUnit: 'kg' }, '12.50 kg'],
  ['12.5 kg net', { toUnit: 'kg' }, '12.50 kg'],
  ['0,345 kg', { toUnit: 'g' }, '345.00 g'],
  ['3 lb 4,5 oz', {}, '3.28 lb'],
  ['1\u202f500 kg', { toUnit: 'kg' }, '1500.00 kg'],
  ["1'500 g", { toUnit: 'kg' }, '1.50 kg'],
  ['5KG', {}, 'Invalid Weight'],
  ['1 kg 500 g', {}, 'Invalid Weight'],
  ['3/4 kg/g', {}, 'Invalid Weight'],
  ['5 LB', {}, 'Invalid Weight'],
  ['abc', {}, 'Invalid Weight'],
  [' ', {}, 'Invalid Weight'],
  ['', {}, ''],
  [null, {}, ''],
  ['-2 lb', {}, 'Negative Weight'],
  ['-2 lb', negative, '-2.00 lb'],
  ['-0.5 lb', poundsAndOunces, 'Negative Weight'],
  ['5 lb', { toUnit: 'stone' }, ''],
])('%j with %j prints %j', (raw, config, text) => {
  expect(printed(raw, config)).toBe(text);
});

// The tare is subtracted before rounding: 10 kg less 400 g is 9.6 kg, which prints as 10 kg at
// precision 0.
test.each([
  ['10 lb', '1.5 lb (box)', {}, '8.50 lb'],
  ['10 lb', '1 lb 8.00 oz', {}, '8.50 lb'],
  ['1 lb', '2 lb', {}, 'Negative Weight'],
  ['10 lb', '', {}, '10.00 lb'],
  ['10 lb', '1.25 lb', poundsAndOunces, '8 lb 12.00 oz'],
  ['10 kg', '400 g', { toUnit: 'kg', precision: 0 }, '10 kg'],
  // The gross weight must not pass for the net one.
  ['10 lb', '1,5 lb', {}, '8.50 lb'],
  ['10 lb', 'box', {}, 'Invalid Weight'],
])('%j with the tare %j prints %j', (raw, tare, config, text) => {
  expect(printed(raw, config, tare)).toBe(text);
});

// The texts follow the order of WEIGHT_UNITS, so a unit added or moved there changes this list. At
// two decimals 0.001 mt rounds to 0.
test('a weight in every unit', () => {
  expect(WEIGHT_UNITS.map((toUnit) => printed('1 kg', { toUnit, trailing_pad: false }))).toEqual([
    '1000000 mg',
    '1000 g',
    '1 kg',
    '35.27 oz',
    '2.2 lb',
    '2 lb 3.27 oz',
    '0 mt',
    '0 t',
  ]);
});
