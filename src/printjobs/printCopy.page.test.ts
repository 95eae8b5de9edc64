import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { loadImportedVariableRow } from '../actions/data/dataImport';
import { requestVariableImport } from '../actions/data/imports';
import { setNewestRows } from '../actions/data/newestRows';
import { updateLabelConfigVars } from '../actions/label/label';
import { printerSetting } from '../actions/label/labelChanges';
import { takeAsBaseline } from '../actions/record/baseline';
import { updateCanvasRecord } from '../actions/record/canvasRecord';
import { redo, undo } from '../actions/undo';
import { moveCounters } from '../actions/variables/printedCounters';
import { changeVariableName, updateVariable } from '../actions/variables/variables';
import { mergeVariables } from '../actions/variables/variableValues';
import { registerPendingOperation } from '../actions/window/pendingOperations';
import { incrementRendering } from '../actions/window/ui';
import { dataSourceRecordForFilename, dataSourceRecordForTable } from '../import/dataSource';
import { wait } from '../lib/promises';
import type { Values } from '../lib/values';
import type { RequestPayload } from '../messages/toMain';
import {
  COLLATE_ROWS_AND_COPIES,
  COLOR_MODE,
  COLOR_MODE_FULL,
  DEFAULT_FONT_ID,
  JOB_HANDLES_COPIES,
  JOB_HANDLES_MULTI_LABELS,
  MOCK_MODE,
  MOCK_MODE_SHEET,
  MOCK_SAVE_FILENAME,
  MockPrinterId,
  PRINTER_COPIES,
  PRINTER_ROWS,
  PRINTER_ROWS_CHOSEN,
  PRINTER_SETS,
  SHEET_PRINT_SKIP,
} from '../model/constants';
import { changeOpenFile } from '../model/openFile';
import {
  AppSavedRecord,
  AppStateRecord,
  type DataSourceRecord,
  ImportRecord,
  LabelConfigRecord,
  PrinterRecord,
  type PrintJobRecord,
  UIStateRecord,
  VariableRecord,
} from '../model/records';
import { highestNumber } from '../model/serialNumbers';
import {
  type AppThunk,
  CANVAS_UPDATE,
  DATA_IMPORT_UPDATE,
  FONT_UPDATE,
  getStore,
  LABEL_CONFIG_UPDATE,
  PRINTER_ENUMERATE_SUCCESS,
  PRINTER_SELECT,
  SAVED_UPDATE,
  type Store,
  UI_UPDATE,
} from '../model/store';
import { takenNumbers } from '../model/takenNumbers';
import { CALC_COUNTER_KEY } from '../model/variableKinds';
import type { CommandPayload } from '../remote/command';
import { RendererCommander } from '../remote/window/RendererCommander';
import { BarcodeHandler } from '../render/barcodes/BarcodeHandler';
import { getUserCanvas } from '../render/canvases';
import { newDynamicImage } from '../render/images/imageObjects';
import { designState, openDesignPage, testFonts } from '../render/testing/designPage';
import { newText } from '../render/text/newText';
import { pixelsOf } from './drawnPicture';
import type { PictureTask } from './pictureWorker';
import { type PrintRequest, printCopy } from './printCopy';
import { cancelPrinting, clearQueue, finishJob, printLast, setSpooling } from './queue';
import { savedDesign } from './savedDesign';
import { followCounters } from './serialNumbers';
import { printByProgram } from './testing/printByProgram';
import { asPicture, treatPicture } from './treatment';

// Labels are printed for real, up to the main process: this test takes their jobs, and does the worker's part.

const printer = vi.hoisted(() => ({
  jobs: [] as PrintJobRecord[],
  boxes: [] as unknown[],
  /** The button that is pressed where there are several. */
  choice: 'OK',
  pictures: new Map<string, PictureTask['picture']>(),
  /** Called with the number of each picture, from 1. */
  onPicture: (_number: number): void | Promise<void> => {},
  answer: (_job: PrintJobRecord): void => {},
  /** Called when a print is planned, and none of its labels drawn. */
  onPlanned: (): void => {},
  /** Why the label of that name can't be drawn. */
  obstacles: new Map<string, Error>(),
  /** By series, the next number that no computer has printed. */
  reached: new Map<string, bigint>(),
  begun: 0,
  /** Why no numbers can be taken. */
  numbersFault: '',
  /** What a program's command hears, in this order. */
  told: [] as unknown[],
}));

vi.mock('../messages/window/messages', () => ({
  notify: (name: string, job: PrintJobRecord) => {
    if (name === 'printPlanned') printer.onPlanned();
    if (name !== 'startPrintJob') return;
    printer.jobs.push(job);
    printer.answer(job);
  },
  request: async (name: string, payload: unknown) => {
    if (name === 'errorBox') printer.boxes.push(payload);
    if (name === 'lifecycleStatus') {
      const { lifecycle, message } = payload as RequestPayload<'lifecycleStatus'>;
      printer.told.push(`${lifecycle} ${(message as Values | undefined)?.commanderQueueLength}`);
    }
    if (name === 'commandFailed')
      printer.told.push((payload as RequestPayload<'commandFailed'>).kind ?? 'failed');
    if (name === 'messageBox') {
      const { title, message, buttons } = payload as RequestPayload<'messageBox'>;
      printer.boxes.push({ title, content: message });
      return { response: buttons!.indexOf(printer.choice) };
    }
    if (name === 'takeNumbers') return takeNumbers(payload as RequestPayload<'takeNumbers'>);
    if (name === 'returnNumbers') return returnNumbers(payload as RequestPayload<'returnNumbers'>);
  },
}));

vi.mock('../desktop/window/files', async (original) => ({
  ...(await original<object>()),
  fileUrl: (path: string) => path,
  removeFiles: async () => {},
}));

vi.mock('../render/renderStateToCanvas', async (original) => {
  const { renderStateToCanvas, ...others } = await original<typeof import('../render/renderStateToCanvas')>();
  return {
    ...others,
    renderStateToCanvas: async (...given: Parameters<typeof renderStateToCanvas>) => {
      const name = given[0].state.canvasRecord.present.variables.find((variable) => variable.name === 'NAME');
      const obstacle = printer.obstacles.get(String(name?.value));
      if (obstacle) throw obstacle;
      return renderStateToCanvas(...given);
    },
  };
});

vi.mock('./finishPicture', () => ({
  finishPicture: async ({ picture, treatment }: PictureTask) => {
    // A page of labels is ready as it is.
    const finished = treatment ? treatPicture(await pixelsOf(picture as ImageBitmap), treatment) : picture;
    const tempFile = String(printer.pictures.size + 1);
    printer.pictures.set(tempFile, finished);
    await printer.onPicture(printer.pictures.size);
    return { width: finished.width, height: finished.height, image: null, tempFile };
  },
}));

const takeNumbers = ({ wanted }: RequestPayload<'takeNumbers'>) => {
  if (printer.numbersFault) throw new Error(printer.numbersFault);
  return wanted.map((one) => {
    // A typed number begins a series of its own.
    if (one.typed !== null) printer.begun += 1;
    const series = `${one.series} ${printer.begun}`;
    const taken = takenNumbers({ ...one, series }, printer.reached.get(series));
    printer.reached.set(series, BigInt(taken.next));
    return printer.begun > 0 ? { ...taken, begun: String(printer.begun) } : taken;
  });
};

const returnNumbers = ({ returned }: RequestPayload<'returnNumbers'>) =>
  returned.map(({ series, next, from }) => {
    if (printer.reached.get(series) === BigInt(from)) printer.reached.set(series, BigInt(next));
    return String(printer.reached.get(series));
  });

let store: Store;

beforeEach(() => {
  openDesignPage();
  store = getStore({ frozen: true });
  printer.jobs.length = 0;
  printer.boxes.length = 0;
  printer.told.length = 0;
  printer.pictures.clear();
  printer.obstacles.clear();
  printer.reached.clear();
  printer.numbersFault = '';
  printer.choice = 'OK';
  printer.onPicture = () => {};
  printer.onPlanned = () => {};
  printer.answer = (job) => void store.dispatch(finishJob(job));
});

interface Design {
  readonly label?: Partial<LabelConfigRecord>;
  readonly printerConfig?: Values;
  readonly text?: string;
  readonly variables?: readonly Partial<VariableRecord>[];
  readonly data?: readonly Readonly<Record<string, string>>[];
}

const open = ({ label, printerConfig = {}, text = '{NAME}', variables = [], data = [] }: Design): void => {
  const labelConfig = LabelConfigRecord({
    dpi: 100,
    widthMeasure: '2',
    heightMeasure: '1',
    ...label,
    printerConfig,
  });
  store.dispatch(LABEL_CONFIG_UPDATE({ config: labelConfig }));
  store.dispatch(FONT_UPDATE({ fonts: testFonts }));
  store.dispatch(UI_UPDATE({ record: UIStateRecord({ renderCount: 0 }) }));
  store.dispatch(
    PRINTER_SELECT(PrinterRecord({ id: 'P', dpi: 100, defaultConfig: { [JOB_HANDLES_COPIES]: true } })),
  );
  const header = Object.keys(data[0] ?? {});
  const dataImport = ImportRecord({ header, data, selectedRow: data.length > 0 ? 0 : -1 });
  store.dispatch(DATA_IMPORT_UPDATE({ dataImport }));
  const context = { uuid: 'text', canvas: getUserCanvas(), state: AppStateRecord() };
  const record = newText(context, DEFAULT_FONT_ID, text, { left: -90, top: -40, scaleX: 0.5, scaleY: 0.5 });
  const { present } = designState([record]).canvasRecord;
  const records = variables.map((variable) => VariableRecord({ value: '', ...variable }));
  store.dispatch(
    CANVAS_UPDATE({
      record: { ...present, variables: records, variablesCached: records },
      header,
      printerCopies: printerConfig[PRINTER_COPIES],
      printerSets: null,
    }),
  );
};

const data = [
  { NAME: 'Ann', QTY: '2' },
  { NAME: 'Bo', QTY: '0' },
  { NAME: 'Cy', QTY: 'yes' },
];
/** Of each job the given variables and its copies. */
const printed = (...names: string[]) =>
  printer.jobs.map(({ variables, copies }) =>
    [...names.map((name) => variables![name]), `x${copies}`].join(' '),
  );

test.each<[string, Values, PrintRequest | undefined, string[]]>([
  ['without a choice of rows the one that shows', {}, undefined, ['Ann x1']],
  [
    'copies and sets',
    { rows: '1-2', copies: 2, sets: '2' },
    undefined,
    ['Ann x2', 'Bo x2', 'Ann x2', 'Bo x2'],
  ],
  ['copies from a column', { rows: 'ALL', copies: '{QTY}' }, undefined, ['Ann x2', 'Cy x1']],
  ['one where Copies is empty', { rows: '1', copies: '' }, undefined, ['Ann x1']],
  ['collated', { rows: '2,1', copies: 2, collated: true }, undefined, ['Bo x1', 'Ann x1', 'Bo x1', 'Ann x1']],
  ['rows of the request', { rows: 'ALL', copies: 5 }, { rows: 'NAME=Cy', copies: 1 }, ['Cy x1']],
  [
    'values of the request',
    { rows: 'ALL' },
    { variables: [{ NAME: 'X' }, { NAME: 'Y' }], copies: 3 },
    ['X x3', 'Y x3'],
  ],
  [
    'copies and sets as they are typed over the shown row',
    {},
    { useSelectedRow: true, copies: '{QTY}', sets: '{NO}', shown: { row: 0, values: { QTY: '3', NO: '2' } } },
    ['Ann x3', 'Ann x3'],
  ],
  [
    'copies that a script works out for each row',
    { rows: 'ALL', copies: '{SCRIPT:TWICE}' },
    undefined,
    ['Ann x4', 'Cy x1'],
  ],
  [
    'copies that a request takes from a script which no text shows',
    { rows: 'ALL' },
    { copies: '{SCRIPT:TWICE}' },
    ['Ann x4', 'Cy x1'],
  ],
  [
    'copies from the values of the request',
    {},
    { variables: [{ NAME: 'X', NO: '2' }, { NAME: 'Y', NO: '0' }, { NAME: 'Z' }], copies: '{NO}' },
    ['X x2', 'Z x7'],
  ],
])('%s', async (_, { rows, copies, sets, collated }, options, expected) => {
  const settings = {
    [PRINTER_ROWS]: rows,
    [PRINTER_COPIES]: copies,
    [PRINTER_SETS]: sets,
    [COLLATE_ROWS_AND_COPIES]: collated,
  };
  const twice = 'context.result = context.data[context.row].QTY * 2;';
  const variables = [
    { name: 'NAME', value: 'Ann' },
    { name: 'NO', value: '7' },
    { name: 'QTY', value: '2' },
    { name: 'TWICE', kind: 'SCRIPT', config: { js: twice } },
  ];
  open({ data, printerConfig: settings, variables });
  await store.dispatch(printCopy(options));
  expect(printed('NAME')).toEqual(expected);
  expect(store.getState()).toMatchObject({ ui: { renderCount: 0 }, printQueue: { spoolingProgress: null } });
});

test('a list that is written anew during a print changes none of its labels', async () => {
  open({ data, printerConfig: { [PRINTER_ROWS]: 'ALL', [PRINTER_COPIES]: '{QTY}' } });
  printer.onPlanned = () => {
    const { dataImport } = store.getState();
    store.dispatch(DATA_IMPORT_UPDATE({ dataImport: { ...dataImport, data: data.toReversed() } }));
  };
  await store.dispatch(printCopy());
  expect(printed('NAME')).toEqual(['Ann x2', 'Cy x1']);
});

test('a shown row that the newest list no longer has prints as it was shown', async () => {
  open({ data, variables: [{ name: 'NAME', value: 'Ann', dataBacked: true }] });
  setNewestRows(async () => {
    const { dataImport } = store.getState();
    store.dispatch(DATA_IMPORT_UPDATE({ dataImport: { ...dataImport, data: data.slice(1) } }));
    const { present } = store.getState().canvasRecord;
    await store.dispatch(updateCanvasRecord(mergeVariables(present, { NAME: 'Bo' })));
  });
  onTestFinished(() => setNewestRows(async () => {}));
  await store.dispatch(printCopy());
  expect(printed('NAME', 'QTY')).toEqual(['Ann 2 x1']);
});

test('while the list is still read, a click prints the chosen rows that it has, and none in place of those that are gone', async () => {
  const source = dataSourceRecordForFilename('/orders.csv');
  const printNewest = async (names: readonly string[]) => {
    const data = names.map((NAME) => ({ NAME }));
    const list = requestVariableImport(source, { header: ['NAME'], data }, { isAutomatic: true });
    void registerPendingOperation(wait(50).then(() => store.dispatch(list)));
    await store.dispatch(printCopy());
  };
  const choice = { [PRINTER_ROWS]: '2-3', [PRINTER_ROWS_CHOSEN]: '2-3' };
  open({ data: ['Ann', 'Bo', 'Cy'].map((NAME) => ({ NAME })), printerConfig: choice });
  store.dispatch(DATA_IMPORT_UPDATE({ dataImport: { ...store.getState().dataImport, dataSource: source } }));
  await printNewest(['Dan', 'Cy', 'Eva']);
  expect(printed('NAME')).toEqual(['Cy x1']);
  await printNewest(['Fay', 'Gus']);
  expect(printed('NAME')).toEqual(['Cy x1']);
  await store.dispatch(printCopy());
  expect(printed('NAME')).toEqual(['Cy x1', 'Fay x1']);
});

test('what a scale shows after the click is for the next label, and a number that a program takes meanwhile is taken', async () => {
  const counted = { name: 'NO', kind: 'CALC', value: '1' };
  open({ text: '{KG} {CALC:NO}', variables: [{ name: 'KG', value: '1.25' }, counted] });
  setNewestRows(async () => {
    await store.dispatch(updateVariable('KG', '0.3'));
    await store.dispatch(printByProgram());
  });
  onTestFinished(() => setNewestRows(async () => {}));
  await store.dispatch(printCopy());
  expect(printed('KG', 'CALC:NO')).toEqual(['0.3 1 x1', '1.25 2 x1']);
});

test('a label has the weight of the click also where its list is read anew after that', async () => {
  const data = [{ NAME: 'Ann' }];
  const name = { name: 'NAME', value: 'Ann', dataBacked: true };
  open({ data, text: '{NAME} {KG}', variables: [name, { name: 'KG', value: '1.25' }] });
  setNewestRows(async () => {
    const { dataImport } = store.getState();
    store.dispatch(DATA_IMPORT_UPDATE({ dataImport: { ...dataImport, data: structuredClone(data) } }));
    await store.dispatch(updateVariable('KG', '0.3'));
  });
  onTestFinished(() => setNewestRows(async () => {}));
  await store.dispatch(printCopy());
  expect(printed('NAME', 'KG')).toEqual(['Ann 1.25 x1']);
});

test("what a program leaves out is as in the design, and never from another one's row in a list", async () => {
  const row = { NAME: 'Eva', MAKER: 'Mill', HINT: 'Dry' };
  const variables = Object.entries(row).map(([name, value]) => ({ name, value, dataBacked: true }));
  const table = dataSourceRecordForTable();
  const print = async (dataSource: DataSourceRecord, ...data: (typeof row)[]) => {
    open({ data, variables });
    store.dispatch(DATA_IMPORT_UPDATE({ dataImport: { ...store.getState().dataImport, dataSource } }));
    await store.dispatch(printByProgram({ variables: { NAME: 'Ann' } }));
  };
  // A new table has the design's own values as its row.
  await print(table, row);
  await print(table, row, { ...row, NAME: 'Bo' });
  await print(dataSourceRecordForFilename('/orders.csv'), row);
  expect(printed('NAME', 'MAKER', 'HINT')).toEqual(['Ann Mill Dry x1', 'Ann   x1', 'Ann   x1']);
});

test('A program that says nothing of the label gets the one of the file, not the one in the window', async () => {
  const rows = [
    { NAME: 'Eva', BORN: '1960' },
    { NAME: 'Ann', BORN: '1971' },
  ];
  const texts = { NAME: 'Eva', BORN: 'typed', WARD: 'West' };
  const variables = Object.entries(texts).map(([name, value]) => ({ name, value }));
  open({ data: rows, variables });
  const { canvasRecord, dataImport, labelConfig } = store.getState();
  const save = (text = '', chosen = text) =>
    store.dispatch(
      SAVED_UPDATE({
        record: AppSavedRecord({
          path: '/A.tqc',
          canvasRecord: canvasRecord.present,
          dataImport,
          labelConfig: {
            ...labelConfig,
            printerConfig: { [PRINTER_ROWS]: text, [PRINTER_ROWS_CHOSEN]: chosen },
          },
        }),
      }),
    );
  save();
  await store.dispatch(loadImportedVariableRow(1));
  await store.dispatch(
    updateCanvasRecord(mergeVariables(store.getState().canvasRecord.present, { WARD: 'ICU' })),
  );
  const ask = () => store.dispatch(printByProgram());
  await ask();
  // Another program has written a new first row into the data file.
  const change = (data: readonly Record<string, string>[]) =>
    store.dispatch(DATA_IMPORT_UPDATE({ dataImport: { ...dataImport, data, selectedRow: 2 } }));
  change([{ NAME: 'New', BORN: '2000' }, ...rows]);
  await ask();
  save('2');
  await ask();
  expect(printed('NAME', 'BORN', 'WARD')).toEqual([
    'Eva typed West x1',
    'Eva typed West x1',
    'Ann 1971 West x1',
  ]);
  // Without any of the chosen rows, the one that shows prints.
  change([{ NAME: 'New', BORN: '2000' }]);
  await ask();
  expect(printed('NAME').at(-1)).toBe('New x1');
  // Typed numbers are those of today's list.
  save('1', '');
  await ask();
  expect(printed('NAME').at(-1)).toBe('New x1');
});

test('a correction of the list reaches programs at once, and what is typed into the label does not', async () => {
  open({
    data: [{ NAME: 'Tea', PRICE: '1' }],
    text: '{NAME} {PRICE}',
    variables: [
      { name: 'NAME', value: 'Tea', dataBacked: true },
      { name: 'PRICE', value: '1', dataBacked: true },
    ],
  });
  const { canvasRecord, labelConfig, dataImport } = store.getState();
  const design = { path: '/A.tqc', canvasRecord: canvasRecord.present, labelConfig, dataImport };
  store.dispatch(SAVED_UPDATE({ record: AppSavedRecord(design) }));
  store.dispatch(DATA_IMPORT_UPDATE({ dataImport: { ...dataImport, data: [{ NAME: 'Tea', PRICE: '9' }] } }));
  await store.dispatch(updateVariable('NAME', 'Mate'));
  for (const rows of ['ALL', null]) await store.dispatch(printByProgram({ rows }));
  await store.dispatch(printCopy());
  expect(printed('NAME', 'PRICE')).toEqual(['Tea 9 x1', 'Tea 9 x1', 'Mate 1 x1']);
});

test('a name that was typed over the shown row is for that label, and among others the row prints as the list has it', async () => {
  const data = [{ NAME: 'Eva' }, { NAME: 'Ann' }, { NAME: 'Bo' }];
  const name = { name: 'NAME', value: 'Eve', dataBacked: true };
  open({ data, text: '{NAME}', variables: [name] });
  await store.dispatch(printCopy({ throwErrors: true, useSelectedRow: true }));
  await store.dispatch(printCopy({ throwErrors: true, rows: '1-2' }));
  expect(printed('NAME')).toEqual(['Eve x1', 'Eva x1', 'Ann x1']);
});

test('without the column of its copies a list prints nothing, and the user reads why each time', async () => {
  open({ data, variables: [{ name: 'BOTTLES' }], printerConfig: { [PRINTER_COPIES]: '{BOTTLES}' } });
  const { dataImport } = store.getState();
  store.dispatch(DATA_IMPORT_UPDATE({ dataImport: { ...dataImport, lostColumns: ['BOTTLES'] } }));
  for (const _ of [1, 2]) await store.dispatch(printCopy());
  const box = { title: 'Not Printed', content: 'Copies: BOTTLES is missing' };
  expect([printer.boxes, printer.jobs]).toEqual([[box, box], []]);
});

test('a program that writes its order into the data file gets that, without saying more', async () => {
  open({ data: [{ NAME: 'Order 1' }], variables: [{ name: 'NAME', value: 'Order 1', dataBacked: true }] });
  const { canvasRecord, dataImport, labelConfig } = store.getState();
  const record = { path: '/A.tqc', canvasRecord: canvasRecord.present, dataImport, labelConfig };
  store.dispatch(SAVED_UPDATE({ record: AppSavedRecord(record) }));
  store.dispatch(DATA_IMPORT_UPDATE({ dataImport: { ...dataImport, data: [{ NAME: 'Order 2' }] } }));
  await store.dispatch(printByProgram());
  expect(printed('NAME')).toEqual(['Order 2 x1']);
});

test('labels with the values of a program are no rows', async () => {
  const padded = { name: '$ROW', kind: 'TV', value: '1' };
  open({ text: '{TV:$ROW}', variables: [{ name: 'NAME' }, padded] });
  await store.dispatch(printByProgram({ variables: [{ NAME: 'A' }, { NAME: 'B' }] }));
  expect(printed('TV:$ROW', 'TV:$ROWS')).toEqual(['NA NA x1', 'NA NA x1']);
});

test('a label of another program has nothing of the one that somebody has in the window', async () => {
  const names = ['NAME', 'BORN', 'NOTE', 'WARD'];
  const data = [
    { NAME: 'Eva', BORN: '1960' },
    { NAME: 'Ann', BORN: '1971' },
  ];
  const texts = { NAME: 'Eva', BORN: '1960', WARD: 'West' };
  open({ data, variables: names.map((name) => ({ name, value: texts[name as keyof typeof texts] ?? '' })) });
  const { present } = store.getState().canvasRecord;
  store.dispatch(SAVED_UPDATE({ record: AppSavedRecord({ path: '/A.tqc', canvasRecord: present }) }));
  await store.dispatch(updateCanvasRecord(mergeVariables(present, { NOTE: 'Latex', WARD: 'ICU' })));
  await store.dispatch(printByProgram({ variables: { NAME: 'Fay' } }));
  await store.dispatch(printByProgram({ rows: '2' }));
  await store.dispatch(printCopy());
  expect(printed(...names)).toEqual(['Fay   West x1', 'Ann 1971  West x1', 'Eva 1960 Latex ICU x1']);
});

test('a program that writes decimal points does so in all values of its labels, also for a German design', async () => {
  const config = { calc_operation: 'CALC_MULTIPLY', calc_input_1: 'KG', calc_input_2: 'PRICE' };
  const variables = [{ name: 'KG' }, { name: 'PRICE' }, { name: 'SUM', kind: 'CALC', config }];
  open({ label: { valuesLocale: 'de-DE' }, text: '{CALC:SUM}', variables });
  const labels = [
    { KG: '1.250', PRICE: '4.80' },
    { KG: '2.000', PRICE: '1.500' },
  ];
  await store.dispatch(printByProgram({ variables: labels }));
  const alone = printByProgram({ variables: { KG: '1.250', PRICE: '2' } });
  await expect(store.dispatch(alone)).rejects.toThrow(
    'KG: "1.250" is not clear. Please send 1250 or 1.2500.',
  );
  expect(printed('CALC:SUM').map(Number.parseFloat)).toEqual([6, 3]);
});

test.each<[string, Values, boolean, string[]]>([
  ['the shown row', {}, false, ['Bo 5']],
  ['the row of a form', {}, true, ['Bo 5']],
  ['chosen rows', { [PRINTER_ROWS]: '2-3', [PRINTER_ROWS_CHOSEN]: '2-3' }, false, ['Bo 5', 'Cy yes']],
  ['typed numbers', { [PRINTER_ROWS]: '2' }, false, ['Ann 2']],
])(
  '%s print as another program has written them a moment ago',
  async (_, printerConfig, isForm, expected) => {
    open({ data, printerConfig, variables: [{ name: 'NAME' }, { name: 'QTY' }] });
    const source = dataSourceRecordForFilename('/list.csv');
    store.dispatch(
      DATA_IMPORT_UPDATE({ dataImport: { ...store.getState().dataImport, dataSource: source } }),
    );
    await store.dispatch(loadImportedVariableRow(1));
    const rows = [{ NAME: 'Zoe', QTY: '1' }, data[0]!, { NAME: 'Bo', QTY: '5' }, data[2]!];
    const table = { header: ['NAME', 'QTY'], data: structuredClone(rows) };
    let isNew = true;
    setNewestRows(async () => {
      if (isNew) await store.dispatch(requestVariableImport(source, table, { isAutomatic: true }));
      isNew = false;
    });
    onTestFinished(() => setNewestRows(async () => {}));
    const shown = { row: 1, values: { NAME: 'Bo', QTY: '0' }, table: store.getState().dataImport };
    await store.dispatch(printCopy(isForm ? { useSelectedRow: true, shown } : undefined));
    expect(printer.jobs.map(({ variables }) => `${variables!.NAME} ${variables!.QTY}`)).toEqual(expected);
  },
);

test('the row that took the place of the chosen one prints as it shows', async () => {
  open({ data, variables: [{ name: 'NAME' }] });
  const source = dataSourceRecordForFilename('/list.csv');
  store.dispatch(DATA_IMPORT_UPDATE({ dataImport: { ...store.getState().dataImport, dataSource: source } }));
  await store.dispatch(loadImportedVariableRow(1));
  const table = { header: ['NAME', 'QTY'], data: [data[0]!, { NAME: 'Eva', QTY: '1' }] };
  await store.dispatch(requestVariableImport(source, table, { isAutomatic: true }));
  await store.dispatch(printCopy());
  expect(printed('NAME')).toEqual(['Eva x1']);
});

test.each([
  ['1-x', 'Invalid row number "x" in row string "1-x"'],
  ['2', 'Nothing to print: the number of copies is "{QTY}"'],
  ['0', 'No matching rows'],
  ['99', 'No matching rows'],
  ['NAME=Zoe', 'No matching rows'],
])('rows %j print nothing, and the user reads why', async (rows, content) => {
  open({ data, printerConfig: { [PRINTER_ROWS]: rows, [PRINTER_COPIES]: '{QTY}' } });
  await store.dispatch(printCopy());
  expect(printer.boxes).toEqual([{ title: 'Not Printed', content }]);
  await expect(store.dispatch(printCopy({ rows, throwErrors: true }))).rejects.toThrow(content);
  expect(printer.jobs).toEqual([]);
});

test('counters differ on every copy, and the design keeps how far its own have come', async () => {
  open({
    text: '{CALC:NO} {TV:$COPY} {TV:$COPIES} {TV:$ROW} {TV:$ROWS} {TV:$SET} {TV:$SETS}',
    variables: [
      { name: 'NO', kind: 'CALC', value: '0098' },
      ...['$COPY', '$COPIES', '$ROWS', '$SET', '$SETS'].map((name) => ({ name, kind: 'TV' })),
      { name: '$ROW', kind: 'TV', config: { format_text_prefix: 'No. ' } },
    ],
    data,
    printerConfig: { [PRINTER_ROWS]: '2-3', [PRINTER_COPIES]: 2 },
  });
  const { past } = store.getState().canvasRecord;
  await store.dispatch(printCopy());
  expect(printed('CALC:NO', 'TV:$COPY', 'TV:$COPIES', 'TV:$ROW', 'TV:$ROWS', 'TV:$SET', 'TV:$SETS')).toEqual([
    '0098 1 2 No. 2 3 1 1 x1',
    '0099 2 2 No. 2 3 1 1 x1',
    '0100 1 2 No. 3 3 1 1 x1',
    '0101 2 2 No. 3 3 1 1 x1',
  ]);
  const { canvasRecord } = store.getState();
  expect(canvasRecord.present.variables.find(({ name }) => name === 'NO')?.value).toBe('0102');
  expect(canvasRecord.past).toBe(past);
});

test('labels that are saved as files have names of their own', async () => {
  const data = ['Ann', 'Bo', 'ANN', 'Ann'].map((NAME) => ({ NAME }));
  open({ data, printerConfig: { [PRINTER_ROWS]: 'ALL', [MOCK_SAVE_FILENAME]: 'For {NAME}' } });
  await store.dispatch(printCopy());
  const names = printer.jobs.map(({ config }) => config[MOCK_SAVE_FILENAME]);
  expect(names).toEqual(['For Ann', 'For Bo', 'For ANN (2)', 'For Ann (3)']);
});

test('numbers that have printed do not come again when the design is undone', async () => {
  const number = () =>
    store.getState().canvasRecord.present.variables.find(({ name }) => name === 'NO')?.value;
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '7' }] });
  const change = (fill: string) =>
    store.dispatch(updateCanvasRecord({ ...store.getState().canvasRecord.present, fill }));
  await change('#FF0000');
  await store.dispatch(printCopy());
  await change('#00FF00');
  await store.dispatch(printCopy());
  await store.dispatch(undo());
  expect(number()).toBe('9');
  await store.dispatch(undo());
  await store.dispatch(printCopy());
  expect(printed('CALC:NO')).toEqual(['7 x1', '8 x1', '9 x1']);
  await store.dispatch(redo());
  expect(number()).toBe('10');
  // A number that the user has changed himself is taken back.
  const { present } = store.getState().canvasRecord;
  await store.dispatch(updateCanvasRecord(mergeVariables(present, { NO: '100' })));
  await store.dispatch(undo());
  expect(number()).toBe('10');
});

test('a print waits for all that was asked for before, also where that fails', async () => {
  open({ text: 'A', printerConfig: { [PRINTER_COPIES]: 1 } });
  // Held up for a moment, the change is tried again later.
  store.dispatch(incrementRendering(1));
  const change = store.dispatch(updateLabelConfigVars([printerSetting(PRINTER_COPIES, 3)]));
  await wait(10);
  store.dispatch(incrementRendering(-1));
  const row = registerPendingOperation(Promise.reject(new Error('No such row')));
  await Promise.all([store.dispatch(printCopy()), change, row.catch(() => {})]);
  expect(printed()).toEqual(['x3']);
});

const counter = (name: string) =>
  store.getState().canvasRecord.present.variables.find((variable) => variable.name === name);
const typeNumber = (name: string, value: string) => store.dispatch(updateVariable(name, value));

test('A renamed counter that is undone goes on behind what it has printed', async () => {
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '0007' }] });
  await store.dispatch(changeVariableName('NO', 'SERIAL'));
  await store.dispatch(printCopy({ copies: 2 }));
  await store.dispatch(undo());
  await store.dispatch(printCopy());
  expect([...printed('CALC:SERIAL').slice(0, 2), printed('CALC:NO')[2]]).toEqual([
    '0007 x1',
    '0008 x1',
    '0009 x1',
  ]);
});

test('A typed number is the new beginning, and the highest one can be taken up again', async () => {
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '1234' }] });
  await store.dispatch(printCopy({ copies: 3 }));
  await typeNumber('NO', '0001');
  await store.dispatch(printCopy());
  await store.dispatch(printCopy({ variables: { NO: '0002' }, copies: 2 }));
  await store.dispatch(printCopy({ copies: 2 }));
  expect(highestNumber(counter('NO')!)?.text).toBe('1237');
  await typeNumber('NO', '1237');
  await store.dispatch(printCopy());
  expect(highestNumber(counter('NO')!)).toBeNull();
  await typeNumber('NO', 'B-01');
  await store.dispatch(printCopy({ copies: 2 }));
  const numbers = printed('CALC:NO').map((label) => label.split(' ')[0]);
  expect(numbers.slice(3)).toEqual(['0001', '0002', '0002', '0003', '0004', '1237', 'B-01', 'B-02']);
});

test('A counter stays where somebody has sent it while a print of before went on', async () => {
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '1478' }] });
  const name: string = counter('NO')!.config[CALC_COUNTER_KEY];
  const move = (to: string, begun?: string) =>
    store.dispatch(moveCounters({ [name]: { from: '1478', to, begun } }));
  await move('1479', '2000');
  await move('4', '1000');
  await move('5');
  expect(counter('NO')?.value).toBe('1479');
});

test.each([
  ['go on the next labels', null, '0002'],
  ['stay unused once another computer has counted on', 9n, '0009'],
])('Numbers of cancelled labels %s', async (_, taken, next) => {
  followCounters(store);
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '0001' }] });
  // The printer has the first label, and the others wait.
  printer.answer = () => {};
  await store.dispatch(printCopy({ copies: 5 }));
  await store.dispatch(printCopy({ variables: { NO: '0001' } }));
  expect(counter('NO')?.value).toBe('0006');
  if (taken) for (const series of printer.reached.keys()) printer.reached.set(series, taken);
  store.dispatch(clearQueue());
  await vi.waitFor(() => expect(counter('NO')?.value).toBe(next));
});

test('Behind a cancelled print only those numbers count as printed before that somebody has gone back from', async () => {
  followCounters(store);
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '0001' }] });
  const { answer } = printer;
  const printOneOf = async (copies: number, next: string) => {
    printer.answer = () => {};
    await store.dispatch(printCopy({ copies }));
    store.dispatch(clearQueue());
    await vi.waitFor(() => expect(counter('NO')?.value).toBe(next));
    printer.answer = answer;
    answer(printer.jobs.at(-1)!);
  };
  await printOneOf(5, '0002');
  expect(highestNumber(counter('NO')!)).toBeNull();

  await store.dispatch(printCopy({ copies: 4 }));
  await store.dispatch(printCopy({ variables: { NO: 'Sample' } }));
  await typeNumber('NO', '0003');
  await printOneOf(20, '0004');
  expect(highestNumber(counter('NO')!)?.text).toBe('0006');
});

test('Numbers of labels that were still being drawn go on the next ones when everything before them has printed', async () => {
  followCounters(store);
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '1' }] });
  printer.onPicture = (number) => {
    if (number === 6) store.dispatch(cancelPrinting());
  };
  await store.dispatch(printCopy({ copies: 20 }));
  expect(printer.jobs.length).toBeGreaterThan(2);
  expect(counter('NO')?.value).toBe(String(printer.jobs.length + 1));
});

test('Numbers on a page that was half full when its print was cancelled go on the next one', async () => {
  followCounters(store);
  // Two across and two down.
  const page = { [MOCK_MODE]: MOCK_MODE_SHEET, SHEET_SIZE_WIDTH: '4', SHEET_SIZE_HEIGHT: '2' };
  const variables = [{ name: 'NO', kind: 'CALC', value: '1' }];
  open({ text: '{CALC:NO}', variables, printerConfig: page });
  printer.onPicture = () => {
    if (store.getState().printQueue.partialJob?.multiLabelCount === 2) store.dispatch(cancelPrinting());
  };
  await store.dispatch(printCopy({ copies: 20 }));
  expect(printer.jobs).toEqual([]);
  expect(counter('NO')?.value).toBe('1');
});

test('Numbers that others have taken are left out, and nothing prints when that can not be known', async () => {
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '0001' }] });
  await store.dispatch(printCopy());
  for (const series of printer.reached.keys()) printer.reached.set(series, 22n);
  await store.dispatch(printCopy());
  expect(printed('CALC:NO')).toEqual(['0001 x1', '0022 x1']);
  expect(counter('NO')?.value).toBe('0023');

  printer.numbersFault = 'The folder /labels does not answer.';
  await store.dispatch(printCopy());
  expect(printer.boxes).toEqual([{ title: 'Not Printed', content: printer.numbersFault }]);
  await expect(store.dispatch(printCopy({ throwErrors: true }))).rejects.toThrow(printer.numbersFault);
  expect(printer.jobs).toHaveLength(2);
  printer.numbersFault = '';
  await store.dispatch(printCopy());
  expect(printed('CALC:NO')[2]).toBe('0023 x1');
});

test('A program gets new numbers while somebody tries another printer, also when others have counted on', async () => {
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '1' }] });
  await store.dispatch(printCopy());
  const { labelConfig, canvasRecord } = store.getState();
  store.dispatch(
    SAVED_UPDATE({
      record: AppSavedRecord({ path: '/A.tqc', labelConfig, canvasRecord: canvasRecord.present }),
    }),
  );
  // What the window takes for saved has the other printer's dots.
  store.dispatch(LABEL_CONFIG_UPDATE({ config: { ...labelConfig, dpi: 200 } }));
  await store.dispatch(takeAsBaseline({ isOfChosenPrinter: true }));
  await store.dispatch(printByProgram());
  for (const series of printer.reached.keys()) printer.reached.set(series, 9n);
  await store.dispatch(printByProgram());
  expect(printed('CALC:NO')).toEqual(['1 x1', '2 x1', '9 x1']);
});

test('who prints while the label is still being drawn is told that nothing was printed', async () => {
  open({ text: 'A' });
  store.dispatch(UI_UPDATE({ record: UIStateRecord({ renderCount: 1 }) }));
  await store.dispatch(printCopy());
  expect(printer.jobs).toEqual([]);
  expect(printer.boxes).toMatchObject([{ title: 'Not Printed' }]);
  // The second half of a double click is no other print.
  store.dispatch(setSpooling(0.5, 1));
  await store.dispatch(printCopy());
  expect(printer.boxes).toHaveLength(1);
});

test.each([
  ['a person prints while another program does', [printByProgram, printCopy]],
  ['another program prints while a person does', [printCopy, printByProgram]],
])('%s: nobody loses a label', async (_, ways) => {
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '7' }] });
  expect(await Promise.all(ways.map((print) => store.dispatch(print())))).toEqual([1, 1]);
  expect(printer.jobs).toHaveLength(2);
  expect(store.getState().canvasRecord.present.variables).toMatchObject([{ value: '9' }]);
});

test('a counter that ignores copies has one number for all of a row', async () => {
  open({
    text: '{CALC:NO}',
    variables: [{ name: 'NO', kind: 'CALC', value: '7', config: { calc_ignore_copies: true } }],
    data: [{ NAME: 'Ann' }, { NAME: 'Bo' }],
    printerConfig: { [PRINTER_ROWS]: 'ALL', [PRINTER_COPIES]: 2 },
  });
  await store.dispatch(printCopy());
  expect(printed('CALC:NO')).toEqual(['7 x1', '7 x1', '8 x1', '8 x1']);
  expect(counter('NO')?.value).toBe('9');
});

test('a print that ends after a later one does not take the counter back', async () => {
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '1' }] });
  let arrive = () => {};
  printer.onPicture = (number) => (number === 1 ? new Promise<void>((done) => (arrive = done)) : undefined);
  const slow = store.dispatch(printCopy());
  await vi.waitFor(() => expect(printer.pictures.size).toBe(1));
  store.dispatch(PRINTER_SELECT(PrinterRecord({ id: 'Q', dpi: 100 })));
  await store.dispatch(printCopy({ copies: 1 }));
  arrive();
  await slow;
  expect(printed('CALC:NO')).toEqual(['2 x1', '1 x1']);
  expect(counter('NO')?.value).toBe('3');
});

test('numbers of a print of which no label has come to the printer go on the next one', async () => {
  followCounters(store);
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '1' }] });
  printer.answer = () => {};
  await store.dispatch(printCopy());
  await store.dispatch(printCopy({ copies: 3 }));
  expect(counter('NO')?.value).toBe('5');
  store.dispatch(clearQueue());
  await vi.waitFor(() => expect(counter('NO')?.value).toBe('2'));
});

test('a number that a printed copy has stays used when the other copies are cancelled', async () => {
  followCounters(store);
  const config = { calc_ignore_copies: true };
  open({ text: '{CALC:NO}', variables: [{ name: 'NO', kind: 'CALC', value: '7', config }] });
  // The printer has the first copy, and the others wait.
  printer.answer = () => {};
  await store.dispatch(printCopy({ copies: 3 }));
  store.dispatch(clearQueue());
  await wait(200);
  expect(counter('NO')?.value).toBe('8');
});

test('a row that is left out leaves its number to the next one', async () => {
  const names = ['Ann', 'B'.repeat(80), 'Cy'];
  open({
    text: '{CALC:NO} {NAME}',
    variables: [{ name: 'NO', kind: 'CALC', value: '7' }],
    data: names.map((NAME) => ({ NAME })),
    printerConfig: { [PRINTER_ROWS]: 'ALL' },
  });
  await store.dispatch(printCopy());
  expect(printed('NAME', 'CALC:NO')).toEqual(['Ann 7 x1', 'Cy 8 x1']);
  expect(counter('NO')?.value).toBe('9');
});

test('numbers on pages that have printed do not come again when the last page fails', async () => {
  const onPages = { MOCK_MODE: MOCK_MODE_SHEET, SHEET_SIZE_WIDTH: '2', SHEET_SIZE_HEIGHT: '1' };
  open({
    text: '{CALC:NO}',
    variables: [{ name: 'NO', kind: 'CALC', value: '7' }],
    printerConfig: { ...onPages, [PRINTER_COPIES]: 2 },
  });
  // Two labels, and a page of each.
  printer.onPicture = (number) => {
    if (number === 4) throw new Error('no memory');
  };
  await store.dispatch(printCopy());
  expect(printer.jobs).toHaveLength(1);
  expect(printer.boxes).toEqual([{ title: 'Labels Missing', content: 'The design: no memory' }]);
  expect(store.getState().canvasRecord.present.variables).toMatchObject([{ value: '9' }]);
});

test('A number of copies that can be read in two ways prints nothing, and the user reads why', async () => {
  open({ data: [{ NAME: 'Ann', QTY: '1.200' }], printerConfig: { [PRINTER_COPIES]: '{QTY}' } });
  await store.dispatch(printCopy());
  const content = '"1.200" is no number of labels.';
  expect(printer.boxes).toEqual([{ title: 'Not Printed', content }]);
  expect(printer.jobs).toEqual([]);
});

test('Of a list, only the row with such a number is left out, by name', async () => {
  open({
    text: '{NAME}',
    data: ['2', '1.200', '-1'].map((QTY, i) => ({ NAME: ['Ann', 'Bo', 'Cy'][i]!, QTY })),
    printerConfig: { [PRINTER_COPIES]: '{QTY}', [PRINTER_ROWS]: 'ALL' },
  });
  await store.dispatch(printCopy());
  expect(printed('NAME')).toEqual(['Ann x2', 'Cy x1']);
  expect(printer.boxes).toEqual([
    { title: expect.any(String), content: expect.stringMatching(/2.*"1\.200" is no/) },
  ]);
});

/** Of each job whether it begins its print and whether more follow. */
const places = () =>
  printer.jobs.map(({ isFirstLabel, moreLabelsToPrint }) => [isFirstLabel, moreLabelsToPrint]);

test.each([
  ['first', 1],
  ['last', 3],
])(
  'without its %s label a print still begins and ends its document, and the user is told',
  async (_, missing) => {
    open({ data, printerConfig: { [PRINTER_ROWS]: 'ALL' } });
    printer.onPicture = (number) => {
      if (number === missing) throw new Error('image is empty');
    };
    await store.dispatch(printCopy());
    const whole = [
      [true, true],
      [false, false],
    ];
    expect(places()).toEqual(whole);
    const { NAME, QTY } = data[missing - 1]!;
    const content = `Label ${missing} of 3, row ${missing}, "${NAME}, ${QTY}": image is empty`;
    expect(printer.boxes).toEqual([{ title: 'Labels Missing', content }]);

    printer.pictures.clear();
    await expect(store.dispatch(printCopy({ throwErrors: true }))).rejects.toThrow(content);
    expect(places()).toEqual([...whole, ...whole]);
    expect(printer.boxes).toHaveLength(1);
  },
);

test('a picture that a program asks for has dots also where labels print as vectors; places are skipped for its values', async () => {
  const mode = { [COLOR_MODE]: COLOR_MODE_FULL, [MOCK_MODE]: MOCK_MODE_SHEET };
  open({ label: { fullSVG: true }, printerConfig: mode, variables: [{ name: 'NAME' }] });
  const defaultConfig = { [COLOR_MODE]: [COLOR_MODE_FULL], [JOB_HANDLES_MULTI_LABELS]: true };
  const preview = PrinterRecord({ id: MockPrinterId, dpi: 100, defaultConfig });
  const labels = { variables: { NAME: 'Ann' } };
  await store.dispatch(printByProgram({ ...labels, skip: 5 }, { printer: preview }));
  const state = savedDesign(store.getState());
  const design = { ...state, labelConfig: asPicture(state.labelConfig) };
  await store.dispatch(printByProgram(labels, { printer: preview, design }));
  expect(printer.jobs.map(({ config, svg }) => [config[SHEET_PRINT_SKIP], svg === null])).toEqual([
    [5, false],
    [0, true],
  ]);
});

test('labels that share a page travel together; one that can not be drawn leaves its place to the next', async () => {
  // Two across and two down.
  const page = { SHEET_SIZE_WIDTH: '4', SHEET_SIZE_HEIGHT: '2', [SHEET_PRINT_SKIP]: 1 };
  const printerConfig = { [COLOR_MODE]: COLOR_MODE_FULL, [MOCK_MODE]: MOCK_MODE_SHEET, ...page };
  open({ label: { fullSVG: true }, printerConfig, variables: [{ name: 'NAME' }] });
  const defaultConfig = { [COLOR_MODE]: [COLOR_MODE_FULL], [JOB_HANDLES_MULTI_LABELS]: true };
  const preview = PrinterRecord({ id: MockPrinterId, dpi: 100, defaultConfig });
  printer.obstacles.set('Cy', new Error('no room'));
  const variables = ['Ann', 'Bo', 'Cy', 'Di', 'Ed', 'Flo'].map((NAME) => ({ NAME }));
  const printing = printByProgram({ variables }, { printer: preview });
  await expect(store.dispatch(printing)).rejects.toThrow('Label 3 of 6: no room');
  const names = printer.jobs.map(({ placed }) =>
    placed!.map(({ svg, variables }) => [variables!.NAME, />(\w+)<\/tspan>/.exec(svg!)?.[1]]),
  );
  const both = (...labels: string[]) => labels.map((name) => [name, name]);
  expect(names).toEqual([both('Ann', 'Bo', 'Di'), both('Ed', 'Flo')]);
  expect(places()).toEqual([
    [true, true],
    [false, false],
  ]);
}, 20_000);

test('a label that can not be drawn is left out and named, and the others print', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const print = async (options: PrintRequest) => {
    let isDone = false;
    const printing = store.dispatch(printCopy(options)).finally(() => {
      isDone = true;
    });
    while (!isDone) {
      await vi.advanceTimersByTimeAsync(1000);
      await new Promise(requestAnimationFrame);
    }
    await printing;
  };
  open({ data, variables: [{ name: 'NAME', value: 'Ann' }] });
  printer.obstacles.set('Bo', new Error('no memory'));
  await print({ variables: data });
  expect(printed('NAME')).toEqual(['Ann x1', 'Cy x1']);
  expect(printer.boxes).toHaveLength(1);

  await print({ rows: 'ALL' });
  expect(printed('NAME').slice(2)).toEqual(['Ann x1', 'Cy x1']);
  expect(printer.boxes[1]).toEqual({
    title: 'Labels Missing',
    content: 'Label 2 of 3, row 2, "Bo, 0": no memory',
  });
});

const openWithBarcode = async (key: string, names: readonly string[]) => {
  open({ text: '-', data: names.map((NAME) => ({ NAME })), printerConfig: { [PRINTER_ROWS]: 'ALL' } });
  const context = { uuid: 'code', canvas: getUserCanvas(), state: store.getState() };
  const { barcodeRecord } = await BarcodeHandler.getInstance().newBarcode(context, key);
  const code = { ...barcodeRecord, config: { ...barcodeRecord.config, scale: 2, text: '{NAME}' } };
  const { present } = designState([...store.getState().canvasRecord.present.objects, code]).canvasRecord;
  store.dispatch(
    CANVAS_UPDATE({ record: present, header: ['NAME'], printerCopies: null, printerSets: null }),
  );
};

test('rows whose barcode outgrows the label are left out and named, where no scanner could read it', async () => {
  await openWithBarcode('BARCODE_CODE128', ['A1', 'A'.repeat(60), 'A2']);
  await store.dispatch(printCopy());
  expect(printed('NAME')).toEqual(['A1 x1', 'A2 x1']);
  const content = `Label 2 of 3, row 2, "${'A'.repeat(60)}": The barcode (Code 128) runs over the edge of the label.`;
  expect(printer.boxes).toEqual([{ title: 'Labels Missing', content }]);
});

test('what is wrong with all labels is said once', async () => {
  await openWithBarcode('BARCODE_EAN13', ['Ann', 'Ann', 'Ann']);
  await store.dispatch(printCopy());
  const content = expect.stringMatching(
    /^None of the 3 labels has printed\. The barcode \(EAN-13\) can not be drawn/,
  );
  expect(printer.boxes).toEqual([{ title: 'Labels Missing', content }]);
});

test('rows whose text outgrows the label are left out and named, where a price lost its last digits', async () => {
  const prices = ['617.25', `1${'0'.repeat(90)}.25`, '98.10'];
  open({
    text: 'Total {PRICE}',
    data: prices.map((PRICE) => ({ PRICE })),
    printerConfig: { [PRINTER_ROWS]: 'ALL' },
  });
  await store.dispatch(printCopy());
  expect(printed('PRICE')).toEqual(['617.25 x1', '98.10 x1']);
  const content = expect.stringContaining(
    `: The text "Total 1${'0'.repeat(33)}…" runs over the edge of the label.`,
  );
  expect(printer.boxes).toEqual([{ title: 'Labels Missing', content }]);
  const ofProgram = printByProgram();
  await expect(store.dispatch(ofProgram)).rejects.toMatchObject({ message: content, othersPrint: true });
  expect(printer.jobs).toHaveLength(4);
});

const openWithPicture = async (names: readonly string[]) => {
  open({ text: '-', data: names.map((NAME) => ({ NAME })) });
  const context = { uuid: 'photo', canvas: getUserCanvas(), state: store.getState() };
  const { record } = (await newDynamicImage(context, 50, false))!;
  const photo = { ...record, config: { ...record.config, text: 'photos/{NAME}' } };
  const { present } = designState([...store.getState().canvasRecord.present.objects, photo]).canvasRecord;
  store.dispatch(
    CANVAS_UPDATE({ record: present, header: ['NAME'], printerCopies: null, printerSets: null }),
  );
};

test('Whoever looks for missing photos reads all of them, one a line', async () => {
  await openWithPicture(['', ...Array.from({ length: 12 }, (_, i) => `${i}.png`)]);
  await store.dispatch(printCopy({ rows: 'ALL' }));
  const lines = Array.from({ length: 12 }, (_, i) => `Row ${i + 2}: no picture "photos/${i}.png"`);
  expect(printer.boxes).toEqual([{ title: 'Labels Missing', content: lines.join('\n') }]);
  expect(printer.jobs).toHaveLength(1);
});

const openWithText = async (names: readonly string[]) =>
  open({ text: '{NAME}', data: names.map((NAME) => ({ NAME })) });
const openWithCode = (key: string) => (names: readonly string[]) => openWithBarcode(key, names);

const roads: Readonly<Record<string, (NAME: string) => AppThunk<Promise<number>>>> = {
  list: () => printCopy({ rows: '2', throwErrors: true }),
  program: (NAME) => printByProgram({ variables: { NAME } }),
  'Form View': (NAME) =>
    printCopy({ useSelectedRow: true, shown: { row: 0, values: { NAME } }, throwErrors: true }),
};

test.each<[string, (names: readonly string[]) => Promise<void>, string, string, string | null]>([
  ['a company', openWithText, 'Ann', 'Rocky Mountain Outfitters', null],
  ['an emoji', openWithText, 'Ann', 'Thank you \u{1fae8}', null],
  ['no code', openWithCode('BARCODE_EAN13'), '4006381333931', '', null],
  ['a price in a code', openWithCode('BARCODE_QRCODE'), 'Ann', '12,50\u00a0€', null],
  ['no photo', openWithPicture, 'ann.png', '', null],
  ['a company without an end', openWithText, 'Ann', 'A'.repeat(80), 'runs over the edge of the label.'],
  ['a word without letters', openWithText, 'Ann', 'ሀሁ', 'no font on this computer has "ሀ".'],
  ['a wrong code', openWithCode('BARCODE_EAN13'), '4006381333931', '4006381333932', 'can not be drawn'],
  ['a code without its zero', openWithCode('BARCODE_UPCA'), '036000123456', '36000123456', 'in two ways'],
  ['a code that is too long', openWithCode('BARCODE_CODE128'), 'A1', 'A'.repeat(60), 'runs over the edge'],
  [
    'a photo that is not there',
    openWithPicture,
    '',
    'bo.png',
    `no picture "photos/bo.png" in the design's folder`,
  ],
])(
  '%s is the same by list, by program and in Form View, as dots and as vectors',
  async (_, design, shown, value, reason) => {
    await design([shown, value]);
    const { labelConfig } = store.getState();
    for (const fullSVG of [false, true]) {
      const printerConfig = fullSVG ? { [COLOR_MODE]: COLOR_MODE_FULL } : {};
      store.dispatch(LABEL_CONFIG_UPDATE({ config: { ...labelConfig, fullSVG, printerConfig } }));
      for (const [road, print] of Object.entries(roads)) {
        const told = await store.dispatch(print(value)).then(
          () => null,
          (error: Error) => error.message,
        );
        if (reason) expect(told, road).toContain(reason);
        else expect(told, road).toBeNull();
      }
    }
  },
);

test('labels whose texts alone have lost something print when somebody wants them, and no others', async () => {
  const names = ['Ann', 'B'.repeat(80), 'Cy', 'D'.repeat(80)];
  open({ text: '{NAME}', data: names.map((NAME) => ({ NAME })), printerConfig: { [PRINTER_ROWS]: 'ALL' } });
  printer.choice = 'Print Anyway';
  expect(await store.dispatch(printCopy())).toBe(4);
  expect(printed('NAME')).toEqual([0, 2, 1, 3].map((place) => `${names[place]} x1`));
  expect(printer.boxes).toHaveLength(1);
});

test('rows with letters that no font has are left out and named, where boxes were printed', async () => {
  open({
    text: '{NAME}',
    data: ['Ann', 'ሀሁ', 'Łódź'].map((NAME) => ({ NAME })),
    printerConfig: { [PRINTER_ROWS]: 'ALL' },
  });
  await store.dispatch(printCopy());
  expect(printed('NAME')).toEqual(['Ann x1', 'Łódź x1']);
  const content =
    'Label 2 of 3, row 2, "ሀሁ": The text "ሀሁ" can not be drawn: no font on this computer has "ሀ".';
  expect(printer.boxes).toEqual([{ title: 'Labels Missing', content }]);
});

test('a box in place of a letter prints for whoever has seen it, and is told of labels that nobody sees', async () => {
  open({ text: 'ሀ', data: [{ NAME: 'Ann' }] });
  await store.dispatch(printCopy());
  expect(printer.jobs).toHaveLength(1);
  const ofProgram = printByProgram({ rows: 'ALL' });
  await expect(store.dispatch(ofProgram)).rejects.toThrow('no font on this computer has "ሀ"');
});

test('a text over the edge of the shown label prints so, and not among labels that nobody sees', async () => {
  const names = ['A'.repeat(80), 'B'];
  open({ text: '{NAME}', data: names.map((NAME) => ({ NAME })) });
  await store.dispatch(loadImportedVariableRow(0));
  await store.dispatch(printCopy());
  await store.dispatch(printCopy({ rows: 'ALL' }));
  expect(printed('NAME')).toEqual([`${names[0]} x1`, 'B x1']);
  expect(printer.boxes).toMatchObject([{ title: 'Labels Missing' }]);
});

test('rows whose barcode can not be drawn are left out and named, where a crossed box was printed', async () => {
  await openWithBarcode('BARCODE_EAN13', ['4006381333931', 'Bo', '4006381333931']);
  await store.dispatch(printCopy());
  expect(printed('NAME')).toEqual(['4006381333931 x1', '4006381333931 x1']);
  expect(printer.boxes).toEqual([
    {
      title: 'Labels Missing',
      content: expect.stringMatching(/^Label 2 of 3, row 2, "Bo": The barcode \(EAN-13\)/),
    },
  ]);
});

test('a label with a date that does not exist is left out, also where another text repeats the date', async () => {
  open({
    text: 'Best before {ALIAS:DAY}',
    variables: [
      { name: 'EXP', kind: 'DATE', value: '2/28/2027' },
      { name: 'DAY', kind: 'ALIAS', value: '', config: { alias_input_1: 'DATE:EXP' } },
    ],
    data: [{ EXP: '2/28/2027' }, { EXP: '2/29/2027' }],
    printerConfig: { [PRINTER_ROWS]: 'ALL' },
  });
  await store.dispatch(printCopy());
  expect(printed('DATE:EXP')).toEqual(['Feb 28, 2027 x1']);
  const content = 'Label 2 of 2, row 2, "2/29/2027": DAY: "2/29/2027" is no day of the calendar.';
  expect(printer.boxes).toEqual([{ title: 'Labels Missing', content }]);
});

test('labels without a list are named by their numbers, and not as row 0', async () => {
  open({
    text: '{CALC:NO} {DATE:EXP}',
    variables: [
      { name: 'NO', kind: 'CALC', value: '1' },
      { name: 'EXP', kind: 'DATE', value: '2/29/2027' },
    ],
    printerConfig: { [PRINTER_COPIES]: 2 },
  });
  const why = 'EXP: "2/29/2027" is no day of the calendar.';
  const print = store.dispatch(printCopy({ throwErrors: true }));
  await expect(print).rejects.toThrow(`Label 1 of 2: ${why}\nLabel 2 of 2: ${why}`);
});

test('a code that was scanned wrongly is refused at once, as nobody looks at the label before', async () => {
  await openWithBarcode('BARCODE_EAN13', ['4006381333931']);
  const scan = (NAME: string) =>
    store.dispatch(
      printCopy({ useSelectedRow: true, shown: { row: 0, values: { NAME } }, throwErrors: true }),
    );
  await expect(scan('40063813339')).rejects.toThrow('The barcode (EAN-13) can not be drawn');
  await scan('4006381333931');
  expect(printed('NAME')).toEqual(['4006381333931 x1']);
});

test.each(['user', 'caller'])('when the %s has given up, no further label is drawn', async (who) => {
  open({});
  const caller = new AbortController();
  printer.onPicture = (number) => {
    if (number > 1) return;
    if (who === 'user') store.dispatch(cancelPrinting());
    else caller.abort();
  };
  const variables = Array.from({ length: 20 }, (_, i) => ({ NAME: String(i) }));
  await store.dispatch(printByProgram({ variables }, { signal: caller.signal }));
  expect(printer.pictures.size).toBeLessThan(4);
  // A caller's labels go nowhere any more, and the main process knows it.
  if (who === 'user') expect(printer.jobs).toEqual([]);
  else expect(printer.jobs.length).toBeLessThan(4);
});

test('Cancel also ends a label whose copies fill many pages', async () => {
  const onPages = { MOCK_MODE: MOCK_MODE_SHEET, SHEET_SIZE_WIDTH: '2', SHEET_SIZE_HEIGHT: '1' };
  open({ text: 'A', printerConfig: { ...onPages, [PRINTER_COPIES]: 9 } });
  // The label, and then its pages.
  printer.onPicture = (number) => {
    if (number === 4) store.dispatch(cancelPrinting());
  };
  await store.dispatch(printCopy());
  expect(printer.jobs).toHaveLength(2);
});

test('Beside a cancelled print that still waits for a picture, others print and end', async () => {
  open({ text: 'A' });
  let arrive = () => {};
  printer.onPicture = () => new Promise<void>((done) => (arrive = done));
  const cancelled = store.dispatch(printCopy());
  await vi.waitFor(() => expect(printer.pictures.size).toBe(1));
  store.dispatch(cancelPrinting());
  printer.onPicture = () => {};
  store.dispatch(PRINTER_SELECT(PrinterRecord({ id: 'Q', dpi: 100 })));
  await store.dispatch(printCopy());
  expect(printer.jobs).toHaveLength(1);
  // Until then, another click would count as the same print.
  expect(store.getState().printQueue.spoolingProgress).toBe(null);
  arrive();
  await cancelled;
});

test('"Print Last" comes after the print that is being drawn, and not into its document', async () => {
  const data = ['A', 'B', 'C', 'D', 'E'].map((NAME) => ({ NAME }));
  const printerConfig = { [COLOR_MODE]: COLOR_MODE_FULL, [PRINTER_ROWS]: 'ALL' };
  open({ label: { fullSVG: true }, data, printerConfig });
  const defaultConfig = { [COLOR_MODE]: [COLOR_MODE_FULL] };
  store.dispatch(PRINTER_SELECT(PrinterRecord({ id: 'P', dpi: 100, defaultConfig })));
  printer.answer = (job) => {
    void store.dispatch(finishJob(job));
    if (printer.jobs.length === 2) void store.dispatch(printLast());
  };
  await store.dispatch(printCopy());
  await vi.waitFor(() => expect(printer.jobs).toHaveLength(6));
  expect(printed('NAME')).toEqual(['A', 'B', 'C', 'D', 'E', 'B'].map((name) => `${name} x1`));
});

test("a program hears of each command's end after its reason, but for one that is refused", async () => {
  open({ data, variables: [{ name: 'NAME' }] });
  store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: [store.getState().selectedPrinter!] }));
  changeOpenFile({ isSettled: true });
  const commander = new RendererCommander(store, async () => null);
  const told = async (command: CommandPayload) => {
    printer.told.length = 0;
    await commander.handleCommandPayload({ requestRef: 'r', printer: '', ...command });
    return printer.told.slice(1);
  };
  const variables = ['Ann', 'B'.repeat(80)].map((NAME) => ({ NAME }));
  expect(await told({ variables })).toEqual(['PRINT_START 1', 'labels missing', 'PRINT_FINISH 1']);
  expect(printed('NAME')).toEqual(['Ann x1']);
  expect(await told({ rows: 'NAME=Nobody' })).toEqual(['PRINT_START 1', 'failed', 'PRINT_FINISH 1']);
  expect(await told({ variables, printer: 'Gone' })).toEqual(['failed', 'PRINT_FINISH 1']);
  expect(await told({ variables: { NOTHING: 1 } })).toEqual(['warning']);
});

test('a continuous label is cut to the length of each row, and the design is not', async () => {
  open({
    label: { userContinuous: true, heightMeasure: '3' },
    data: [{ NAME: 'one' }, { NAME: 'one\\ntwo\\nthree' }],
    printerConfig: { [PRINTER_ROWS]: 'ALL' },
  });
  const { labelConfig } = store.getState();
  await store.dispatch(printCopy());
  const [short, long] = printer.jobs.map(({ imageHeight }) => imageHeight);
  expect(short).toBeLessThan(200);
  expect(long! - short!).toBeGreaterThan(40);
  expect(store.getState().labelConfig).toBe(labelConfig);
});

test('a job tells the exact size of its label, which its whole dots do not', async () => {
  open({ label: { heightMeasure: '0.654', rotate: true } });
  await store.dispatch(printCopy());
  expect(printer.jobs).toMatchObject([
    { imageWidth: 66, imageHeight: 200, labelSize: { width: 0.654, height: 2 } },
  ]);
});
