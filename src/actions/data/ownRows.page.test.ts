/*
 * Drives a real store through lists and orders, and checks that an order's rows only stand in
 * front of the rows the user has set up. The setup before each test loads a design, imports a
 * list, picks a row and types over a price. The tests then send in orders and compare two views of
 * the same state: what the window shows, and what `ownDesign` gives for the design itself.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import deli from '../../../examples/Deli label.tqc?raw';
import { dataSourceRecordForFilename, dataSourceRecordForTable } from '../../import/dataSource';
import { PRINTER_ROWS, PRINTER_ROWS_CHOSEN } from '../../model/constants';
import { appSavedRecordFromJSON } from '../../model/designFile';
import { ownDesign } from '../../model/ownRows';
import { FontMapRecord, PrinterRecord } from '../../model/records';
import { getStore, PRINTER_ENUMERATE_SUCCESS, SAVED_UPDATE, type Store } from '../../model/store';
import { BrowserFontManager } from '../../render/fonts/BrowserFontManager';
import { openDesignPage } from '../../render/testing/designPage';
import { loadFromSaved } from '../document/load';
import { updateLabelConfig } from '../label/label';
import { takeAsBaseline } from '../record/baseline';
import { updateCanvasRecordMinor } from '../record/canvasRecord';
import { hasUnsavedData } from '../record/unsavedChanges';
import { undo } from '../undo';
import { mergeVariables } from '../variables/variableValues';
import { loadImportedVariableRow } from './dataImport';
import { requestVariableImport } from './imports';
import { onOwnRows, showOwnRows } from './ownRows';

vi.mock('../../messages/window/messages', () => ({ notify: () => {}, request: async () => {} }));

let store: Store;
/**
 * Also the expected rows in the tests. Row indexes count from 0, so row 1 is Brie at 4.
 */
const own = [
  { ITEM: 'Ham', PRICE: '3' },
  { ITEM: 'Brie', PRICE: '4' },
];

/** A design with a list of its own, whose second row shows with a price typed over it, and whose first one prints. */
beforeEach(async () => {
  openDesignPage();
  BrowserFontManager.getInstance().fonts = FontMapRecord();
  store = getStore({ frozen: true });
  store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: [PrinterRecord({ id: 'MockImage' })] }));
  await store.dispatch(loadFromSaved({ ...appSavedRecordFromJSON(deli), path: '/Deli label.tqc' }));
  // Without an occasion this counts as the user's own import, so it goes through `storeRows` and
  // not the automatic path that orders take.
  await store.dispatch(
    requestVariableImport(dataSourceRecordForTable(), { header: ['ITEM', 'PRICE'], data: own }),
  );
  await store.dispatch(loadImportedVariableRow(1));
  const { labelConfig, canvasRecord } = store.getState();
  const printerConfig = { ...labelConfig.printerConfig, [PRINTER_ROWS]: '1', [PRINTER_ROWS_CHOSEN]: '1' };
  store.dispatch(updateLabelConfig({ ...labelConfig, printerConfig }));
  // Has to follow the choice of the row, which fills the variables from the list: 3.50 then stands
  // over Brie's 4.
  await store.dispatch(updateCanvasRecordMinor(mergeVariables(canvasRecord.present, { PRICE: '3.50' })));
  await store.dispatch(takeAsBaseline());
  const { saved, dataImport } = store.getState();
  // The saved record gets the rows as they are now, so that unsaved changes found later can't stem
  // from this setup.
  store.dispatch(SAVED_UPDATE({ record: { ...saved!, dataImport } }));
});

/**
 * Shares ITEM with the user's list, lacks PRICE and adds BOX, so both a lost and a foreign column
 * would show up in `facts`.
 */
const order = (name: string, ...items: string[]) =>
  store.dispatch(
    requestVariableImport(
      dataSourceRecordForFilename(`/${name}`, { isOrder: true }),
      { header: ['ITEM', 'BOX'], data: items.map((ITEM) => ({ ITEM, BOX: '9' })) },
      { isAutomatic: true },
    ),
  );

/**
 * The default is evaluated at each call, so `facts()` reads the store as it is at that moment.
 */
const facts = ({ dataImport, labelConfig, canvasRecord } = store.getState()) => ({
  rows: dataImport.data,
  row: dataImport.selectedRow,
  prints: labelConfig.printerConfig[PRINTER_ROWS],
  values: Object.fromEntries(
    canvasRecord.present.variablesCached
      .filter(({ name }) => ['ITEM', 'PRICE', 'BOX'].includes(name))
      .map(({ name, value }) => [name, value]),
  ),
});
const before = { rows: own, row: 1, prints: '1', values: { ITEM: 'Brie', PRICE: '3.50' } };

test('Orders come and go without a change of the design, which keeps what was set up for its own rows', async () => {
  await order('1.csv', 'X');
  // A second order replaces the first, and must not take the first one's rows for the user's own.
  await order('2.csv', 'Y', 'Z');
  await store.dispatch(loadImportedVariableRow(1));
  expect(facts().values).toMatchObject({ ITEM: 'Z', BOX: '9' });
  expect(facts(ownDesign(store.getState()))).toEqual(before);
  expect(hasUnsavedData(store.getState())).toBe(false);
  await store.dispatch(showOwnRows());
  expect(facts()).toEqual(before);
  expect(hasUnsavedData(store.getState())).toBe(false);
});

test('What is meant for the design finds its own rows, and leaves the order in sight', async () => {
  await order('1.csv', 'X', 'Y');
  await store.dispatch(loadImportedVariableRow(1));
  const shown = facts();
  // The action's result is taken while the own rows show; the next line finds the order back at
  // its second row.
  expect(await store.dispatch(onOwnRows(async () => facts()))).toEqual(before);
  expect(facts()).toEqual(shown);
  expect(facts(ownDesign(store.getState()))).toEqual(before);
});

test('A list that the user imports takes the place of his own, and undo brings that back', async () => {
  await order('1.csv', 'X');
  const data = [{ ITEM: 'New', PRICE: '1' }];
  await store.dispatch(
    requestVariableImport(dataSourceRecordForFilename('/new.csv'), { header: ['ITEM', 'PRICE'], data }),
  );
  expect(facts(ownDesign(store.getState())).rows).toEqual(data);
  // Undo is called with an order in sight, and has to take back the import of the new list, not
  // the order.
  await order('2.csv', 'Y');
  await store.dispatch(undo());
  expect(facts()).toMatchObject({ rows: own, values: { ITEM: 'Brie' } });
});
