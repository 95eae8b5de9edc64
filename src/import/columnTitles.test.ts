/*
 * Checks that the titles tableOf keeps are the ones columnHeading shows.
 */
import { expect, test } from 'vitest';
import { DataSourceRecord } from '../model/records';
import { columnHeading } from './columnTitles';
import { tableOf } from './readers/rows';

test('a title stands beside the name of its column where that lacks letters of it', () => {
  const lines = [
    ['Código', 'Preço/kg', '価格', 'Menge'],
    ['7', '39,90', '498', '2'],
  ];
  const { header, titles, wholeTitles } = tableOf(lines);
  const config = { columnTitles: titles, wholeTitles, titlesInAllLetters: true };
  const source = { header, dataSource: DataSourceRecord({ resource: 'filename', config }) };
  // MENGE stands alone, as its title lost no letter; 価格 has none that a name can keep, so its
  // column is called by its place.
  expect(header.map((name) => columnHeading(source, name))).toEqual([
    'CDIGO · Código',
    'PREO_KG · Preço/kg',
    'COL_C · 価格',
    'MENGE',
  ]);
});
