/*
 * Checks the printed values of the saved deli design against fixed expectations, which covers row
 * selection, number formats, lookups, dates, stressed terms and the script together.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readDesign } from './designCommand';
import { describeValues } from './designValues';

test('every kind of variable prints its value for the chosen rows', async () => {
  const file = join(import.meta.dirname, '..', 'examples', 'Deli label.tqc');
  const { design } = readDesign(readFileSync(file, 'utf8'));
  // The comma joins alternatives: 18.40 meets the first condition and 22.00 the second, while
  // 24.90 and 31.50 meet neither.
  const [titles, ...rows] = (await describeValues(design, 'PRICE<20, PRICE=22.00')).split('\n');
  expect(titles).toMatch(/Row +TV:\$ROW +PRODUCT +LOOKUP:ORIGIN +WEIGHT:NET/);
  // Columns are split at two or more spaces, so single spaces within a value survive.
  expect(rows.map((row) => row.trim().split(/ {2,}/).slice(0, 11))).toEqual([
    [
      '3',
      '003',
      'Herring Salad',
      'Germany',
      '0.250 kg',
      '18.40',
      'Mar 18, 2027',
      'Mar 20, 2027',
      '$4.60',
    ].concat('Herring (<b>fish</b>), cream (<…', '2100582002503'),
    [
      '4',
      '004',
      'Olive Tapenade',
      'Greece',
      '0.440 kg',
      '22.00',
      'Mar 18, 2027',
      'Mar 26, 2027',
      '$9.68',
    ].concat('Olives, capers, anchovies (<b>f…', '2100609004404'),
  ]);
});
