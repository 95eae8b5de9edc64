/*
 * Builds a 76 by 51 mm retail label from a table of packaged products. Prices, unit prices and
 * article numbers are finished texts in the table, so the label only places them; the one variable
 * with settings of its own is the ingredients list, where allergens are stressed. Two barcodes
 * carry the article number, the second one together with the lot.
 */
import { STRESS_TERMS_KEY } from '../../src/model/variableKinds';
import { Designer } from './designer';
import { bold, regular, semibold } from './fonts';

const header = [
  'PRODUCT',
  'KIND',
  'SIZE',
  'PRICE',
  'UNIT_PRICE',
  'EAN',
  'STRESS:INGREDIENTS',
  'DATE:BEST_BEFORE',
  'LOT',
];

// biome-ignore format: a table reads by its columns
const products = [
  ['Hazelnut Spread', 'Dark, with sea salt', '250 g', '$8.90', '$35.60 / kg', '2001482001019', 'Roasted hazelnuts 62%, cane sugar, cocoa 11%, sunflower lecithin, sea salt. May contain almonds and milk.', 'March 18, 2028', 'H2716'],
  ['Almond Butter', 'Stone ground, unsweetened', '250 g', '$9.40', '$37.60 / kg', '2001482001026', 'Roasted almonds 100%. May contain hazelnuts and milk.', 'February 2, 2028', 'A2709'],
  ['Salted Caramel', 'Soft, for baking', '320 g', '$7.20', '$22.50 / kg', '2001482001033', 'Cane sugar, cream (milk), butter (milk), glucose syrup, sea salt 1.2%. May contain almonds.', 'November 30, 2027', 'C2721'],
  ['Pear Mostarda', 'With mustard seed', '180 g', '$6.80', '$37.78 / kg', '2001482001040', 'Pears 58%, cane sugar, lemon juice, mustard seed 3%, mustard oil.', 'June 9, 2028', 'P2704'],
];

export const productLabel = async () => {
  const design = new Designer({ metric: true, widthMeasure: '76', heightMeasure: '51', roundPercent: 0.05 });
  design.data(header, products);
  // One term on each line. The terms are matched within the ingredients text, so an allergen
  // spelled differently there needs its own line here.
  design.setVariable('INGREDIENTS', { [STRESS_TERMS_KEY]: 'hazelnuts\nalmonds\nmilk\nmustard' });

  design.text('ALDER & FINCH PANTRY', 4, 6.4, 46, { points: 6.5, font: semibold, letterSpacing: 80 });
  // The box ends at 47 and the price starts at 48 on the same baseline; a long name shrinks
  // instead of running into the price.
  design.text('{PRODUCT}', 4, 13, 43, { points: 18, font: bold, fitsWidth: true });
  design.text('{KIND}', 4, 17.4, 47, { points: 9, font: regular });
  design.text('{PRICE}', 48, 13, 24, { points: 23, font: bold, align: 'right' });
  design.text('{SIZE}  ·  {UNIT_PRICE}', 44, 17.4, 28, { points: 7, font: regular, align: 'right' });
  design.rule(4, 20, 68, 3);

  design.text('{STRESS:INGREDIENTS}', 4, 23.7, 68, { points: 7, font: regular });

  // The table's numbers already have all 13 digits. For 200148200101 the weighted sum is 41, hence
  // the final 9.
  await design.barcode('BARCODE_EAN13', '{EAN}', 4, 32.5, { module: 3, height: 11 });
  // The first row encodes 2001482001019;H2716.
  await design.barcode('BARCODE_DATAMATRIX', '{EAN};{LOT}', 61.2, 32.5, { module: 4 });
  design.text('Best before', 39, 35.4, 19, { points: 7, font: regular });
  design.text('{DATE:BEST_BEFORE}', 39, 38.9, 20, { points: 8.5, font: semibold });
  design.text('Lot {LOT}\nKeep cool and dry', 39, 43, 20, { points: 7, font: regular });
  return design.finish('Product label.tqc');
};
