/*
 * Checks when a window counts as holding unsaved work, and what its title is. Its fixture is a
 * window that holds the very record it was saved with. The cases change one part of that state at
 * a time, or start from a window without a saved design, and name the expected answer.
 */
import { expect, test } from 'vitest';
import { RESOURCE_FILENAME, RESOURCE_TABLE } from '../../import/dataSource';
import {
  AppSavedRecord,
  AppStateRecord,
  CanvasObjectRecord,
  CanvasRecord,
  DataSourceRecord,
  ImportRecord,
  LabelConfigRecord,
  VariableRecord,
} from '../../model/records';
import { hasUnsavedData, windowTitle } from './unsavedChanges';

/**
 * The object matters: label, print log and typed form values are compared only while the canvas
 * holds an object.
 */
const canvasRecord = CanvasRecord({ objects: [CanvasObjectRecord({ id: 'a' })], stateUuid: 'one', zoom: 1 });
const saved = AppSavedRecord({ path: '/labels/Shipping.tqc', canvasRecord });
const holding = (present: CanvasRecord): AppStateRecord['canvasRecord'] => ({
  past: [],
  present,
  future: [],
  marker: present,
});
const open = AppStateRecord({ saved, canvasRecord: holding(canvasRecord) });
const withCanvas = (change: Partial<CanvasRecord>) => ({
  ...open,
  canvasRecord: holding({ ...canvasRecord, ...change }),
});

/**
 * Nothing is saved and no object exists here, so the answer hangs on where the rows came from:
 * typed ones count, imported ones don't.
 */
const withRows = (resource: string) =>
  AppStateRecord({
    dataImport: ImportRecord({
      header: ['A'],
      data: [{ A: '1' }],
      dataSource: DataSourceRecord({ resource }),
    }),
  });

test.each([
  ['an open design', open, false],
  ['another state of the canvas', withCanvas({ stateUuid: 'two' }), true],
  ['another value', withCanvas({ variables: [VariableRecord({ name: 'A', value: '1' })] }), true],
  ['another order of its variables', withCanvas({ variablesCached: [VariableRecord({ name: 'A' })] }), true],
  ['a slightly other zoom', withCanvas({ zoom: 1.005 }), false],
  ['another zoom', withCanvas({ zoom: 1.02 }), true],
  ['another label', { ...open, labelConfig: LabelConfigRecord({ heightMeasure: '2' }) }, true],
  [
    'the same measure as a number',
    { ...open, labelConfig: LabelConfigRecord({ heightMeasure: 1 as never }) },
    false,
  ],
  ['a number that is being typed', { ...open, form: { print: {} } }, true],
  ['edited rows', { ...open, dataImport: ImportRecord({ renderUid: 'x' }) }, true],
  ['a template or a copy', { ...open, saved: { ...saved, path: '' } }, true],
  ['a printer that was chosen', { ...open, designPrinter: { id: 'Zebra', nickname: null } }, true],
  ['a batch folder', { ...open, dataImport: ImportRecord({ batchPath: '/orders' }) }, true],
  ['a new window', AppStateRecord(), false],
  ['a new window with an object', { ...open, saved: null }, true],
  ['a new window with a typed table', withRows(RESOURCE_TABLE), true],
  ['a new window with an imported file', withRows(RESOURCE_FILENAME), false],
  [
    'a new window with a variable',
    AppStateRecord({ canvasRecord: holding(CanvasRecord({ variables: [VariableRecord({ name: 'A' })] })) }),
    true,
  ],
])('%s has unsaved data: %s', (_, state, expected) => {
  expect(hasUnsavedData(state)).toBe(expected);
});

test('the title is the name of the file', () => {
  // Without a saved record there is no path to take a name from.
  expect([open, { ...open, saved: null }].map(windowTitle)).toEqual(['Shipping.tqc', 'Untitled']);
});
