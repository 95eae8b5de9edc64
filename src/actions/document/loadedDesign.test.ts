/*
 * Checks on small hand-made records how a design file's content is adapted before a window takes
 * it over.
 */
import { expect, test } from 'vitest';
import { AppSavedRecord, CanvasRecord, DataSourceRecord, ImportRecord } from '../../model/records';
import { repairedRow, transmogrifySavedRecord, withVariableNames } from './loadedDesign';

test('data that an old design kept in its canvas moves out of it', () => {
  const legacy = ImportRecord({ source: '/data/list.csv', header: ['A'], data: [{ A: '1' }] });
  const saved = AppSavedRecord({ canvasRecord: CanvasRecord({ import: legacy }) });
  const { canvasRecord, dataImport } = transmogrifySavedRecord(saved);
  expect(canvasRecord.import).toBeNull();
  expect(dataImport.data).toEqual([{ A: '1' }]);
  expect(dataImport.dataSource).toEqual(
    DataSourceRecord({ resource: 'filename', config: { path: '/data/list.csv' } }),
  );

  // An old import without rows stays in the canvas record, and the file's own data import passes
  // through as the same object.
  const withoutRows = { ...saved, canvasRecord: CanvasRecord({ import: { ...legacy, data: [] } }) };
  expect(transmogrifySavedRecord(withoutRows).dataImport).toBe(saved.dataImport);
});

test('columns take names that variables can have, and their cells follow', () => {
  const data = [{ 'First Name': 'Ann', '3D': 'x', 'DATE:DUE': 'today' }];
  const named = withVariableNames(ImportRecord({ header: ['First Name', '3D', 'DATE:DUE'], data }));
  // No usable name comes from "3D", so its column goes from header and cells alike.
  expect(named.header).toEqual(['First_Name', 'DATE:DUE']);
  expect(named.data).toEqual([{ First_Name: 'Ann', 'DATE:DUE': 'today' }]);
  expect(withVariableNames(named)).toBe(named);
});

test('a selected row past the data becomes the last one', () => {
  const data = Array.from({ length: 5 }, () => ({}));
  // Five rows end at index 4: 12 and 5 lie past it and become 4, while null means nothing to
  // repair.
  expect([12, 5, 4, -1].map((selectedRow) => repairedRow(ImportRecord({ data, selectedRow })))).toEqual([
    4,
    4,
    null,
    null,
  ]);
  // Without the check for empty data this would give -1.
  expect(repairedRow(ImportRecord({ selectedRow: 3 }))).toBeNull();
});
