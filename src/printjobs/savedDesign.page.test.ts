/*
 * Checks what a print gets that does not look at the window: the design as its file has it by now,
 * with the rows of an order where there is one. Disk, picture finishing and messages are replaced
 * by fakes around two shared objects: one holds the file's current version, the other what started
 * jobs carried. Each test begins with a new store that has opened the first version. A later save
 * changes only the fake file, so withFileNow has to find it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import hello from '../../examples/hello.tqc?raw';
import { openPath } from '../actions/document/openSave';
import { updateVariable } from '../actions/variables/variables';
import type { RequestPayload } from '../messages/toMain';
import { PRINTER_ROWS } from '../model/constants';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../model/designFile';
import { FontMapRecord, PrinterRecord, type PrintJobRecord, VariableRecord } from '../model/records';
import { getStore, PRINTER_ENUMERATE_SUCCESS, PRINTER_SELECT, type Store } from '../model/store';
import { takenNumbers } from '../model/takenNumbers';
import { CALC_COUNTER_KEY, CALC_NEXT_KEY } from '../model/variableKinds';
import { BrowserFontManager } from '../render/fonts/BrowserFontManager';
import { openDesignPage } from '../render/testing/designPage';
import type { PictureTask } from './pictureWorker';
import { finishJob } from './queue';
import { savedDesign, savedDesignFor, withFileNow } from './savedDesign';
import { printByProgram } from './testing/printByProgram';

// The design's file as a colleague leaves it, while somebody works in the window.

const file = vi.hoisted(() => ({ text: '', time: 1 }));
/**
 * Vitest lifts vi.mock above the imports, so the state that its factories share with the tests is
 * hoisted too. Numbers and reached last for the whole run of these tests: only the answer is set
 * anew before each, so another printing test would go on from what is left here.
 */
const printed = vi.hoisted(() => ({
  numbers: [] as unknown[],
  reached: new Map<string, bigint>(),
  answer: (_job: PrintJobRecord): void => {},
}));

vi.mock('../desktop/window/files', async (original) => ({
  ...(await original<object>()),
  stat: async () => ({ kind: 'file', mtimeMs: file.time, size: file.text.length }),
  readText: async () => file.text,
  removeFiles: async () => {},
}));

vi.mock('./finishPicture', () => ({
  finishPicture: async ({ picture: { width, height } }: PictureTask) => ({
    width,
    height,
    image: null,
    tempFile: 'picture',
  }),
}));

vi.mock('../messages/window/messages', () => ({
  // Stands in for the printer's side: it notes the counter's value as a job starts, then lets the
  // answer finish that job at once.
  notify: (name: string, job: PrintJobRecord) => {
    if (name !== 'startPrintJob') return;
    printed.numbers.push(job.variables?.['CALC:NO']);
    printed.answer(job);
  },
  request: async (name: string, payload: unknown) => {
    if (name !== 'takeNumbers') return {};
    // Each series goes on where its last request ended, as if one place counted for all prints.
    return (payload as RequestPayload<'takeNumbers'>).wanted.map((one) => {
      const taken = takenNumbers(one, printed.reached.get(one.series));
      printed.reached.set(one.series, BigInt(taken.next));
      return taken;
    });
  },
}));

const PATH = '/share/Muesli.tqc';

const save = (text: string, number: string): void => {
  const saved = appSavedRecordFromJSON(hello);
  const { objects, fabricRep } = saved.canvasRecord;
  const [first] = objects;
  const shown = { ...first!, config: { ...first!.config, text: `${text} {CALC:NO}` } };
  // The drawn objects must match the one object that is kept, so they are filtered by its id.
  const drawn = fabricRep.objects.filter(({ uuid }: { uuid: string }) => uuid === first!.id);
  // The next number stays 5 in each version while the value varies: 100 differs from it, as a
  // typed number does, and 5 does not.
  const config = { [CALC_COUNTER_KEY]: 'counter', [CALC_NEXT_KEY]: '5' };
  const variables = [VariableRecord({ name: 'NO', kind: 'CALC', value: number, config })];
  const canvasRecord = {
    ...saved.canvasRecord,
    objects: [shown],
    fabricRep: { ...fabricRep, objects: drawn },
    variables,
    variablesCached: variables,
  };
  file.text = appSavedRecordToJSON({ ...saved, path: PATH, canvasRecord });
  // A later time marks a new version even where the text keeps its length.
  file.time++;
};

let store: Store;

beforeEach(async () => {
  openDesignPage();
  BrowserFontManager.getInstance().fonts = FontMapRecord();
  store = getStore({ frozen: true });
  printed.answer = (job) => void store.dispatch(finishJob(job));
  const preview = PrinterRecord({ id: 'MockImage' });
  store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: [preview] }));
  store.dispatch(PRINTER_SELECT(preview));
  save('milk', '5');
  await store.dispatch(openPath(PATH));
});

test("a program gets the colleague's version beside work in the window, which stays as it is", async () => {
  // Neither this 900 nor the text milk may reach a print.
  await store.dispatch(updateVariable('NO', '900'));
  const before = store.getState();
  save('NUTS', '100');
  const design = async () => savedDesign(await withFileNow(store.getState()));
  const print = async () => store.dispatch(printByProgram({ copies: 2 }, { design: await design() }));
  expect((await design()).canvasRecord.present.objects[0]!.config.text).toBe('NUTS {CALC:NO}');
  // What the colleague has typed begins the count once.
  await Promise.all([print(), print()]);
  await print();
  // Three orders of two copies take six numbers: 100 begins the series once, and the other orders
  // go on behind it instead of printing 100 again.
  await vi.waitFor(() => expect(printed.numbers).toEqual(['100', '101', '102', '103', '104', '105']));
  expect(store.getState().canvasRecord).toBe(before.canvasRecord);
});

// Numbered rows such as 2, 3(x2) mean places in the saved list, so for the order's own list they
// give way to ALL, as an empty text does.
test.each([
  ['ODD', 'ODD'],
  ['NAME=Ann', 'NAME=Ann'],
  ['2, 3(x2)', 'ALL'],
  ['', 'ALL'],
])('of the rows %j of a design an order prints %s', (rows, expected) => {
  const state = store.getState();
  const { saved } = state;
  // Set in the saved record, because the label settings come from there and not from the window.
  const printerConfig = { ...saved!.labelConfig.printerConfig, [PRINTER_ROWS]: rows };
  const design = savedDesignFor(
    { ...state, saved: { ...saved!, labelConfig: { ...saved!.labelConfig, printerConfig } } },
    { header: ['NAME'], data: [{ NAME: 'Ann' }] },
    '/orders/1.csv',
  );
  expect(design.labelConfig.printerConfig[PRINTER_ROWS]).toBe(expected);
  expect(design.dataImport.data).toEqual([{ NAME: 'Ann' }]);
});

test('a label that was never saved takes its values from the columns of an order', () => {
  const order = { header: ['NO'], data: [{ NO: '7' }] };
  // Without a saved record there is no file to read from, so the variable NO can only come from
  // the order's header.
  const design = savedDesignFor({ ...store.getState(), saved: null }, order, '/orders/1.csv');
  expect(design.canvasRecord.present.variables).toMatchObject([{ name: 'NO', value: '7', dataBacked: true }]);
});
