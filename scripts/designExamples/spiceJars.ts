/*
 * Builds a design for a whole sheet of small labels, with one table row for each jar. Passing a
 * sheet to the Designer makes it apply that sheet's settings over the label's own measures before
 * anything is drawn. The label itself is a name and an origin between two rules.
 */
import { MOCK_MODE_SHEET } from '../../src/model/constants';
import { AllSheets } from '../../src/model/sheets';
import { Designer } from './designer';
import { regular, semibold } from './fonts';

// biome-ignore format: one line for each row of the sheet
const jars = [
  ['Allspice', 'Jamaica'], ['Aniseed', 'Turkey'], ['Bay Leaves', 'Greece'],
  ['Black Pepper', 'Kerala, India'], ['Caraway', 'Netherlands'], ['Cardamom', 'Guatemala'],
  ['Cayenne', 'Mexico'], ['Celery Seed', 'India'], ['Chili Flakes', 'Oaxaca, Mexico'],
  ['Cinnamon', 'Ceylon'], ['Cloves', 'Zanzibar'], ['Coriander', 'Morocco'],
  ['Cumin', 'Syria'], ['Curry Leaves', 'Sri Lanka'], ['Dill', 'Oregon'],
  ['Fennel', 'Egypt'], ['Fenugreek', 'Rajasthan, India'], ['Ginger', 'Peru'],
  ['Juniper Berries', 'Albania'], ['Lavender', 'Provence, France'], ['Marjoram', 'Egypt'],
  ['Mustard Seed', 'Saskatchewan, Canada'], ['Nutmeg', 'Grenada'], ['Oregano', 'Crete, Greece'],
  ['Rosemary', 'Dalmatia, Croatia'], ['Saffron', 'La Mancha, Spain'], ['Smoked Paprika', 'La Vera, Spain'],
  ['Star Anise', 'Vietnam'], ['Thyme', 'Provence, France'], ['Turmeric', 'Kerala, India'],
];

/** Thirty jars on one page of address labels. */
export const spiceJars = async () => {
  // The assertion only quiets the type checker: if no sheet had this id, the Designer would get
  // undefined and build a plain single label without an error.
  const sheet = AllSheets.find(({ skus }) => skus.some(({ id }) => id === '5160'))!;
  const design = new Designer({ widthMeasure: '2.625', heightMeasure: '1' }, sheet, MOCK_MODE_SHEET);
  design.data(['SPICE', 'ORIGIN'], jars);
  // Centred by its numbers: 0.3 + 2.025 leaves 0.3 of the 2.625 inch width on the right.
  design.rule(0.3, 0.16, 2.025, 3);
  design.text('{SPICE}', 0.2, 0.505, 2.225, { points: 20, font: semibold, align: 'center', fitsWidth: true });
  design.text('{ORIGIN}', 0.2, 0.7, 2.225, {
    points: 8.5,
    font: regular,
    align: 'center',
    letterSpacing: 40,
  });
  design.rule(0.3, 0.84, 2.025, 3);
  return design.finish('Spice jars.tqc');
};
