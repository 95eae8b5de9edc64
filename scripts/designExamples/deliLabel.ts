/*
 * Builds a 58 by 60 mm label for goods sold by weight, from a small table of weighings. The table
 * and the variables' settings go into a Designer; the texts and the barcode name those variables
 * in braces, and finish() resolves them for the first row. The values build on one another: the
 * net weight takes off the tare, the total multiplies the net weight by the price, and the script
 * packs article and grams into the barcode number.
 */
import {
  CALC_INPUT_1_KEY,
  CALC_INPUT_2_KEY,
  CALC_OPERATION_KEY,
  CALC_OPERATION_MULTIPLY,
  DATE_FORMAT_KEY,
  FORMAT_PAD_LEFT_CHAR_KEY,
  FORMAT_PAD_LENGTH_KEY,
  FORMAT_TEXT_PREFIX,
  KV_DATA_KEY,
  KV_DATA_KEY_LC,
  LOOKUP_INPUT_1_KEY,
  LOOKUP_KV_KEY,
  PRECISION_KEY,
  SCRIPT_KEY,
  STRESS_TERMS_KEY,
  WEIGHT_FROM_UNIT_KEY,
  WEIGHT_TARE_KEY,
  WEIGHT_TO_UNIT_KEY,
} from '../../src/model/variableKinds';
import { Designer } from './designer';
import { bold, regular, semibold } from './fonts';

/**
 * Designer.data() pairs these names with the cells by position, so a new column needs the same
 * place in both lists.
 */
const header = [
  'PRODUCT',
  'ARTICLE',
  'ORIGIN_CODE',
  'PRICE',
  'WEIGHT:NET',
  'WEIGHT:TARE',
  'DATE:PACKED',
  'DATE:USE_BY',
  'STRESS:CONTAINS',
];

// biome-ignore format: a table reads by its columns
const weighings = [
  ['Smoked Gouda', '417', 'nl', '24.90', '312 g', '12 g', 'March 18, 2027', 'March 18, 2027 + 3 weeks', 'Milk, salt, starter cultures, rennet.'],
  ['Fennel Salami', '233', 'it', '31.50', '0.186 kg', '6 g', 'March 18, 2027', 'March 18, 2027 + 10 days', 'Pork, salt, fennel seed, pepper, garlic. May contain milk.'],
  ['Herring Salad', '582', 'de', '18.40', '268 g', '18 g', 'March 18, 2027', 'March 18, 2027 + 2 days', 'Herring (fish), cream (milk), apple, pickles, mustard, onion.'],
  ['Olive Tapenade', '609', 'gr', '22.00', '1 lb', '14 g', 'March 18, 2027', 'March 18, 2027 + 8 days', 'Olives, capers, anchovies (fish), olive oil, lemon.'],
];

const countries = [
  ['de', 'Germany'],
  ['gr', 'Greece'],
  ['it', 'Italy'],
  ['nl', 'the Netherlands'],
] as const;

/** The shop's own number for goods by weight: 21, the article, the grams and the check digit. */
const codeScript = `const { variables } = context;
const units = { g: 1, kg: 1000, oz: 28.3495, lb: 453.592 };
const grams = (text) => (parseFloat(text) || 0) * (units[String(text).replace(/[^a-z]/gi, '').toLowerCase()] || 1);
const net = Math.round(grams(variables['WEIGHT:NET']) - grams(variables['WEIGHT:TARE']));
const digits = '21' + variables.ARTICLE.padStart(5, '0') + String(net).padStart(5, '0');
const sum = [...digits].reduce((total, digit, at) => total + digit * (at % 2 ? 3 : 1), 0);
context.result = digits + ((10 - (sum % 10)) % 10);`;

const kilograms = { [WEIGHT_FROM_UNIT_KEY]: 'g', [WEIGHT_TO_UNIT_KEY]: 'kg', [PRECISION_KEY]: 3 };

export const deliLabel = async () => {
  const design = new Designer({ metric: true, widthMeasure: '58', heightMeasure: '60', roundPercent: 0.04 });
  design.data(header, weighings);
  // The WEIGHT:NET column still includes the packaging, which the tare setting takes off: 268 g
  // less 18 g prints as 0.250 kg, and 1 lb less 14 g as 0.440 kg.
  design.setVariable('NET', { ...kilograms, [WEIGHT_TARE_KEY]: 'WEIGHT:TARE' });
  design.setVariable('TARE', kilograms);
  // Multiplies the net weight after its rounding to three places: 0.440 × 22.00 gives $9.68, while
  // the unrounded 0.439592 would give $9.67.
  design.setVariable('TOTAL', {
    [CALC_OPERATION_KEY]: CALC_OPERATION_MULTIPLY,
    [CALC_INPUT_1_KEY]: 'WEIGHT:NET',
    [CALC_INPUT_2_KEY]: 'PRICE',
    [FORMAT_TEXT_PREFIX]: '$',
  });
  design.setVariable('ORIGIN', { [LOOKUP_KV_KEY]: 'KV:COUNTRIES', [LOOKUP_INPUT_1_KEY]: 'ORIGIN_CODE' });
  design.setVariable('COUNTRIES', {
    [KV_DATA_KEY]: new Map(countries),
    [KV_DATA_KEY_LC]: new Map(countries),
  });
  design.setVariable('USE_BY', { [DATE_FORMAT_KEY]: 'll' });
  design.setVariable('PACKED', { [DATE_FORMAT_KEY]: 'll' });
  design.setVariable('CONTAINS', { [STRESS_TERMS_KEY]: 'milk\nfish\nmustard' });
  // The script reads the weights as the table has them and subtracts the tare itself. Article 582
  // with 268 g and 18 g gives 210058200250; the weighted sum is 47, so the check digit is 3.
  design.setVariable('CODE', { [SCRIPT_KEY]: codeScript });
  design.setVariable('$ROW', { [FORMAT_PAD_LEFT_CHAR_KEY]: '0', [FORMAT_PAD_LENGTH_KEY]: '3' });

  design.text('ALDER & FINCH DELI', 4, 6.2, 36, { points: 6.5, font: semibold, letterSpacing: 80 });
  design.text('No. {TV:$ROW}', 40, 6.2, 14, { points: 6.5, font: regular, align: 'right' });
  design.text('{PRODUCT}', 4, 12.8, 50, { points: 17, font: bold, fitsWidth: true });
  design.text('From {LOOKUP:ORIGIN}', 4, 16.8, 50, { points: 8, font: regular });
  design.rule(4, 19, 50, 3);

  const captions = ['Net weight', 'Price per kg', 'Packed', 'Use by'];
  // The backslash stops the template string from interpolating, which leaves a plain dollar sign
  // before the placeholder {PRICE}.
  const values = ['{WEIGHT:NET}', `$\{PRICE}`, '{DATE:PACKED}', '{DATE:USE_BY}'];
  captions.forEach((caption, line) => {
    const y = 22.8 + line * 3.6;
    design.text(caption, 4, y, 14, { points: 7, font: regular });
    design.text(values[line]!, 18, y, 16, { points: 7, font: semibold });
  });
  design.text('{CALC:TOTAL}', 33, 29.5, 21, { points: 21, font: bold, align: 'right', fitsWidth: true });
  design.text('{STRESS:CONTAINS}', 4, 38.2, 50, { points: 6.5, font: regular });
  await design.barcode('BARCODE_EAN13', '{SCRIPT:CODE}', 14, 43, { module: 3, height: 10.5 });
  return design.finish('Deli label.tqc');
};
