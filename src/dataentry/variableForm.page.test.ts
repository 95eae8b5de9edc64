/*
 * Runs the variable actions and the two variable forms against a real store that holds an example
 * design. The tests share a pattern: change something through forms or actions, flush pending
 * changes, then compare the record, often after one undo. They pin down when typed text is stored,
 * what counts as one undo step, and when a variable may vanish.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import deli from '../../examples/Deli label.tqc?raw';
import { loadImportedVariableRow } from '../actions/data/dataImport';
import { requestVariableImport } from '../actions/data/imports';
import { loadFromSaved } from '../actions/document/load';
import { updateCanvasRecord } from '../actions/record/canvasRecord';
import { undo } from '../actions/undo';
import { addObjectShowing, addVariable } from '../actions/variables/addVariable';
import { removeVariable, updateVariable } from '../actions/variables/variables';
import { dataSourceRecordForFilename } from '../import/dataSource';
import { appSavedRecordFromJSON } from '../model/designFile';
import { FontMapRecord, PrinterRecord } from '../model/records';
import { getStore, PRINTER_ENUMERATE_SUCCESS, type Store } from '../model/store';
import { KV_DATA_KEY, KV_DATA_KEY_LC } from '../model/variableKinds';
import { BrowserFontManager } from '../render/fonts/BrowserFontManager';
import { openDesignPage } from '../render/testing/designPage';
import { formReducer } from '../widgets/form/formReducer';
import { changeField, storePendingChanges } from '../widgets/form/forms';
import { settingsOf } from './editors/keyValue/pairs';
import { settingsForm, variableForm } from './variableForm';

// Vitest hoists this above the imports, so the actions already load the silent messages.
vi.mock('../messages/window/messages', () => ({ notify: () => {}, request: async () => {} }));

let store: Store;

// Each test gets its own store and a freshly loaded design, so names and values such as PRICE at
// 24.90 can be taken for granted.
beforeEach(async () => {
  openDesignPage();
  BrowserFontManager.getInstance().fonts = FontMapRecord();
  store = getStore({ form: formReducer, frozen: true });
  store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: [PrinterRecord({ id: 'MockImage' })] }));
  await store.dispatch(loadFromSaved({ ...appSavedRecordFromJSON(deli), path: '/Deli label.tqc' }));
});

/**
 * Functions and not constants, because the record must be read anew after each dispatch.
 */
const record = () => store.getState().canvasRecord.present;
const variable = (name: string) => record().variablesCached.find((known) => known.name === name);

test('What was typed a moment ago never reaches the row that is chosen next', async () => {
  store.dispatch(changeField(variableForm, 'PRODUCT', 'Brie'));
  store.dispatch(changeField(variableForm, 'PRICE', '7'));
  // The typed values are still pending here. They must be stored before the new row is loaded, as
  // a step of its own.
  await store.dispatch(loadImportedVariableRow(1));
  // A late flush must find nothing left that could overwrite the new row. The undo below then
  // shows that 'Brie' and '7' were stored and not lost.
  await store.dispatch(storePendingChanges());
  expect([variable('PRODUCT')?.value, variable('PRICE')?.value]).toEqual(['Fennel Salami', '31.50']);
  await store.dispatch(undo());
  expect([variable('PRODUCT')?.value, variable('PRICE')?.value]).toEqual(['Brie', '7']);
});

test('One undo brings back the pairs that both ways of looking them up read', async () => {
  const before = variable('COUNTRIES')!.config;
  // The settings are dispatched one by one but flushed together, which is why a single undo is
  // enough to restore them all.
  for (const [key, value] of Object.entries(settingsOf([['FR', 'France']])))
    store.dispatch(changeField(settingsForm('COUNTRIES'), key, value));
  await store.dispatch(storePendingChanges());
  expect(variable('COUNTRIES')!.config[KV_DATA_KEY]).toEqual(new Map([['FR', 'France']]));
  // The second map has its keys in lower case: FR becomes fr, while the value France is left as it
  // is.
  expect(variable('COUNTRIES')!.config[KV_DATA_KEY_LC]).toEqual(new Map([['fr', 'France']]));
  await store.dispatch(undo());
  expect(variable('COUNTRIES')!.config).toEqual(before);
});

test('A new variable comes with its text in one step, and never in place of one that is there', async () => {
  const { length } = record().objects;
  // Only kind and name are given, so the value and the format expected below are defaults of the
  // kind.
  expect(await store.dispatch(addVariable({ kind: 'DATE', name: 'OPENED' }))).toBe(true);
  expect(record().objects.at(-1)).toMatchObject({ selected: false, config: { text: '{DATE:OPENED}' } });
  expect(variable('OPENED')).toMatchObject({ kind: 'DATE', value: 'next month', config: { format: 'll' } });
  await store.dispatch(undo());
  // One undo takes back the text object and the variable together.
  expect([record().objects.length, variable('OPENED')]).toEqual([length, undefined]);

  // A taken name is refused when a variable is added by name.
  expect(await store.dispatch(addVariable({ kind: '', name: 'PRICE' }))).toBe(false);
  // Here the existing variable is used instead: it keeps its kind and its value, and the reference
  // in the text is rewritten from {FORMAT:PRICE} to {PRICE}.
  await store.dispatch(addObjectShowing([{ kind: 'FORMAT', name: 'PRICE' }], 'Price: {FORMAT:PRICE}'));
  expect(record().objects.at(-1)?.config.text).toBe('Price: {PRICE}');
  expect(variable('PRICE')).toMatchObject({ kind: null, value: '24.90' });
});

test('A variable that is removed right after its value was typed stays away', async () => {
  await store.dispatch(updateVariable('SPARE', 'x'));
  // This change is still pending when the variable is removed; flushing it afterwards must not
  // create the variable again.
  store.dispatch(changeField(variableForm, 'SPARE', 'y'));
  await store.dispatch(removeVariable('SPARE'));
  await store.dispatch(storePendingChanges());
  expect(variable('SPARE')).toBeUndefined();
});

test('What a variable is and how it is set up outlives its texts and the data, until the user removes it', async () => {
  const names = ['CONTAINS', 'NET', 'CODE', 'COUNTRIES', '$ROW'];
  const setUp = () => names.map((name) => [variable(name)?.kind, variable(name)?.config]);
  const before = setUp();
  const { objects } = record();
  // Works on the objects as they were when the test began, so each call starts from the original
  // texts and drops objects added since.
  const change = (text: (text: string) => string) =>
    updateCanvasRecord({
      ...record(),
      objects: objects.map((object) => {
        const { config } = object;
        return config.text ? { ...object, config: { ...config, text: text(config.text) } } : object;
      }),
    });
  // Replacing a string pattern takes out only the first closing brace, which breaks the first
  // reference in each text.
  await store.dispatch(change((text) => text.replace('}', '')));
  // The new data has none of the earlier columns, so neither texts nor data hold on to the
  // variables that were set up.
  const rows = { header: ['ARTICLE'], data: [{ ARTICLE: '12' }] };
  await store.dispatch(requestVariableImport(dataSourceRecordForFilename('/other.csv'), rows));
  expect(setUp()).toEqual(before);
  // A column of the earlier file that nobody had set up.
  expect(variable('PRODUCT')).toBeUndefined();
  // Adding it again with the same kind is accepted, and the settings it had must survive that.
  expect(await store.dispatch(addVariable({ kind: 'STRESS', name: 'CONTAINS' }))).toBe(true);
  expect(record().objects.at(-1)?.config.text).toBe('{STRESS:CONTAINS}');
  // Puts the original texts back, and with them the references.
  await store.dispatch(change((text) => text));
  expect(setUp()).toEqual(before);

  // With the texts emptied nothing refers to the variables any more, so an explicit removal must
  // now be final.
  await store.dispatch(change(() => ''));
  for (const name of ['CONTAINS', 'CODE']) await store.dispatch(removeVariable(name));
  expect([variable('CONTAINS'), variable('CODE')]).toEqual([undefined, undefined]);
});
