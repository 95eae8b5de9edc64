/*
 * Tests that an imported list, the label's variables, the rows chosen to print and the undo steps
 * keep agreeing, by sending the actions to a real store. Before each test the deli example is
 * loaded and its import data cleared. Lists then come in either as somebody's import, which is an
 * undo step, or as an automatic change, which is none. The tests read the outcome from the state:
 * the variables, the table, the text of the chosen rows and the notes.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import deli from '../../../examples/Deli label.tqc?raw';
import { dataSourceRecordForFilename, isSameList } from '../../import/dataSource';
import { PRINTER_ROWS, PRINTER_ROWS_CHOSEN } from '../../model/constants';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../../model/designFile';
import { getOpenFile } from '../../model/openFile';
import { FontMapRecord, type ImportRecord, PrinterRecord } from '../../model/records';
import { getStore, PRINTER_ENUMERATE_SUCCESS, type Store } from '../../model/store';
import { BrowserFontManager } from '../../render/fonts/BrowserFontManager';
import { openDesignPage } from '../../render/testing/designPage';
import { loadFromSaved } from '../document/load';
import { closeNotes } from '../document/notes';
import { updateLabelConfig } from '../label/label';
import { requestSelection } from '../objects/selection';
import { updateCanvasRecord } from '../record/canvasRecord';
import { hasUnsavedData } from '../record/unsavedChanges';
import { redo, undo } from '../undo';
import { mergeVariables } from '../variables/variableValues';
import { clearImportData, loadImportedVariableRow } from './dataImport';
import { type Occasion, requestVariableImport } from './imports';
import { lostColumns } from './shownColumns';
import {
  addColumnToTable,
  addRowToTable,
  deleteColumnInTable,
  deleteRowInTable,
  removeEmptyRows,
  reorderColumns,
  setupNewTable,
  updateImportedCells,
  updateImportedData,
} from './table';

// Window messages go nowhere here, so the actions run without another process to answer them.
vi.mock('../../messages/window/messages', () => ({ notify: () => {}, request: async () => {} }));

let store: Store;

beforeEach(async () => {
  openDesignPage();
  BrowserFontManager.getInstance().fonts = FontMapRecord();
  store = getStore({ frozen: true });
  store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: [PrinterRecord({ id: 'MockImage' })] }));
  const saved = appSavedRecordFromJSON(deli);
  await store.dispatch(loadFromSaved({ ...saved, path: '/Deli label.tqc' }));
  // Tests begin without a list, whatever the example had imported. Its variables stay, and tests
  // use some of them, such as PRODUCT and USE_BY.
  await store.dispatch(clearImportData());
});

const dataImport = () => store.getState().dataImport;
/**
 * Reads the present step, so the result follows undo and redo.
 */
const variables = () => {
  const { variablesCached } = store.getState().canvasRecord.present;
  return Object.fromEntries(variablesCached.map(({ name, value }) => [name, value]));
};
/**
 * Imports rows as "/list.csv", so a second call reads the same list again. The columns are the
 * keys of the first row, so there must be one. Without an occasion it counts as an import by
 * somebody.
 */
const take = (data: ImportRecord['data'], occasion?: Occasion) =>
  store.dispatch(
    requestVariableImport(
      dataSourceRecordForFilename('/list.csv'),
      { header: Object.keys(data[0]!), data },
      occasion,
    ),
  );
/**
 * The second cell follows from the first, which shows whether the label took both from the same
 * row.
 */
const cheeses = (...names: readonly string[]) => names.map((NAME) => ({ NAME, SHELF: `of ${NAME}` }));

test('columns become variables that hold the selected row, and one undo brings back what was there', async () => {
  const before = variables();
  await take(cheeses('Brie', 'Feta'));
  expect(variables()).toMatchObject({ NAME: 'Brie', SHELF: 'of Brie' });
  expect(hasUnsavedData(store.getState())).toBe(true);
  // Looking through the rows is one step.
  for (const row of [1, 0, 1]) await store.dispatch(loadImportedVariableRow(row));
  expect(variables()).toMatchObject({ NAME: 'Feta', SHELF: 'of Feta' });
  // The first undo takes back all three looks at rows and returns to row 0; the second takes back
  // the import itself.
  await store.dispatch(undo());
  expect(dataImport().selectedRow).toBe(0);
  await store.dispatch(undo());
  expect(variables()).toEqual(before);
  expect(dataImport()).toMatchObject({ dataSource: null, data: [], selectedRow: -1 });
  await store.dispatch(redo());
  expect(variables()).toMatchObject({ NAME: 'Brie', SHELF: 'of Brie' });
  expect(dataImport().data).toHaveLength(2);
});

test('a new list says which typed values it replaces, and only those', async () => {
  const typed = mergeVariables(store.getState().canvasRecord.present, { USE_BY: '5 March 2028' });
  await store.dispatch(updateCanvasRecord(typed));
  await take([{ USE_BY: '1 May 2027', SHELF: '4' }]);
  const replaced = () => getOpenFile().notes.filter(({ text }) => text.includes('replace what was typed'));
  expect(replaced()).toMatchObject([{ text: expect.stringContaining('USE_BY "5 March 2028"') }]);
  await store.dispatch(undo());
  // The note belongs to the step: undo takes it away, and redo tells it again.
  expect(replaced()).toEqual([]);
  expect(variables()).toMatchObject({ USE_BY: '5 March 2028' });
  await store.dispatch(redo());
  expect(replaced()).toHaveLength(1);
  closeNotes();
  // The same list again replaces nothing that was typed.
  await take([{ USE_BY: '2 May 2027', SHELF: '4' }]);
  // What is replaced this time, "1 May 2027", came from the list, so there is nothing typed to
  // tell.
  expect(replaced()).toEqual([]);
});

test('a column that the label shows is missed until a list has it, whoever imports, or undo brings it back', async () => {
  const missed = () => lostColumns(store.getState());
  await take([{ USE_BY: '1 May 2027', SHELF: '4' }]);
  // The second import replaces a list that lacks USE_BY already, so comparing it with the list
  // before would not show the loss. The third one comes automatically and must not hide the loss
  // either.
  for (const isAutomatic of [false, false, true]) {
    await take([{ SHELF: '4' }], { isAutomatic });
    expect(missed()).toEqual(['USE_BY']);
  }
  // Whether or not its title names the kind.
  for (const title of ['DATE:USE_BY', 'USE_BY']) {
    await take([{ [title]: '', SHELF: '4' }]);
    expect(missed()).toEqual([]);
  }
  await take([{ SHELF: '4' }]);
  await store.dispatch(undo());
  expect(missed()).toEqual([]);
});

test('"Remove All Data" leaves nothing of the row that the label showed', async () => {
  // The whole record is searched as text, so "Eva" may be left neither in a variable nor anywhere
  // else in it.
  const present = () => store.getState().canvasRecord.present;
  await take([{ PRODUCT: 'Eva' }]);
  expect(JSON.stringify(present())).toContain('Eva');
  await store.dispatch(clearImportData());
  expect(JSON.stringify(present())).not.toContain('Eva');
});

test('rows that change by themselves are no step, and older steps show them as they are now', async () => {
  await take(cheeses('Brie', 'Feta', 'Gouda'));
  await store.dispatch(loadImportedVariableRow(2));
  const { past } = store.getState().canvasRecord;
  // Gouda was shown at index 2 and is gone, so the shown index becomes the smaller of 2 and 1,
  // which is Old Gouda.
  await take(cheeses('Brie', 'Old Gouda'), { isAutomatic: true });
  // The last row, now that there is no third one.
  expect(variables()).toMatchObject({ NAME: 'Old Gouda' });
  // Compares by identity: the automatic change must leave the very same list of past steps, not an
  // equal copy.
  expect(store.getState().canvasRecord.past).toBe(past);
  // Whatever is selected by then.
  await store.dispatch(requestSelection([store.getState().canvasRecord.present.objects[0]!.id]));
  await store.dispatch(undo());
  expect(variables()).toMatchObject({ NAME: 'Brie' });
  await store.dispatch(redo());
  expect(variables()).toMatchObject({ NAME: 'Old Gouda' });

  await store.dispatch(updateImportedData({ index: 1, header: 'NAME', value: 'Mine' }));
  await take(cheeses('Brie', 'New Gouda'), { isAutomatic: true });
  // Takes back the edit to "Mine". The row then reads New Gouda, as the list has it now, and not
  // Old Gouda, as it was when the step was made.
  await store.dispatch(undo());
  expect(variables()).toMatchObject({ NAME: 'New Gouda' });
});

const rowsToPrint = () => store.getState().labelConfig.printerConfig[PRINTER_ROWS];
/**
 * Rows that were chosen stand under both keys, and typed ones under the first alone. This
 * difference decides whether the numbers follow their rows when the list changes.
 */
const chooseRows = (text: string, isTyped = false) => {
  const { labelConfig } = store.getState();
  const rows = { [PRINTER_ROWS]: text, [PRINTER_ROWS_CHOSEN]: isTyped ? null : text };
  const printerConfig = { ...labelConfig.printerConfig, ...rows };
  store.dispatch(updateLabelConfig({ ...labelConfig, printerConfig }));
};
/**
 * The same list read again without anybody asking for it, so no undo step comes of it.
 */
const changed = (data: ImportRecord['data']) => take(data, { isAutomatic: true });

test('the shown row and the chosen ones stay the same when their list gets rows, columns and another order', async () => {
  await take(cheeses('Brie', 'Feta', 'Gouda', 'Tilsit'));
  await store.dispatch(loadImportedVariableRow(2));
  // Numbers count from 1 and keep their order and copies: Tilsit twice, then Feta and Gouda.
  // Appenzeller in front moves each by one, which gives 5(x2) and 3-4.
  chooseRows('4(x2), 2-3');
  await changed(cheeses('Appenzeller', 'Brie', 'Feta', 'Gouda', 'Tilsit'));
  expect([variables().NAME, rowsToPrint()]).toEqual(['Gouda', '5(x2), 3-4']);
  const names = ['Tilsit', 'Gouda', 'Feta', 'Brie'];
  // The order is reversed and a column is added. Tilsit is now row 1, Feta 3 and Gouda 2; as 3, 2
  // runs backwards, it doesn't become a range.
  await changed(cheeses(...names).map((row, index) => ({ PRICE: String(index), ...row })));
  expect([variables().NAME, rowsToPrint()]).toEqual(['Gouda', '1(x2), 3, 2']);
  // Numbers that somebody has typed mean what they say.
  chooseRows('1', true);
  // Row 1 is now Brie instead of Tilsit. The typed "1" stays nevertheless, while the shown Gouda
  // is followed from index 1 to 2.
  await changed(cheeses('Brie', ...names));
  expect([variables().NAME, rowsToPrint()]).toEqual(['Gouda', '1']);
});

test('undo and redo of a list leave the choice of all rows, and bring back what was chosen from each', async () => {
  await take(cheeses('Brie', 'Feta'));
  chooseRows('2');
  await take(cheeses('Gouda', 'Tilsit', 'Ziger'));
  chooseRows('1, 3');
  // Going back to the first list also brings back the choice made in it, since "1, 3" was about
  // rows of the other one.
  await store.dispatch(undo());
  expect(rowsToPrint()).toBe('2');
  // "ALL" fits any list, so neither redo nor undo puts the earlier "1, 3" or "2" in its place.
  chooseRows('ALL', true);
  await store.dispatch(redo());
  await store.dispatch(undo());
  expect(rowsToPrint()).toBe('ALL');
});

test('undo shows the row again that showed before, wherever it is by now', async () => {
  await take(cheeses('Brie', 'Feta', 'Gouda'));
  await store.dispatch(loadImportedVariableRow(1));
  // This edit is a step of its own between two looks at rows. Without it, both looks would be one
  // step, and undo would not stop at Feta.
  await store.dispatch(updateImportedData({ index: 2, header: 'SHELF', value: 'top' }));
  await store.dispatch(loadImportedVariableRow(2));
  await changed(cheeses('Appenzeller', 'Brie', 'Feta', 'Gouda'));
  expect(variables()).toMatchObject({ NAME: 'Gouda', SHELF: 'top' });
  // Feta stood at index 1 when the step was made and stands at 2 since Appenzeller came in front.
  // Undo has to find the row, not the number.
  await store.dispatch(undo());
  expect(variables()).toMatchObject({ NAME: 'Feta' });
});

test('chosen rows that are gone leave the choice with one note, and the shown one its place', async () => {
  // Takes the listed rows out of the notes about gone ones; a note on anything else adds nothing.
  const told = () => getOpenFile().notes.flatMap(({ text }) => text.match(/don't print: (.*)\./)?.[1] ?? []);
  await take(cheeses('Brie', 'Feta', 'Gouda', 'Tilsit'));
  await store.dispatch(loadImportedVariableRow(1));
  chooseRows('2-3, 4(x5)');
  // Feta was row 2 and the shown one. Gouda moves up to its place and is shown, and of the choice
  // there remain Gouda as 2 and Tilsit as 3 with its five copies.
  await changed(cheeses('Brie', 'Gouda', 'Tilsit'));
  expect([variables().NAME, rowsToPrint(), told()]).toEqual(['Gouda', '2, 3(x5)', ['"Feta, of Feta"']]);
  // The shown row prints.
  await changed(cheeses('Brie'));
  // Without any chosen row left, the setting is null. The new note has replaced the one about
  // Feta, so just the rows that went this time are told.
  expect([variables().NAME, rowsToPrint(), told()]).toEqual([
    'Brie',
    null,
    ['"Gouda, of Gouda", "Tilsit, of Tilsit"'],
  ]);
});

test('a list of new orders shows the one in the same place', async () => {
  await take(cheeses('Order 1', 'Order 2', 'Order 3'));
  await store.dispatch(loadImportedVariableRow(1));
  // No old order is in the new list, so the place decides: index 1 shows Order 5. In the list of
  // one row after it, the smaller of 1 and 0 shows Order 7.
  await changed(cheeses('Order 4', 'Order 5', 'Order 6'));
  expect(variables().NAME).toBe('Order 5');
  await changed(cheeses('Order 7'));
  expect(variables().NAME).toBe('Order 7');
});

test('what was typed over a row stays while its source says the same there', async () => {
  await take([{ NAME: 'Brie', PRICE: '5', NOTE: '' }]);
  const record = store.getState().canvasRecord.present;
  // Types over two cells of the shown row. The source then changes PRICE from 5 to 6, so the typed
  // 4 gives way; its NOTE is still empty, so "ripe" stays.
  await store.dispatch(updateCanvasRecord(mergeVariables(record, { PRICE: '4', NOTE: 'ripe' })));
  await changed([
    { NAME: 'Ziger', PRICE: '3', NOTE: '' },
    { NAME: 'Brie', PRICE: '6', NOTE: '' },
  ]);
  expect(variables()).toMatchObject({ NAME: 'Brie', PRICE: '6', NOTE: 'ripe' });
  // The first cell belongs to a row that isn't shown and must not reach the label. The second
  // renames the shown row, which the label follows without losing "ripe".
  await store.dispatch(
    updateImportedCells([
      { index: 0, header: 'NOTE', value: 'fresh' },
      { index: 1, header: 'NAME', value: 'Brie de Melun' },
    ]),
  );
  expect(variables()).toMatchObject({ NAME: 'Brie de Melun', PRICE: '6', NOTE: 'ripe' });
});

test('a corrected typo stays, also in rows that move, until its source changes there', async () => {
  await take([
    { NAME: 'Bri', PRICE: '5' },
    { NAME: 'Feta', PRICE: '4' },
    { NAME: 'Gouda', PRICE: '3' },
  ]);
  const correct = (index: number, header: string, value: string) => ({ index, header, value });
  const cells = [correct(0, 'NAME', 'Brie'), correct(1, 'PRICE', '4.50'), correct(2, 'PRICE', '3.50')];
  // The table has three rows, so index 3 adds a fourth, Ziger, which the source never has.
  await store.dispatch(updateImportedCells([...cells, correct(3, 'NAME', 'Ziger')]));
  const table = () => dataImport().data.map(({ NAME, PRICE }) => `${NAME} ${PRICE}`);
  const source = [
    { NAME: 'Gouda', PRICE: '2' },
    { NAME: 'Bri', PRICE: '5' },
    { NAME: 'Feta', PRICE: '4' },
  ];
  // The source has changed Gouda's price from 3 to 2, so the corrected 3.50 is dropped. It still
  // says "Bri" and 4, so "Brie" and 4.50 stay, in their new places. Ziger stays at the end.
  const expected = ['Gouda 2', 'Brie 5', 'Feta 4.50', 'Ziger '];
  await changed(source);
  expect(table()).toEqual(expected);
  // Written in two steps.
  await changed(source.slice(0, 1));
  // For one reading just Gouda was there. The corrections of the two absent rows must outlast that
  // and apply again when the rows are back.
  await changed(source);
  expect(table()).toEqual(expected);
  // The file that the design is saved in keeps them.
  const { dataImport: record } = store.getState();
  const saved = appSavedRecordToJSON({ ...appSavedRecordFromJSON(deli), dataImport: record });
  await store.dispatch(loadFromSaved({ ...appSavedRecordFromJSON(saved), path: '/a.tqc' }));
  // After saving and loading, the corrections still have to find their rows by content, since the
  // reversed order puts them elsewhere.
  await changed([...source].reverse());
  expect(table()).toEqual(['Feta 4.50', 'Brie 5', 'Gouda 2', 'Ziger ']);
});

test.each(['/list.csv', '/list 2.csv'])(
  'whoever loads %s gets what stands there, and what was corrected with undo',
  async (path) => {
    await take(cheeses('Bri', 'Feta'));
    await store.dispatch(updateImportedData({ index: 0, header: 'NAME', value: 'Brie' }));
    // The source still has the typo. An automatic reading would keep the correction, but an import
    // by somebody takes the source as it stands, be it the same file or another one.
    const read = { header: ['NAME'], data: [{ NAME: 'Bri' }] };
    await store.dispatch(requestVariableImport(dataSourceRecordForFilename(path), read));
    expect(variables().NAME).toBe('Bri');
    const notes = getOpenFile().notes.map(({ text }) => text);
    expect(notes).toContain('The list comes without what was corrected: "Brie". Undo brings it back.');
    await store.dispatch(undo());
    expect(variables().NAME).toBe('Brie');
    // Undo restores the correction itself and not just the corrected text.
    expect(dataImport().corrections).toHaveLength(1);
  },
);

test('a correction whose row has gone with an earlier list is none that a new one comes without', async () => {
  await take(cheeses('Bri', 'Feta'));
  await store.dispatch(updateImportedData({ index: 0, header: 'NAME', value: 'Brie' }));
  // This change takes the corrected row out of the table, so the next import has no correction to
  // lose and nothing to tell.
  await changed(cheeses('Gouda'));
  await take(cheeses('Quark'));
  expect(getOpenFile().notes.filter(({ text }) => text.includes('corrected'))).toEqual([]);
});

test.each([{ isAutomatic: true }, {}])(
  'a contact without an entry has an empty one: %o',
  async (occasion) => {
    const read = (data: ImportRecord['data']) => {
      const contacts = dataSourceRecordForFilename('/contact.vcf');
      return store.dispatch(
        requestVariableImport(contacts, { header: Object.keys(data[0]!), data }, occasion),
      );
    };
    await read([{ PRODUCT: 'Ann', USE_BY: '1 May 2027' }]);
    // A contact without USE_BY has simply left it empty. The old date must not stay on the label,
    // and the column isn't missed as it would be in a table.
    await read([{ PRODUCT: 'Bo' }]);
    expect(variables()).toMatchObject({ PRODUCT: 'Bo', USE_BY: '' });
    expect(lostColumns(store.getState())).toEqual([]);
    await read([{ PRODUCT: 'Cy', USE_BY: '2 May 2027' }]);
    expect(variables()).toMatchObject({ PRODUCT: 'Cy', USE_BY: '2 May 2027' });
  },
);

test('what was corrected stays when the sheet of the list gets another name', async () => {
  const read = (sheet: string, isAutomatic: boolean) => {
    // File and place of the sheet stay the same and just its name changes, so the second reading
    // has to count as the same list and keep "Brie".
    const source = dataSourceRecordForFilename('/list.xlsx', { importIndex: 0, indexNames: [sheet] });
    const data = [{ NAME: 'Bri' }, { NAME: 'Feta' }, { NAME: 'Gouda' }];
    return store.dispatch(requestVariableImport(source, { header: ['NAME'], data }, { isAutomatic }));
  };
  await read('1 May', false);
  await store.dispatch(updateImportedData({ index: 0, header: 'NAME', value: 'Brie' }));
  await read('2 May', true);
  expect(dataImport().data.map(({ NAME }) => NAME)).toEqual(['Brie', 'Feta', 'Gouda']);
});

test.each([
  [0, true],
  [1, false],
])('of two sheets with new names, the one in place %i is the same list: %s', (importIndex, isSame) => {
  // Both sheets get new names, as from "Food 1 May" to "Food 2 May", so no name is found again and
  // the place decides: 0 matches 0, and 1 doesn't.
  const read = (index: number, day: string) =>
    dataSourceRecordForFilename('/list.xlsx', {
      importIndex: index,
      indexNames: [`Food ${day}`, `Wine ${day}`],
    });
  expect(isSameList(read(0, '1 May'), read(importIndex, '2 May'))).toBe(isSame);
});

test('in the own table the shown row and the chosen ones stay the same, also through undo', async () => {
  await store.dispatch(setupNewTable());
  // Removes the columns that the design's variables gave the table, so that rows consist of NAME
  // alone.
  for (const name of dataImport().header) await store.dispatch(deleteColumnInTable(name));
  await store.dispatch(addColumnToTable('NAME'));
  // Bo stands there twice, so the cells alone can't tell which of the two rows is deleted below.
  const cells = ['Ann', 'Bo', 'Bo', 'Cid'].map((value, index) => ({ index, header: 'NAME', value }));
  await store.dispatch(updateImportedCells(cells));
  await store.dispatch(loadImportedVariableRow(3));
  chooseRows('3-4');
  // Deletes the first Bo. Cid moves from index 3 to 2, and the chosen rows 3-4, the second Bo and
  // Cid, become 2-3.
  await store.dispatch(deleteRowInTable(1));
  await store.dispatch(addColumnToTable('CITY'));
  expect([variables().NAME, dataImport().selectedRow, rowsToPrint()]).toEqual(['Cid', 2, '2-3']);
  // One undo for the column and one for the row; shown index and choice return to the old numbers.
  await store.dispatch(undo());
  await store.dispatch(undo());
  expect([variables().NAME, dataImport().selectedRow, rowsToPrint()]).toEqual(['Cid', 3, '3-4']);
});

test.each([{ isAutomatic: true }, {}])(
  'a column that the file has lost prints no old value: %o',
  async (occasion) => {
    await take([{ PRODUCT: 'Brie', NOTE: 'ripe' }]);
    // The design has a variable PRODUCT that this list doesn't fill. If it kept "Brie", that would
    // print beside the values of Feta, so it is emptied.
    await take([{ NAME: 'Feta', NOTE: 'salty' }], occasion);
    expect(variables()).toMatchObject({ PRODUCT: '', NAME: 'Feta' });
  },
);

test('a changed file leaves a saved design saved', async () => {
  await take(cheeses('Brie'));
  const { dataImport: record, canvasRecord } = store.getState();
  const saved = appSavedRecordFromJSON(deli);
  // Loads the present state as a saved design, so that it is what unsaved changes are measured
  // against from here on.
  await store.dispatch(
    loadFromSaved({ ...saved, path: '/a.tqc', dataImport: record, canvasRecord: canvasRecord.present }),
  );
  expect(hasUnsavedData(store.getState())).toBe(false);
  // The label now shows another value, but it came from the file and nobody has changed the
  // design.
  await take(cheeses('Feta'), { isAutomatic: true });
  expect(variables()).toMatchObject({ NAME: 'Feta' });
  expect(hasUnsavedData(store.getState())).toBe(false);
});

test('a table begins with the variables of the design, and always has a row to type in', async () => {
  await store.dispatch(setupNewTable());
  expect(dataImport()).toMatchObject({ editing: true, dataSource: { resource: 'table' }, selectedRow: 0 });
  const { header, data } = dataImport();
  expect(header).toContain('PRODUCT');
  expect(Object.keys(data[0]!)).toEqual(header);
  await store.dispatch(updateImportedData({ index: 0, header: 'PRODUCT', value: 'Brie' }));
  expect(variables()).toMatchObject({ PRODUCT: 'Brie' });
  // The first undo takes back the cell, the second the table itself.
  await store.dispatch(undo());
  await store.dispatch(undo());
  expect(dataImport()).toMatchObject({ editing: false, dataSource: null });
  await store.dispatch(setupNewTable());

  // Deleting the last row leaves an empty one with a cell for each column, so there is still a
  // place to type.
  await store.dispatch(deleteRowInTable(0));
  expect(dataImport().data).toEqual([Object.fromEntries(header.map((name) => [name, '']))]);
  // The names come from the first table; the second was made from the same variables and has the
  // same columns. Once the last column is gone, no row stays either, and the index is -1 as
  // without a list.
  for (const name of header) await store.dispatch(deleteColumnInTable(name));
  expect(dataImport()).toMatchObject({ header: [], data: [], selectedRow: -1 });
});

test('cells, rows and columns of a table change the label, each by one step', async () => {
  await store.dispatch(setupNewTable());
  for (const name of dataImport().header) await store.dispatch(deleteColumnInTable(name));
  await store.dispatch(addColumnToTable('NAME'));
  // Kept to show that adding a column whose name exists already leaves even this value as it was.
  const { renderUid } = dataImport();
  await store.dispatch(addColumnToTable('NAME'));
  expect(dataImport()).toMatchObject({ header: ['NAME'], data: [{ NAME: '' }], selectedRow: 0, renderUid });
  await store.dispatch(addColumnToTable('CITY'));
  // The table has one row, so writing to index 2 also creates the empty row between. All of it is
  // one step: the undo below goes back to one row.
  await store.dispatch(
    updateImportedCells([
      { index: 0, header: 'NAME', value: 'Ann' },
      { index: 2, header: 'NAME', value: 'Bo' },
    ]),
  );
  expect(dataImport().data).toEqual([
    { NAME: 'Ann', CITY: '' },
    { NAME: '', CITY: '' },
    { NAME: 'Bo', CITY: '' },
  ]);
  expect(variables().NAME).toBe('Ann');
  await store.dispatch(undo());
  expect([dataImport().data.length, variables().NAME]).toEqual([1, '']);
  await store.dispatch(redo());

  await store.dispatch(loadImportedVariableRow(2));
  // Changes row 0 while row 2 is shown, so the label must keep Bo.
  await store.dispatch(updateImportedData({ index: 0, header: 'NAME', value: 'Cid' }));
  expect(variables().NAME).toBe('Bo');
  // The empty row in the middle goes, and Bo stays selected while its index falls from 2 to 1.
  await store.dispatch(removeEmptyRows());
  expect(dataImport()).toMatchObject({ data: [{ NAME: 'Cid' }, { NAME: 'Bo' }], selectedRow: 1 });
  // The new row doesn't take over the selection.
  await store.dispatch(addRowToTable());
  expect(dataImport()).toMatchObject({ selectedRow: 1 });
  await store.dispatch(reorderColumns(['CITY', 'NAME']));
  expect(dataImport().data[0]).toEqual({ CITY: '', NAME: 'Cid' });
});
