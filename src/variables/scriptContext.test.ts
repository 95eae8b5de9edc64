/*
 * Checks what a script sees as `context` in the two places that run scripts, and that another
 * place throws. One state with a DATE variable, a single data row and a printer serves all three
 * tests, and a test spreads it into a new record where it needs a saved file or a job. Dates, host
 * and clock are set before the tests, because the print log reads them while it builds its
 * context.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import {
  AppSavedRecord,
  AppStateRecord,
  CanvasRecord,
  ImportRecord,
  PrinterRecord,
  PrintJobRecord,
  PrintQueueRecord,
  VariableRecord,
} from '../model/records';
import { loadDates } from './dates';
import { getScriptContext } from './scriptContext';
import { setScriptHost } from './scriptHost';

const present = CanvasRecord({ variables: [VariableRecord({ name: 'D', kind: 'DATE', value: 'today' })] });
const state = AppStateRecord({
  canvasRecord: { past: [], present, future: [], marker: present },
  dataImport: ImportRecord({ header: ['A'], data: [{ A: '1' }], selectedRow: 0 }),
  selectedPrinter: PrinterRecord({ name: 'Model 5', nickname: 'Warehouse' }),
});
const saved = AppSavedRecord({ path: '/designs/box.tqc' });

beforeAll(async () => {
  await loadDates();
  setScriptHost({ existsSync: () => false, computerName: 'counter-2' });
  // Only `Date` is faked, so timers still run. Months count from 0, which makes this January 2,
  // 2027, 9:05.
  vi.useFakeTimers({ now: new Date(2027, 0, 2, 9, 5), toFake: ['Date'] });
  return () => vi.useRealTimers();
});

test('a variable reads the raw values and the data', () => {
  const context = { variables: { 'DATE:D': 'today' }, row: 0, headers: ['A'], data: [{ A: '1' }] };
  expect(getScriptContext('Variable', state)).toEqual(context);
  expect(getScriptContext('Variable', AppStateRecord({ ...state, saved }))).toEqual({
    saved: { path: '/designs/box.tqc', dir: '/designs', name: 'box.tqc' },
    ...context,
  });
});

test('the print log reads the job, and without one the design', () => {
  const common = { date: 'January 2, 2027 9:05:00 AM', computer: 'counter-2', headers: ['A'] };
  expect(getScriptContext('PrintLog', state)).toEqual({
    ...common,
    design: 'Untitled',
    printer: 'Warehouse - Model 5',
    row: 1,
    copies: '1',
    variables: { 'DATE:D': 'today' },
  });
  // A saved record with no path has to count as no file, so the check is on the path and not on
  // the record.
  const template = AppStateRecord({ ...state, saved: AppSavedRecord() });
  expect(getScriptContext('PrintLog', template).design).toBe('Untitled');

  // The job's own row text must win: 7 is expected, where the selected row 0 would give 1.
  const texts = { 'TV:$ROW': 7, 'DATE:D': 'Jan 2, 2027' };
  const job = PrintJobRecord({
    printer: PrinterRecord({ name: 'P' }),
    copies: 3,
    variables: { ...texts, 'CAMERA:PHOTO': 'data:image/png;base64,iVBORw0KGgo=' },
  });
  const printing = AppStateRecord({ ...state, saved, printQueue: PrintQueueRecord({ job }) });
  const { saved: _, ...fields } = getScriptContext('PrintLog', printing);
  expect(fields).toEqual({
    ...common,
    design: 'box.tqc',
    printer: 'P',
    row: 7,
    copies: '3',
    variables: { ...texts, 'CAMERA:PHOTO': '(picture)' },
  });
});

test('no other place runs scripts', () => {
  expect(() => getScriptContext('Other' as 'Variable', state)).toThrow('unknown context location');
});
