/*
 * Checks where the rows of one table turn up again in a later one. Both tables are written as
 * short texts, which one helper turns into a header and row objects. The function that rowsNow
 * returns is then asked for every earlier index, so an expected list follows the order of the
 * earlier rows.
 */
import { expect, test } from 'vitest';
import { rowsNow } from './rowIdentity';

/** "Name Price | Kette 9 | Uhr 20" */
const table = (text: string) => {
  // Cells are split at single spaces, so a value can't hold one: "Ring 5" under "NAME PRICE"
  // becomes NAME "Ring" and PRICE "5".
  const [header, ...rows] = text.split('|').map((line) => line.trim().split(' '));
  const data = rows.map((row) => Object.fromEntries(header!.map((name, i) => [name, row[i] ?? ''])));
  return { header: header!, data };
};

const shop = 'NAME PRICE | Kette 9.90 | Ring 5 | Uhr 20';
const ward = 'BED NAME BORN | 1A Eva 1960 | 1B Maria 1950 | 2A Maria 1971 | 2B Bob 1960';

// Places count from 0 in the later table: with Ring gone, [0, null, 1] says that Uhr went from 2
// to 1.
test.each<[string, string, string, (number | null)[]]>([
  ['the same list', shop, shop, [0, 1, 2]],
  ['a row further up', shop, 'NAME PRICE | Armband 7 | Kette 9.90 | Ring 5 | Uhr 20', [1, 2, 3]],
  ['another order', shop, 'NAME PRICE | Uhr 20 | Ring 5 | Kette 9.90', [2, 1, 0]],
  ['another order and a new column', shop, 'NO NAME PRICE | 1 Uhr 20 | 2 Ring 5 | 3 Kette 9.90', [2, 1, 0]],
  ['a new column', shop, 'NAME SIZE PRICE | Kette L 9.90 | Ring S 5 | Uhr M 20', [0, 1, 2]],
  ['a row less', shop, 'NAME PRICE | Kette 9.90 | Uhr 20', [0, null, 1]],
  ['prices that were changed and moved', shop, 'NAME PRICE | Uhr 22 | Kette 5 | Ring 9.90', [1, 2, 0]],
  ['another name at the same price', shop, 'NAME PRICE | Ohrring 9.90 | Ring 5 | Uhr 20', [null, 1, 2]],
  ['rows that are counted anew', 'NO NAME | 1 Eva | 2 Bob', 'NO NAME | 1 Fay | 2 Eva | 3 Bob', [1, 2]],
  [
    'another patient in the same bed',
    ward,
    'BED NAME BORN | 1A Fay 1971 | 1B Maria 1950 | 2A Maria 1971',
    [null, 1, 2, null],
  ],
  [
    'two of one name, with changed beds',
    'NAME BED | Maria 1 | Eva 4 | Bob 3 | Maria 2',
    'NAME BED | Maria 2 | Eva 5 | Maria 7 | Bob 3',
    [null, 1, 3, 0],
  ],
  ['equal rows', 'NAME | Eva | Eva | Bob', 'NAME | Fay | Eva | Eva | Bob', [1, 2, 3]],
  ['other columns', shop, 'CITY ZIP | Ulm 1 | Bonn 2 | Rom 3', [null, null, null]],
])('%s', (_, before, after, places) => {
  const [earlier, later] = [table(before), table(after)];
  expect(earlier.data.map((_, index) => index).map(rowsNow(earlier, later))).toEqual(places);
});

test('of two equal rows the one that was not deleted stays', () => {
  const { header, data } = table('NAME | Eva | Eva | Bob');
  // Slicing keeps the row objects themselves, so the second Eva is one object in both tables; her
  // text alone would fit either Eva.
  const now = rowsNow({ header, data }, { header, data: data.slice(1) });
  expect([0, 1, 2].map(now)).toEqual([null, 0, 1]);
});
