/*
 * Checks, through tables of old and new design places, which path a moved design stores for its
 * data file and for its print log folder. An empty old place means a design that was never saved.
 */
import { expect, test, vi } from 'vitest';
import { RESOURCE_FILENAME } from '../../import/dataSource';
import {
  AppSavedRecord,
  AppStateRecord,
  DataSourceRecord,
  ImportRecord,
  PrintLogRecord,
} from '../../model/records';
import { movedDataPath, movedLogFolder } from './dataFilePath';

// Each relative path is looked up on disk before it is kept. This answer lets them all pass, so
// the cases need no real files.
vi.mock('../../desktop/window/files', () => ({ stat: async () => ({ kind: 'file' }) }));

// Null means the stored path stays. `/data/list.csv` lies outside `/shop` and stays, while
// `/shop/list.csv` lies within it and shrinks to `list.csv`.
test.each([
  ['a new label beside its list', '/shop/list.csv', '', '/shop/Tag.tqc', 'list.csv'],
  ['a new label elsewhere', '/shop/list.csv', '', '/shop/tags/Tag.tqc', '../list.csv'],
  ['a design that is saved again', 'list.csv', '/shop/Tag.tqc', '/shop/Tag.tqc', null],
  ['one that named the list beside it whole', '/shop/list.csv', '/shop/Tag.tqc', '/shop/Tag.tqc', 'list.csv'],
  ['one whose list lies in a place of its own', '/data/list.csv', '/shop/Tag.tqc', '/shop/Tag.tqc', null],
  ['one that is saved elsewhere', 'list.csv', '/shop/Tag.tqc', '/home/Tag.tqc', '../shop/list.csv'],
  ['an untitled copy', 'list.csv', '/shop/Tag.tqc', null, '/shop/list.csv'],
])('%s names it so that both can move', async (_, path, before, after, expected) => {
  const dataSource = DataSourceRecord({ resource: RESOURCE_FILENAME, config: { path } });
  const saved = before ? AppSavedRecord({ path: before }) : null;
  const state = AppStateRecord({ saved, dataImport: ImportRecord({ dataSource }) });
  expect(await movedDataPath(state, after)).toBe(expected);
});

// Unlike the data path, an unchanged folder comes back as itself, not as null. From `/home`,
// `logs` of `/shop` becomes `../shop/logs`.
test.each([
  ['a new label', '/shop/logs', '', '/shop/Tag.tqc', 'logs'],
  ['a new label in the same folder', '/shop', '', '/shop/Tag.tqc', '.'],
  ['a design that is saved again', 'logs', '/shop/Tag.tqc', '/shop/Tag.tqc', 'logs'],
  ['one that named the folder whole', '/shop/logs', '/shop/Tag.tqc', '/home/Tag.tqc', '/shop/logs'],
  ['one that is saved elsewhere', 'logs', '/shop/Tag.tqc', '/home/Tag.tqc', '../shop/logs'],
  ['an untitled copy', 'logs', '/shop/Tag.tqc', null, '/shop/logs'],
])('the print log of %s stays in its folder', async (_, path, before, after, expected) => {
  const saved = before ? AppSavedRecord({ path: before }) : null;
  const printLog = PrintLogRecord({ path });
  expect(await movedLogFolder({ saved, printLog }, after)).toBe(expected);
});
