/*
 * Checks where movedRows finds the rows of one table in another. Both tables are written as one
 * line of text, which table() turns into a header and records. The expected list has one number
 * for each earlier row: its place in the later table, or -1 when it is gone.
 */
import { expect, test } from 'vitest';
import { movedRows } from './movedRows';

/** "Name Price | Kette 9 | Uhr 20" */
const table = (text: string) => {
  const [header, ...rows] = text.split('|').map((line) => line.trim().split(' '));
  // Cells are texts throughout, and one missing at the end of a line becomes an empty text. As a
  // single space divides cells, none can contain a space.
  const data = rows.map((row) => Object.fromEntries(header!.map((name, i) => [name, row[i] ?? ''])));
  return { header: header!, data };
};

const shop = 'NAME PRICE | Kette 9.90 | Ring 5 | Uhr 20';
/**
 * Maria stands here twice, so that a name alone can't tell which row is meant.
 */
const ward = 'BED NAME BORN | 1A Eva 1960 | 1B Maria 1950 | 2A Maria 1971 | 2B Bob 1960';

// Each case has a title, the table before, the table after and the places. In "rows that are
// counted anew", NO merely counts the rows of both tables and is left out; NAME then finds Eva at
// 1 and Bob at 2.
test.each<[string, string, string, number[]]>([
  ['the same list', shop, shop, [0, 1, 2]],
  ['a row further up', shop, 'NAME PRICE | Armband 7 | Kette 9.90 | Ring 5 | Uhr 20', [1, 2, 3]],
  ['another order', shop, 'NAME PRICE | Uhr 20 | Ring 5 | Kette 9.90', [2, 1, 0]],
  ['another order and a new column', shop, 'NO NAME PRICE | 1 Uhr 20 | 2 Ring 5 | 3 Kette 9.90', [2, 1, 0]],
  ['a new column', shop, 'NAME SIZE PRICE | Kette L 9.90 | Ring S 5 | Uhr M 20', [0, 1, 2]],
  ['a row less', shop, 'NAME PRICE | Kette 9.90 | Uhr 20', [0, -1, 1]],
  ['prices that were changed and moved', shop, 'NAME PRICE | Uhr 22 | Kette 5 | Ring 9.90', [1, 2, 0]],
  ['another name at the same price', shop, 'NAME PRICE | Ohrring 9.90 | Ring 5 | Uhr 20', [-1, 1, 2]],
  ['rows that are counted anew', 'NO NAME | 1 Eva | 2 Bob', 'NO NAME | 1 Fay | 2 Eva | 3 Bob', [1, 2]],
  [
    'another patient in the same bed',
    ward,
    'BED NAME BORN | 1A Fay 1971 | 1B Maria 1950 | 2A Maria 1971',
    [-1, 1, 2, -1],
  ],
  [
    'two of one name, with changed beds',
    'NAME BED | Maria 1 | Eva 4 | Bob 3 | Maria 2',
    'NAME BED | Maria 2 | Eva 5 | Maria 7 | Bob 3',
    [-1, 1, 3, 0],
  ],
  [
    'a new lot, date and price',
    'NAME LOT DATE PRICE | Quark L240117 1.5. 2 | Feta L240118 2.5. 3 | Brie L240119 3.5. 4',
    'NAME LOT DATE PRICE | Quark L240118 8.5. 1 | Brie L240117 9.5. 5 | Feta L240301 9.5. 3',
    [0, 2, 1],
  ],
  ['a typo that was put right', 'NAME ZIP | Eva 1 | Mraia 2', 'NAME ZIP | Ann 3 | Eva 1 | Maria 2', [1, 2]],
  [
    'nearly the same name with other figures',
    'NAME ZIP | Eva 1 | Maria 2',
    'NAME ZIP | Eva 1 | Marie 7',
    [0, -1],
  ],
  [
    'sizes at new prices, one of them gone',
    'NAME SIZE PRICE | Shirt S 9 | Shirt M 9 | Shirt L 9',
    'NAME SIZE PRICE | Shirt M 10 | Shirt L 10',
    [-1, 0, 1],
  ],
  [
    'figures for sizes',
    'NAME SIZE PRICE | Shoe 42 9 | Shoe 43 9',
    'NAME SIZE PRICE | Shoe 42 8 | Shoe 43 8',
    [0, 1],
  ],
  ['another size in its place', 'NAME SIZE | Shirt S | Shirt M', 'NAME SIZE | Shirt S | Shirt L', [0, -1]],
  ['orders of one carrier', 'ORDER BY | 10023 DHL | 10024 DHL', 'ORDER BY | 10025 DHL | 10026 DHL', [-1, -1]],
  [
    'the next orders of the same customers',
    'ORDER NAME ITEM | #1055 Eva Mug | 112-1234567-1 Bob Tea',
    'ORDER NAME ITEM | #1101 Fay Tea | #1102 Eva Mug | 112-1234569-4 Bob Tea',
    [-1, -1],
  ],
  [
    'states that change',
    'NAME STATE | Eva new | Bob new | Fay done',
    'NAME STATE | Bob done | Eva done | Fay done',
    [1, 0, 2],
  ],
  ['equal rows', 'NAME | Eva | Eva | Bob', 'NAME | Fay | Eva | Eva | Bob', [1, 2, 3]],
  ['other columns', shop, 'CITY ZIP | Ulm 1 | Bonn 2 | Rom 3', [-1, -1, -1]],
])('%s', (_, before, after, places) => {
  // Both tables are built anew and share no records, so rows are matched by their texts here. The
  // typed array is spread to compare it with a plain list.
  expect([...movedRows(table(before), table(after))]).toEqual(places);
});

test('of two equal rows the one that was not deleted stays', () => {
  const { header, data } = table('NAME | Eva | Eva | Bob');
  // slice keeps the very records, and these decide: the first Eva is gone, the second is at 0, Bob
  // at 1. By texts alone the first Eva would be found at 0 and the second would be missing.
  expect([...movedRows({ header, data }, { header, data: data.slice(1) })]).toEqual([-1, 0, 1]);
});
