/*
 * Follows corrections through repeated readings of a list: correctionsAfter records what was
 * typed, and withCorrections carries it over to the new rows. The result of one step is the
 * starting point of the next.
 */
import { expect, test } from 'vitest';
import { correctionsAfter, withCorrections } from './corrections';

test('Corrections whose rows are gone for now wait for them, whatever is corrected meanwhile', () => {
  const header = ['NO', 'NAME'];
  const list = [
    { NO: '1', NAME: 'Ana' },
    { NO: '2', NAME: 'Ben' },
    { NO: '3', NAME: 'Cem' },
  ];
  const cells = ['Anna', 'Benn'].map((value, index) => ({ index, header: 'NAME', value }));
  const first = { header, data: list, corrections: [] };
  const corrections = correctionsAfter(first, cells);
  const data = list.map((row, index) => ({ ...row, NAME: cells[index]?.value ?? row.NAME }));
  // The file is written in two steps.
  const half = { header, ...withCorrections({ header, data, corrections }, { header, data: list.slice(2) }) };
  // Row 3 stands at index 0 while the others are missing. Its correction must not push out the two
  // that wait without an index.
  const edited = {
    header,
    data: [{ NO: '3', NAME: 'Kem' }],
    corrections: correctionsAfter(half, [{ index: 0, header: 'NAME', value: 'Kem' }]),
  };
  // All three find their rows by NO, and "Kem" moves from index 0 to 2.
  const whole = withCorrections(edited, { header, data: list });
  expect(whole.data.map(({ NAME }) => NAME)).toEqual(['Anna', 'Benn', 'Kem']);
});

test("A customer's next order with the same article doesn't get what was corrected in the last one", () => {
  const header = ['ORDER', 'NAME', 'ITEM', 'STATE'];
  const order = (ORDER: string, STATE: string) => ({ ORDER, NAME: 'Ann Lee', ITEM: '1 x Mug', STATE });
  const list = { header, data: [order('1055', 'new')], corrections: [] };
  const corrections = correctionsAfter(list, [{ index: 0, header: 'ITEM', value: '2 x Mug' }]);
  const edited = { header, data: [{ ...order('1055', 'new'), ITEM: '2 x Mug' }], corrections };
  // Every call starts from the same edited list, so the two checks don't affect each other.
  const itemsOf = (...data: (typeof list)['data']) =>
    withCorrections(edited, { header, data }).data.map(({ ITEM }) => ITEM);
  expect(itemsOf(order('1056', 'new'))).toEqual(['1 x Mug']);
  // ORDER is the first column besides the corrected one and names the row. A new STATE therefore
  // doesn't matter, as long as ITEM still has its old source text.
  expect(itemsOf(order('1056', 'new'), order('1055', 'paid'))).toEqual(['1 x Mug', '2 x Mug']);
});
