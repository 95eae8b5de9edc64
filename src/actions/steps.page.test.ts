/*
 * Drives the store's actions through editing sessions on a real canvas in the page, and checks
 * what undo, redo, printers and label changes leave behind. Before each test a new store gets a
 * preview printer and the product design, while a stub of fetch answers for the main process. The
 * tests dispatch actions and then compare the stored record, the label's settings and the objects
 * on the canvas. The canvas belongs to the page and not to a store, so the page is opened anew
 * each time. Where a test doesn't await an action, the overlap is usually what it is about.
 */
import { FabricImage } from 'fabric';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import deli from '../../examples/Deli label.tqc?raw';
import product from '../../examples/Product label.tqc?raw';
import type { Values } from '../lib/values';
import {
  COLOR_MODE,
  COLOR_MODE_1C,
  COLOR_MODE_FULL,
  ELEMENT_BARCODE,
  ELEMENT_IMAGE,
  ELEMENT_IMAGE_CATALOG,
  ELEMENT_SHAPE_SQUARE,
  ELEMENT_TEXT,
  MOCK_MODE,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
  MOCK_TARGET_PRINTER_SETTINGS,
  PRINT_PAPERS_LIST,
} from '../model/constants';
import { appSavedRecordFromJSON, hasSameObjectCount } from '../model/designFile';
import {
  CanvasObjectRecord,
  type CanvasRecord,
  FontMapRecord,
  PrinterRecord,
  ScaleRecord,
} from '../model/records';
import {
  getStore,
  PRINTER_ENUMERATE_SUCCESS,
  PRINTER_JOB_SPOOLING,
  PRINTER_SELECT,
  SCALE_ENUMERATE_SUCCESS,
  type Store,
} from '../model/store';
import { CanvasManager } from '../render/CanvasManager';
import { getUserCanvas } from '../render/canvases';
import { FormDiffHandler } from '../render/FormDiffHandler';
import { BrowserFontManager } from '../render/fonts/BrowserFontManager';
import { newDynamicImage } from '../render/images/imageObjects';
import { openDesignPage } from '../render/testing/designPage';
import { loadFromSaved } from './document/load';
import { updateLabelConfig, updateLabelConfigVars, updateLabelConfigWithAsync } from './label/label';
import { printerSetting } from './label/labelChanges';
import { requestAdd } from './objects/add';
import { requestMoveUp, requestRemove, toggleHideOnError, toggleHideOnPrint } from './objects/canvasObjects';
import { addImagePaths, renameImagePath } from './objects/catalog';
import { copySelected, paste } from './objects/clipboard';
import { deleteSelected } from './objects/deleteSelected';
import { resolveDynamicSizes } from './objects/dynamicSizes';
import { mergeSelected } from './objects/mergeTexts';
import { updateObjectConfig } from './objects/properties';
import { requestSelection } from './objects/selection';
import { enumerateSuccess, refreshPrinterPaperSizes, selectPrinterId } from './printers/printers';
import { setPrintLogFormat, setPrintLogJS } from './printers/printLogSettings';
import { updateCanvasRecord } from './record/canvasRecord';
import { hasUnsavedData } from './record/unsavedChanges';
import { asOneStep, clearHistory, redo, undo } from './undo';
import { showScaleReadings } from './variables/scaleReadings';
import { changeVariableName, convertToVariable, updateVariable } from './variables/variables';
import { selectDesignTab, selectPrintTab } from './window/tabs';
import { incrementRendering } from './window/ui';

// A design in the page as a window has it, without the main process behind it.

let store: Store;
/**
 * Paths of the stubbed requests, emptied before each test, so that a test can tell which messages
 * its own actions have sent.
 */
let calls: string[];
/**
 * Whatever file is read, these 20 by 20 pixels come back, so the sizes that tests expect of
 * catalogue pictures follow from 20.
 */
const picture = new Blob([
  '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"><rect width="20" height="20"/></svg>',
]);

// Without this, the next setup would take the stub for the page's own fetch and wrap it once more.
afterEach(() => vi.unstubAllGlobals());

beforeEach(async () => {
  calls = [];
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (url: string) => {
    // Other requests go to the fetch that was there before, and aren't recorded.
    if (!/^\/(rpc|desktop)\//.test(url)) return fetch(url);
    calls.push(url);
    if (url.startsWith('/desktop/read')) return new Response(picture);
    const answers: Record<string, string> = {
      '/rpc/messageBox': '{"response":1}',
      '/rpc/printerListPapers': '[{"id":"A4"}]',
    };
    // The lookup takes the exact path. A call without a prepared answer gets an empty body instead
    // of an error.
    return new Response(answers[url] ?? '');
  });
  openDesignPage();
  BrowserFontManager.getInstance().fonts = FontMapRecord();
  store = getStore({ frozen: true });
  const preview = PrinterRecord({ id: 'MockImage' });
  store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: [preview] }));
  store.dispatch(PRINTER_SELECT(preview));
  // The path makes the design count as stored in a file: with an empty one, hasUnsavedData is true
  // whatever else the window holds.
  await store.dispatch(
    loadFromSaved({ ...appSavedRecordFromJSON(product), path: '/labels/Product label.tqc' }),
  );
});

/**
 * Reads the state at each call. A record that a test has kept is the one of that moment, and
 * doesn't follow later changes.
 */
const present = (): CanvasRecord => store.getState().canvasRecord.present;
/**
 * Compares the text as it stands in the settings, braces included. If no object has it, reading
 * the id throws and the test fails there.
 */
const withText = (text: string) => present().objects.find(({ config }) => config.text === text)!.id;

const addCatalogImage = async (): Promise<string> => {
  const context = {
    uuid: 'catalog',
    canvas: getUserCanvas(),
    state: store.getState(),
    imageKind: ELEMENT_IMAGE_CATALOG,
  };
  const { record } = (await newDynamicImage(context, 100, false))!;
  await store.dispatch(
    updateCanvasRecord(CanvasManager.getUserInstance().pushObjectRecordOnCanvas(present(), record)),
  );
  // Adding the picture must not be a step that the test could undo or count; the history begins
  // with the picture in place.
  store.dispatch(clearHistory());
  return record.id;
};

/** What a step leaves: the record, the label's size, and what stands where on the canvas. */
const situation = () => {
  const { variables, variablesCached, fill } = present();
  // Flags such as selected are left out, since selecting is no step and may differ between two
  // otherwise equal situations.
  const objects = present().objects.map(({ id, type, config }) => ({ id, type, config }));
  const { widthMeasure, heightMeasure } = store.getState().labelConfig;
  // Positions are rounded, so fractions from repeated scaling don't count as a difference. Of a
  // picture's source the last 200 characters are compared, of other objects the text they show.
  const onCanvas = getUserCanvas()
    .getObjects()
    .map((object) => ({
      id: object.uuid,
      place: [object.left, object.top].map(Math.round),
      shows: object instanceof FabricImage ? object.getSrc().slice(-200) : (object as { text?: string }).text,
    }));
  return { objects, variables, variablesCached, fill, widthMeasure, heightMeasure, onCanvas };
};

test('opening a design leaves its variables as they were saved', async () => {
  const saved = appSavedRecordFromJSON(deli);
  await store.dispatch(loadFromSaved(saved));
  // Keyed by name, the comparison is about what each variable holds and not about their order.
  const byName = (record: CanvasRecord) =>
    new Map(record.variables.map((variable) => [variable.name, variable]));
  expect(byName(present())).toEqual(byName(saved.canvasRecord));
});

test('a printer that is found while a design opens fits the label together with its objects', async () => {
  const saved = appSavedRecordFromJSON(deli);
  // The place before the label shrinks. Half of the 10 mm is 5 mm, at 300 dots per inch about 59
  // dots, which the check adds to it. Its precision of -0.5 allows a difference of about 1.6 dots.
  const [{ left }] = saved.canvasRecord.fabricRep.objects;
  const narrower = updateLabelConfigVars([{ name: 'widthMeasure', value: '48' }], { byPrinter: true });
  // Fires as soon as the design's first object is in the store, while loadFromSaved is still
  // running. It unsubscribes before it dispatches, as the dispatch would otherwise call the
  // listener again.
  const stop = store.subscribe(() => {
    if (present().objects[0]?.id !== saved.canvasRecord.objects[0]!.id) return;
    stop();
    void store.dispatch(narrower);
  });
  await store.dispatch(loadFromSaved(saved));
  // The listener's dispatch isn't awaited by anybody. The same change once more gives the test
  // something to wait for before it looks at the canvas.
  await store.dispatch(narrower);
  // The label is 10 mm narrower, and they keep their distance from its left edge.
  expect(getUserCanvas().getObjects()[0]!.left).toBeCloseTo(left + (5 / 25.4) * 300, -0.5);
});

test('mixed changes are undone and done again to exactly the earlier states', async () => {
  const catalog = await addCatalogImage();
  // Functions, so that each looks up its object when its turn comes: the text {TITLE} exists only
  // after the conversion to CAPTION and the renaming.
  const steps = [
    () => store.dispatch(requestMoveUp(withText('{PRICE}'), true)),
    () => store.dispatch(addImagePaths(catalog, ['/pictures/dot.svg', '/pictures/other.svg'])),
    () => store.dispatch(updateLabelConfigWithAsync('widthMeasure', '100')),
    () => store.dispatch(convertToVariable(withText('Best before'), 'CAPTION')),
    () => store.dispatch(changeVariableName('CAPTION', 'TITLE')),
    () => store.dispatch(renameImagePath(catalog, { oldName: 'other', newName: 'square' })),
    () => store.dispatch(updateLabelConfigVars([{ name: 'fill', value: '#ffee00' }])),
    () => store.dispatch(requestRemove(withText('{TITLE}'))),
  ];
  // Index i holds the situation after i steps: 0 is the start and 8 the end.
  const situations = [situation()];
  for (const step of steps) {
    await step();
    situations.push(situation());
  }
  // Eight changes, eight steps: one that made two steps, or none, would shift the comparisons
  // below.
  expect(store.getState().canvasRecord.past).toHaveLength(8);
  const undone = async () => {
    await store.dispatch(undo());
    return situation();
  };
  // The first undo leads from situation 8 back to 7, the last one to 0. The index stands on both
  // sides so that a failure names its step.
  for (let i = 7; i >= 0; i--) expect([i, await undone()]).toEqual([i, situations[i]]);
  for (let i = 0; i < 8; i++) await store.dispatch(redo());
  expect(situation()).toEqual(situations[8]);
});

test('a catalogue picture keeps its size when its printer changes, and takes the scale it is given', async () => {
  const id = await addCatalogImage();
  const config = () => present().objects.find((object) => object.id === id)!.config;
  const { scale } = config();
  await store.dispatch(addImagePaths(id, ['/pictures/dot.svg']));
  await store.dispatch(resolveDynamicSizes());
  // The picture that was read gives 20 by 20, while the scale must still be the one from before it
  // had any picture.
  expect(config()).toMatchObject({ scale, image_width: 20, image_height: 20 });
  // At scale 4 the 20 pixels are 80 wide on the canvas.
  await FormDiffHandler.handleElementChange(store.getState(), id, 'scale', 4);
  expect(getUserCanvas().getObjectByUUID(id)!.getScaledWidth()).toBe(80);
});

test('a catalogue lists its pictures as it will when the design is opened again', async () => {
  const id = await addCatalogImage();
  const catalogue = () => present().objects.find((object) => object.id === id)!.config.catalog;
  const names = () => [...catalogue().keys()];
  await store.dispatch(addImagePaths(id, ['/pictures/dot.svg', '/pictures/10.svg', '/pictures/2.svg']));
  // Numbers come in the order of their values: sorted as plain text, 10 would stand before 2.
  expect(names()).toEqual(['2', '10', 'dot']);
  await store.dispatch(renameImagePath(id, { oldName: '2', newName: 'first' }));
  // Renaming sorts again: the former 2 moves from the front to the end, since "first" follows
  // "dot".
  expect(names()).toEqual(['10', 'dot', 'first']);
});

test('a weight is what lies on the scale, also after undo and in a design that is opened', async () => {
  const weight = () => present().variables.find(({ name }) => name === 'NET')?.value;
  // Reports a reading as the scale would, and waits until the variables that belong to it have
  // taken it over.
  const weigh = async (value: number) => {
    store.dispatch(SCALE_ENUMERATE_SUCCESS({ results: [ScaleRecord({ id: 's1', value, unit: 'kg' })] }));
    await store.dispatch(showScaleReadings());
  };
  // This lies on the scale before the design is opened, so the saved 9 kg has to give way to it
  // without a new reading.
  await weigh(0.5);
  const saved = appSavedRecordFromJSON(product);
  const [first] = saved.canvasRecord.variables;
  const net = { ...first!, name: 'NET', kind: 'WEIGHT', value: '9 kg', config: { scale_device: 's1' } };
  // The first object gets a text that refers to the weight, and the variables are replaced by this
  // one alone.
  const objects = saved.canvasRecord.objects.map((object, at) =>
    at > 0 ? object : { ...object, config: { ...object.config, text: '{WEIGHT:NET}' } },
  );
  const canvasRecord = { ...saved.canvasRecord, objects, variables: [net], variablesCached: [net] };
  await store.dispatch(loadFromSaved({ ...saved, canvasRecord, path: '/labels/Net.tqc' }));
  expect(weight()).toBe('0.5 kg');
  // Makes a step while 0.5 kg is shown. The record to which undo returns is therefore older than
  // the reading of 1.25.
  await store.dispatch(updateCanvasRecord({ ...present(), fill: '#FF0000' }));
  await weigh(1.25);
  await store.dispatch(undo());
  // Undo takes back the fill, but not what the scale has reported since.
  expect(weight()).toBe('1.25 kg');
});

test('hiding an object is a step of its own: undo of another one would print it again', async () => {
  const id = withText('{PRICE}');
  const hidden = () => present().objects.find((object) => object.id === id)!.hideOnPrint;
  // A step before the hiding. If hiding made none, the undo below would take back this colour and
  // leave the object hidden.
  await store.dispatch(updateCanvasRecord({ ...present(), fill: '#FF0000' }));
  await store.dispatch(toggleHideOnPrint(id));
  await store.dispatch(undo());
  expect([hidden(), present().fill]).toEqual([false, '#FF0000']);
  // The object on the canvas has to follow the record: it is fully opaque again.
  expect(getUserCanvas().getObjectByUUID(id)!.opacity).toBe(1);
  await store.dispatch(redo());
  expect(hidden()).toBe(true);
});

test('the mark of a missing picture goes when it is switched off, and comes back with undo', async () => {
  const id = await addCatalogImage();
  const opacity = () => getUserCanvas().getObjectByUUID(id)!.opacity;
  await store.dispatch(toggleHideOnError(id));
  // The catalogue has no picture yet, so its mark is what would be seen; switched off, it is fully
  // transparent.
  expect(opacity()).toBe(0);
  await store.dispatch(undo());
  expect(opacity()).toBe(1);
});

test('what is changed while labels are drawn for a print is a step, too', async () => {
  const { fill } = present();
  await store.dispatch(updateCanvasRecord({ ...present(), ink: '#0000FF' }));
  // From here on the store is in the middle of a print, until progress is set to null below.
  store.dispatch(PRINTER_JOB_SPOOLING({ spoolingProgress: 0.5, spoolingRemaining: 500 }));
  await store.dispatch(updateCanvasRecord({ ...present(), fill: '#FF0000' }));
  await store.dispatch(updateLabelConfigWithAsync('showGrid', true));
  expect(store.getState().labelConfig.showGrid).toBe(true);
  await store.dispatch(undo());
  store.dispatch(PRINTER_JOB_SPOOLING({ spoolingProgress: null }));
  await store.dispatch(undo());
  // The ink was set before the print and has to survive both undos; the fill was set during it and
  // has to be gone. A single redo then brings the fill back.
  expect(present()).toMatchObject({ ink: '#0000FF', fill });
  await store.dispatch(redo());
  expect(present()).toMatchObject({ ink: '#0000FF', fill: '#FF0000' });
});

test('what a damaged design holds of an object can be deleted, and the design be saved then', async () => {
  const { canvasRecord, ...saved } = appSavedRecordFromJSON(product);
  // The record lists one object more than it has serialised ones, so the two counts differ until
  // that object is removed.
  const objects = [...canvasRecord.objects, CanvasObjectRecord({ id: 'gone', type: 'ELEMENT_TEXT' })];
  await store.dispatch(loadFromSaved({ ...saved, canvasRecord: { ...canvasRecord, objects } }));
  expect(hasSameObjectCount({ canvasRecord: present() })).toBe(false);
  await store.dispatch(requestRemove('gone'));
  expect(hasSameObjectCount({ canvasRecord: present() })).toBe(true);
});

test('what is deleted while the canvas is built anew stays away, and the design can be saved', async () => {
  const [{ id: deleted } = { id: '' }] = present().objects;
  await store.dispatch(requestSelection([deleted]));
  // Not awaited: the changed stateUuid has the canvas built anew, and the deletion starts while
  // this is under way. An object added late by the build would bring back what was deleted.
  const building = store.dispatch(updateCanvasRecord({ ...present(), stateUuid: 'another' }, 'minor'));
  await Promise.all([building, store.dispatch(deleteSelected())]);
  const ids = present().objects.map(({ id }) => id);
  expect(ids).not.toContain(deleted);
  // Canvas and record have to agree in their ids and also in the order of them.
  expect(
    getUserCanvas()
      .getObjects()
      .map(({ uuid }) => uuid),
  ).toEqual(ids);
  expect(hasSameObjectCount({ canvasRecord: present() })).toBe(true);
});

test('looking at objects is no change of the design', async () => {
  await store.dispatch(requestSelection([withText('{PRICE}')]));
  // The selection did reach the canvas, so the last check isn't true merely because nothing
  // happened.
  expect(getUserCanvas().getActiveObject()?.uuid).toBe(withText('{PRICE}'));
  store.dispatch(selectPrintTab());
  // Leaving for the Print tab takes the selection off the canvas.
  expect(getUserCanvas().getActiveObject()).toBeUndefined();
  expect(hasUnsavedData(store.getState())).toBe(false);
});

test('an empty text shows which variable it waits for on the Design tab only', async () => {
  const shown = () => getUserCanvas().getObjectByUUID(withText('{PRICE}'))?.get('text');
  store.dispatch(selectDesignTab());
  await store.dispatch(updateVariable('PRICE', ''));
  // Changing tabs isn't awaited, and the canvas follows a little later, so the text is polled here
  // and below.
  await vi.waitFor(() => expect(shown()).toBe('{PRICE}'));
  store.dispatch(selectPrintTab());
  await vi.waitFor(() => expect(shown()).toBe(''));
  store.dispatch(selectDesignTab());
  await vi.waitFor(() => expect(shown()).toBe('{PRICE}'));
});

/** What a colleague's computer has: printers as they report themselves, with the paper that lies in them. */
const zebra = PrinterRecord({ id: 'zebra', dpi: 203, mediaWidthDots: 812, mediaLengthDots: 1218 });
/**
 * A roll has a width but no length: 732 dots at 300 per inch are 2.44 inches. The printer above
 * has 812 / 203 = 4 by 1218 / 203 = 6 inches.
 */
const brother = PrinterRecord({ id: 'brother', dpi: 300, continuous: true, mediaWidthDots: 732 });

test('a design that is open stays as it was left, whatever printers turn up or report', async () => {
  const [preview] = store.getState().printers;
  const { labelConfig, canvasRecord } = store.getState();
  // Reports these printers beside the preview, as if they had just been found, and tells which one
  // is selected then.
  const selectedWith = async (...printers: PrinterRecord[]) => {
    await store.dispatch(enumerateSuccess([preview!, ...printers]));
    return store.getState().selectedPrinter?.id;
  };
  const { designPrinter } = store.getState();
  // It has no printer yet, and the wider roll takes it as it is.
  const situations = [
    [[brother], 'MockImage'],
    [[zebra], 'zebra'],
    [[], 'MockImage'],
  ] as const;
  // The narrower roll alone leaves the preview selected, the wider one is taken, and without
  // either the preview returns. With both present at once the preview stays, too.
  for (const [printers, selected] of [...situations, [[brother, zebra], 'MockImage'] as const]) {
    expect(await selectedWith(...printers)).toBe(selected);
    // A step and its undo under each set of printers: going back must not fit the design to
    // whatever printer is selected at that time.
    await store.dispatch(updateCanvasRecord({ ...present(), fill: '#FF0000' }));
    await store.dispatch(undo());
  }
  // After four sets of printers the label and the design's printer are what they were before the
  // first.
  expect(store.getState()).toMatchObject({ labelConfig, designPrinter });
  expect(present()).toMatchObject({ objects: canvasRecord.present.objects, fill: canvasRecord.present.fill });
  expect(hasUnsavedData(store.getState())).toBe(false);

  // Choosing a printer by hand does fit the label: 4 and 6 inches are 101.6 and 152.4 mm. The 300
  // dots per inch of the design stay, though this printer has 203.
  await store.dispatch(selectPrinterId('zebra'));
  // Its objects keep their size.
  expect(store.getState().labelConfig).toMatchObject({ dpi: 300, widthMeasure: 101.6, heightMeasure: 152.4 });
  // Its own printer is switched off for a moment, and has another roll then.
  expect(await selectedWith(brother)).toBe('MockImage');
  // Now with a roll of 406 / 203 = 2 inches. The printer is selected again since it is the
  // design's own, but its new roll doesn't change the label.
  expect(await selectedWith(brother, { ...zebra, mediaWidthDots: 406 })).toBe('zebra');
  expect(store.getState().labelConfig.widthMeasure).toBe(101.6);
});

test('a new label is fitted to the only label printer until somebody begins to work on it', async () => {
  const preview = PrinterRecord({ id: 'MockImage' });
  // A store without any design, unlike the one from the setup, which this test leaves alone.
  const fresh = getStore({ frozen: true });
  const labelWith = async (...printers: PrinterRecord[]) => {
    await fresh.dispatch(enumerateSuccess([preview, ...printers]));
    const { selectedPrinter, labelConfig } = fresh.getState();
    return [selectedPrinter?.id, Number(labelConfig.widthMeasure)];
  };
  // The width in inches of a new label, before any label printer is known.
  expect(await labelWith()).toEqual(['MockImage', 2.625]);
  expect(await labelWith(zebra)).toEqual(['zebra', 4]);
  // Nobody has worked on the label yet, so it follows the roll: 812 / 203 = 4 inches before, 609 /
  // 203 = 3 now.
  expect(await labelWith({ ...zebra, mediaWidthDots: 609 })).toEqual(['zebra', 3]);
  // The first change by the user. From here on the label keeps its width of 3, even when the
  // printer reports 4 inches again.
  await fresh.dispatch(updateLabelConfigWithAsync('heightMeasure', '2'));
  expect(await labelWith(zebra)).toEqual(['zebra', 3]);
  // A roll of 2.44 inches is too narrow for the 3 of the label, so the preview takes over. In the
  // next line the wider printer is there as well, and is chosen.
  expect(await labelWith(brother)).toEqual(['MockImage', 3]);
  expect(await labelWith(brother, zebra)).toEqual(['zebra', 3]);
});

test.each([
  ['a label', 'zebra', null],
  ['a sheet of labels', 'MockImage', MOCK_MODE_SHEET],
])('the first label printer that is plugged in is for %s that was begun without one', async (_, id, mode) => {
  const preview = PrinterRecord({ id: 'MockImage' });
  const fresh = getStore({ frozen: true });
  const printerWith = async (...printers: PrinterRecord[]) => {
    await fresh.dispatch(enumerateSuccess([preview, ...printers]));
    return fresh.getState().selectedPrinter?.id;
  };
  // Only the preview is known while the label is begun, so the design has no label printer when
  // the first one turns up.
  await printerWith();
  await fresh.dispatch(updateLabelConfigWithAsync('heightMeasure', '2'));
  // The mode decides the case: a sheet stays with the preview, while a label without a mode goes
  // to the printer that was plugged in.
  await fresh.dispatch(updateLabelConfigVars([printerSetting(MOCK_MODE, mode)]));
  const { heightMeasure, widthMeasure } = fresh.getState().labelConfig;
  expect(await printerWith(zebra)).toBe(id);
  // Taking the printer doesn't resize the label, which somebody has already worked on.
  expect(fresh.getState().labelConfig).toMatchObject({ heightMeasure, widthMeasure });
  // The next one takes nothing from it.
  expect(await printerWith(zebra, brother)).toBe(id);
});

test('the papers that a system printer offers are no change of the design', async () => {
  const preview = PrinterRecord({
    id: 'MockImage',
    defaultConfig: { [MOCK_TARGET_PRINTER]: [PrinterRecord({ id: 'Office' })] },
  });
  // The preview is reported again, now with an Office printer behind it, so that the design opened
  // next finds its target.
  store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: [preview] }));
  const saved = appSavedRecordFromJSON(product);
  const printerConfig = { ...saved.labelConfig.printerConfig, [MOCK_TARGET_PRINTER]: 'Office' };
  const labelConfig = { ...saved.labelConfig, printerConfig };
  await store.dispatch(loadFromSaved({ ...saved, labelConfig, path: '/labels/Office.tqc' }));
  const papers = () =>
    store.getState().labelConfig.printerConfig[MOCK_TARGET_PRINTER_SETTINGS]?.[PRINT_PAPERS_LIST];
  // The papers are asked for on opening and arrive later, so they are polled. The stub names A4
  // for whichever printer is asked about.
  await vi.waitFor(() => expect(papers()).toEqual({ Office: [{ id: 'A4' }] }));
  expect(hasUnsavedData(store.getState())).toBe(false);
  await store.dispatch(refreshPrinterPaperSizes('Archive'));
  // Papers are kept by printer: asking about a second one adds to the list and leaves the first in
  // place.
  expect(Object.keys(papers())).toEqual(['Office', 'Archive']);
  // The papers are stored in the label's settings, which hasUnsavedData compares with the saved
  // ones. The saved record therefore has to take them over as well.
  expect(hasUnsavedData(store.getState())).toBe(false);
});

// The empty path stands for a template or a copy, which has no file yet.
test.each(['/labels/Tag.tqc', ''])(
  'a design that gets its first page keeps its turn and corners (%j)',
  async (path) => {
    const saved = appSavedRecordFromJSON(product);
    const own = { metric: false, widthMeasure: '2.625', heightMeasure: '1', rotate: true, roundPercent: 0.2 };
    // No settings of a page at all, so that opening the design has to supply them.
    const labelConfig = { ...saved.labelConfig, ...own, printerConfig: {} };
    await store.dispatch(loadFromSaved({ ...saved, labelConfig, path }));
    const config = store.getState().labelConfig;
    // The page's settings are added beside the design's own values and replace none of them.
    expect(config).toMatchObject(own);
    expect(config.printerConfig).toMatchObject({ SHEET_SIZE_WIDTH: '8.5', SHEET_MARGIN_TOP: '0.512' });
  },
);

test('the script of the print log outlives a look at the fixed format', () => {
  store.dispatch(setPrintLogFormat('js'));
  // Choosing the format for the first time supplies a script to begin with.
  expect(store.getState().printLog.js).toContain('Printed on');
  store.dispatch(setPrintLogJS('context.result = 1'));
  store.dispatch(setPrintLogFormat('fixed'));
  store.dispatch(setPrintLogFormat('js'));
  // The user's script comes back, not the one supplied at first.
  expect(store.getState().printLog.js).toBe('context.result = 1');
});

test('changes of the label wait while labels are rendered, and say when they were dropped', async () => {
  // Only setTimeout is faked, so the test decides how long the change has waited, while promises
  // settle as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  try {
    // One rendering is counted as running until the matching -1, and the change of the width waits
    // for that.
    store.dispatch(incrementRendering(1));
    const waiting = store.dispatch(updateLabelConfigWithAsync('widthMeasure', '80'));
    await vi.advanceTimersByTimeAsync(2000);
    // Two seconds have passed and the old width still stands: the change is neither made nor
    // dropped.
    expect(store.getState().labelConfig.widthMeasure).toBe('76');
    store.dispatch(incrementRendering(-1));
    // After the rendering has ended, half a second is enough for the waiting change to be made;
    // true says that it was.
    await vi.advanceTimersByTimeAsync(500);
    expect(await waiting).toBe(true);
    expect(store.getState().labelConfig.widthMeasure).toBe('80');

    store.dispatch(incrementRendering(1));
    const dropped = store.dispatch(updateLabelConfigWithAsync('widthMeasure', '90'));
    // This time the rendering doesn't end. Within ten seconds the change gives up, and its false
    // is how a caller learns that the width stayed at 80.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await dropped).toBe(false);
    expect(store.getState().labelConfig.widthMeasure).toBe('80');
  } finally {
    // In finally, so that a failed check doesn't leave later tests with a clock that stands still.
    vi.useRealTimers();
  }
});

test('a design opens although its printer, its row and a picture are missing', async () => {
  const damaged = appSavedRecordFromJSON(product);
  const { canvasRecord, dataImport } = damaged;
  // Only the record of this picture exists, with no serialised object for it.
  const lost = CanvasObjectRecord({ id: 'lost', type: 'ELEMENT_IMAGE' });
  await store.dispatch(
    loadFromSaved({
      ...damaged,
      path: '/labels/Damaged.tqc',
      printerId: 'gone',
      labelConfig: { ...damaged.labelConfig, printerConfig: { [MOCK_TARGET_PRINTER]: 'Office' } },
      canvasRecord: { ...canvasRecord, objects: [...canvasRecord.objects, lost] },
      dataImport: { ...dataImport, selectedRow: 99 },
    }),
  );
  const { ui, dataImport: loaded, canvasRecord: history } = store.getState();
  // Each rendering that was counted has to be counted off again even though something failed;
  // otherwise changes of the label would go on waiting.
  expect(ui.renderCount).toBe(0);
  // Row 99 doesn't exist, so the last one is selected, and the variables hold the values of that
  // row.
  expect(loaded.selectedRow).toBe(dataImport.data.length - 1);
  expect(history.present.variables.find(({ name }) => name === 'PRODUCT')?.value).toBe(
    dataImport.data.at(-1)?.PRODUCT,
  );
  // The user is told about the missing printer by a message.
  expect(calls).toContain('/rpc/printerNotFound');
  // Its labels go to no other printer, and it stays the one of the design.
  expect(store.getState().labelConfig.printerConfig[MOCK_TARGET_PRINTER]).toBeNull();
  // The design goes on naming the missing printer. hasUnsavedData compares this id with the saved
  // one, so another printer here would make the design look changed.
  expect(store.getState().designPrinter?.id).toBe('gone');
  expect(hasUnsavedData(store.getState())).toBe(false);
});

test('settings of objects change one after another, each on what is stored by then', async () => {
  const barcode = present().objects.find(({ type }) => type === ELEMENT_BARCODE)!.id;
  const change = (settings: Values) => store.dispatch(updateObjectConfig(barcode, settings));
  // Both start without waiting for each other. If each worked from the record it saw at the start,
  // the second would write the old text back.
  const [first, second] = [change({ text: '5901234123457' }), change({ backgroundcolor: '#ffee00' })];
  // Lets the changes begin before the ink is stored, so that the ink comes in between and neither
  // of them may overwrite it.
  await Promise.resolve();
  await store.dispatch(updateCanvasRecord({ ...present(), ink: '#112233' }));
  expect(await Promise.all([first, second])).toEqual([true, true]);
  expect(present().ink).toBe('#112233');
  expect(present().objects.find(({ id }) => id === barcode)?.config).toMatchObject({
    text: '5901234123457',
    backgroundcolor: '#ffee00',
  });

  // Its object is gone before its turn comes: the change reports false and must not put the
  // barcode back into the record.
  const late = change({ text: '4006381333931' });
  await store.dispatch(requestRemove(barcode));
  expect(await late).toBe(false);
  expect(present().objects.map(({ id }) => id)).not.toContain(barcode);
});

test('undo of a change of the label leaves the design its language, which it says since it was saved', async () => {
  await store.dispatch(updateLabelConfigVars([{ name: 'widthMeasure', value: '3' }]));
  // Taken after the width was changed. An earlier label here would write the old width back
  // together with the language.
  const { labelConfig } = store.getState();
  store.dispatch(updateLabelConfig({ ...labelConfig, valuesLocale: 'en-GB' }));
  await store.dispatch(undo());
  const { widthMeasure, valuesLocale } = store.getState().labelConfig;
  // The width is no longer 3, so the undo did its work, but the language that was set after the
  // step is kept.
  expect([Number(widthMeasure) === 3, valuesLocale]).toEqual([false, 'en-GB']);
});

test('undo of the first object leaves the label its colour, and objects come back to the label that they stood on', async () => {
  // Undoes one step and sums up in one list how many objects there are, the ink and the width.
  const undoTo = async () => {
    await store.dispatch(undo());
    const { canvasRecord, labelConfig } = store.getState();
    return [canvasRecord.present.objects.length, canvasRecord.present.ink, labelConfig.widthMeasure];
  };
  // The loop runs over the objects as they were at the start, while each removal stores a new
  // record.
  for (const { id } of store.getState().canvasRecord.present.objects) await store.dispatch(requestRemove(id));
  store.dispatch(clearHistory());
  await store.dispatch(updateLabelConfigWithAsync('ink', '#ff0000'));
  await store.dispatch(requestAdd({ type: ELEMENT_SHAPE_SQUARE }));
  // The label is empty again, yet the ink that was chosen for it before the object came stays.
  expect(await undoTo()).toEqual([0, '#ff0000', '76']);

  await store.dispatch(redo());
  await store.dispatch(requestRemove(store.getState().canvasRecord.present.objects[0]!.id));
  // The width changes while the label is empty, after the object was removed. When undo brings the
  // object back, the width of 76 has to return as well, so that it stands where it did.
  await store.dispatch(updateLabelConfigWithAsync('widthMeasure', '80'));
  // The first of two undos, whose result doesn't matter here.
  await undoTo();
  expect(await undoTo()).toEqual([1, '#ff0000', '76']);
});

test('several changes that are one step are undone and done again together', async () => {
  const before = situation();
  const { past } = store.getState().canvasRecord;
  await store.dispatch(
    asOneStep(async (dispatch) => {
      // The changes go through the dispatch that is handed in, not through the store's own, which
      // is what marks them as parts of this step.
      await dispatch(updateLabelConfigWithAsync('widthMeasure', '100'));
      await dispatch(updateLabelConfigWithAsync('heightMeasure', '90'));
      await dispatch(requestRemove(withText('{PRICE}')));
      // A step by itself, too.
      await dispatch(requestAdd({ type: ELEMENT_TEXT, payload: 'Sold out' }));
    }),
  );
  const after = situation();
  // Four changes, two of the label and two of its objects, and a single step more than before.
  expect(store.getState().canvasRecord.past).toHaveLength(past.length + 1);
  await store.dispatch(undo());
  expect(situation()).toEqual(before);
  await store.dispatch(redo());
  expect(situation()).toEqual(after);
});

test('what is changed while steps are undone stays, and ends the undos that still wait', async () => {
  const titles = ['A', 'B', 'C'];
  // Three steps, so the values of TITLE lead from A over B to C.
  for (const value of titles) await store.dispatch(updateVariable('TITLE', value));
  const { past } = store.getState().canvasRecord;
  // Waits for the first undo to change the number of past steps. It unsubscribes first, since the
  // change that it makes would call it again.
  const stop = store.subscribe(() => {
    if (store.getState().canvasRecord.past.length === past.length) return;
    stop();
    // Put off to a microtask, so that the change comes after the current dispatch and not from
    // within its listeners.
    queueMicrotask(() => store.dispatch(updateVariable('PRICE', '7')));
  });
  await Promise.all(titles.map(() => store.dispatch(undo())));
  const value = (name: string) => present().variables.find((variable) => variable.name === name)?.value;
  // Of three undos only the first took effect, from C to B. The other two were meant for older
  // steps, and are dropped because a newer one came in between.
  expect([value('TITLE'), value('PRICE')]).toEqual(['B', '7']);
  // The change that came in between is a step like others: this undo takes back the 7, and redo
  // brings it again while TITLE stays B.
  await store.dispatch(undo());
  expect([value('TITLE'), value('PRICE')]).not.toContain('7');
  await store.dispatch(redo());
  expect([value('TITLE'), value('PRICE')]).toEqual(['B', '7']);
});

test('undo leaves pictures in the one colour that the label has by now, and outlines as they were', async () => {
  const color = (value: string) =>
    store.dispatch(updateLabelConfigWithAsync('printerConfig', { name: COLOR_MODE, value }));
  await color(COLOR_MODE_FULL);
  const url = `data:image/svg+xml;base64,${btoa(await picture.text())}`;
  const { id } = (await store.dispatch(requestAdd({ type: ELEMENT_IMAGE, payload: url })))!;
  const change = (text: string) => store.dispatch(updateObjectConfig(withText(text), { text: 'new' }));
  // Looks at both sides: whether the record calls the picture coloured, and which filters the
  // canvas draws it with.
  const look = () => {
    const shown = getUserCanvas().getObjectByUUID(id) as FabricImage;
    const { config } = present().objects.find((object) => object.id === id)!;
    return [config.fullColor, shown.filters.filter(Boolean).map(({ type }) => type)];
  };
  // A step that is made while the picture is still in full colour, so undo has an older look to
  // return to.
  await change('{PRICE}');
  await store.dispatch(
    updateLabelConfigWithAsync('printerConfig', { name: COLOR_MODE, value: COLOR_MODE_1C }),
  );
  expect(look()).toEqual([false, ['Dither']]);
  await change('{PRODUCT}');
  // The two undos go back past the change of colour, which is no step itself, to a record from the
  // coloured time. The picture has to be drawn again in one colour there, and after the redo.
  for (const walk of [undo, undo, redo]) {
    await store.dispatch(walk());
    expect(look()).toEqual([false, ['Dither']]);
  }

  const outline = () => store.getState().labelConfig.roundPercent;
  await store.dispatch(updateLabelConfigWithAsync('userContinuous', true));
  await store.dispatch(updateLabelConfigWithAsync('roundPercent', 0.2));
  // Two values in a row are two steps: undo leads from 0.3 to 0.2, and not to what was there
  // before both.
  await store.dispatch(updateLabelConfigWithAsync('roundPercent', 0.3));
  await store.dispatch(undo());
  expect(outline()).toBe(0.2);
  await store.dispatch(redo());
  expect(outline()).toBe(0.3);
});

test('pictures have the colours that come out of the printer, and the design keeps its own', async () => {
  // The preview offers one colour and full colour, while the label printer reports nothing of the
  // kind.
  const inColors = { [COLOR_MODE]: [COLOR_MODE_1C, COLOR_MODE_FULL] };
  const preview = PrinterRecord({ id: 'MockImage', defaultConfig: inColors });
  await store.dispatch(enumerateSuccess([preview, zebra]));
  await store.dispatch(
    updateLabelConfigWithAsync('printerConfig', { name: COLOR_MODE, value: COLOR_MODE_FULL }),
  );
  const url = `data:image/svg+xml;base64,${btoa(await picture.text())}`;
  const { id } = (await store.dispatch(requestAdd({ type: ELEMENT_IMAGE, payload: url })))!;
  // Pairs how the picture is drawn with the mode that the design asks for: the first follows the
  // selected printer, the second has to stay.
  const look = () => {
    const { config } = present().objects.find((object) => object.id === id)!;
    return [config.fullColor, store.getState().labelConfig.printerConfig[COLOR_MODE]];
  };
  // The label printer gives no full colour, so the picture is drawn without it, but the design
  // still asks for it and gets it back with the preview.
  await store.dispatch(selectPrinterId('zebra'));
  expect(look()).toEqual([false, COLOR_MODE_FULL]);
  // While its cable is out, the preview takes its place.
  await store.dispatch(enumerateSuccess([preview]));
  expect(look()).toEqual([true, COLOR_MODE_FULL]);
  await store.dispatch(enumerateSuccess([preview, zebra]));
  expect(look()).toEqual([false, COLOR_MODE_FULL]);
  await store.dispatch(selectPrinterId('MockImage'));
  expect(look()).toEqual([true, COLOR_MODE_FULL]);
});

test('a text says how large it is at another resolution, in the same step', async () => {
  const sizeOf = (id: string) => present().objects.find((object) => object.id === id)!.config.calcPtSize;
  const text = withText('{PRODUCT}');
  const size = sizeOf(text);
  // With twice the dots per inch the same dots are half as large in print, so the size in points
  // halves, give or take 0.5 for rounding.
  await store.dispatch(updateLabelConfigWithAsync('dpi', store.getState().labelConfig.dpi * 2));
  expect(sizeOf(text)).toBeCloseTo(size / 2, 0);
  // A single undo restores resolution and size together. If the size were stored as a step of its
  // own, one of the two would be left.
  await store.dispatch(undo());
  expect(sizeOf(text)).toBe(size);
});

test('an object is pasted in its true size, also onto a label with other dots', async () => {
  // The stub from the setup, to which requests that have nothing to do with the clipboard are
  // passed on.
  const { fetch } = globalThis;
  let shared = '';
  // Keeps the shared clipboard in a variable: what copying stores is what pasting reads. The list
  // of copied files is empty, so the paste takes the object.
  vi.stubGlobal('fetch', async (url: string, options?: { body: string }) => {
    if (url.endsWith('storeSharedClipboard')) shared = options!.body;
    if (url.endsWith('readSharedClipboard')) return new Response(shared);
    return url.endsWith('clipboardFilePaths') ? new Response('[]') : fetch(url);
  });
  const text = withText('{PRODUCT}');
  const { config } = present().objects.find(({ id }) => id === text)!;
  const height = getUserCanvas().getObjectByUUID(text)!.getScaledHeight();
  await store.dispatch(requestSelection([text]));
  store.dispatch(copySelected());
  // The resolution doubles between copying and pasting, so the copied dots no longer fit the
  // label.
  await store.dispatch(updateLabelConfigWithAsync('dpi', store.getState().labelConfig.dpi * 2));
  await store.dispatch(paste());
  const pasted = present().objects.at(-1)!;
  // The same size in points takes twice as many dots now, hence twice the height on the canvas,
  // within about 1.6 dots.
  expect(pasted.config.calcPtSize).toBeCloseTo(Number(config.calcPtSize), 0);
  expect(getUserCanvas().getObjectByUUID(pasted.id)!.getScaledHeight()).toBeCloseTo(height * 2, -0.5);
});

test('selected texts become one, read from the top and from the left', async () => {
  const [first, second, below] = ['{PRODUCT}', '{PRICE}', '{KIND}'].map(withText);
  const canvas = getUserCanvas();
  // The first two share a top of 10, where the one at 5 is read before the one at 50. The third
  // lies lower, at 40, and makes a line of its own.
  canvas.getObjectByUUID(first)!.set({ left: 50, top: 10 });
  canvas.getObjectByUUID(second)!.set({ left: 5, top: 10 });
  canvas.getObjectByUUID(below)!.set({ left: 0, top: 40 });
  await store.dispatch(requestSelection([first, second, below]));
  await store.dispatch(mergeSelected());
  // The merged text lives on in the object that is read first, with its id; the others are removed
  // from record and canvas.
  expect(withText('{PRICE} {PRODUCT}\n{KIND}')).toBe(second);
  expect(present().objects.map(({ id }) => id)).not.toContain(first);
  expect(canvas.getObjects()).toHaveLength(present().objects.length);
});

test('a merged text stays as wide on the label as the widest one was', async () => {
  const [wide, large] = ['{PRODUCT}', '{PRICE}'].map(withText);
  const canvas = getUserCanvas();
  const first = canvas.getObjectByUUID(wide)!;
  // It is the upper one and so the one that stays. Its static width is cleared, so that the width
  // measured next is that of the text itself.
  first.set({ top: 10, staticWidth: undefined });
  const width = first.getScaledWidth();
  const scale = first.scaleX * 4;
  // This text is scaled four times as much, yet only half as wide on the label: its static width
  // of width / scale / 2 is multiplied by the scale again. With a width of 200 and a scale of 2 it
  // is 50, which makes 100.
  canvas
    .getObjectByUUID(large)!
    .set({ top: 40, scaleX: scale, scaleY: scale, staticWidth: width / scale / 2 });
  await store.dispatch(requestSelection([wide, large]));
  await store.dispatch(mergeSelected());
  // The wider of the two decides, measured as it appears on the label and not by the unscaled
  // widths.
  expect(first.getScaledWidth()).toBeCloseTo(width);
});
