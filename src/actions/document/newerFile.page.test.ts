/*
 * Plays a colleague who rewrites the design's file while a window has it open, and checks what the
 * window takes over, keeps or refuses. The file lives in memory: the mocked file functions read
 * the shared objects, and a test changes these to stand for a write elsewhere. Most tests save a
 * version, take it over and then compare the canvas, the store or the file's text. The design is
 * opened afresh before a test, but the file's time, the logo and the boxes asked carry over from
 * one test to the next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import hello from '../../../examples/hello.tqc?raw';
import { ELEMENT_IMAGE_DYNAMIC, PRINTER_COPIES } from '../../model/constants';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../../model/designFile';
import { getOpenFile } from '../../model/openFile';
import {
  type AppSavedRecord,
  type CanvasRecord,
  FontMapRecord,
  ImportRecord,
  PrinterRecord,
  VariableRecord,
} from '../../model/records';
import { getStore, PRINTER_ENUMERATE_SUCCESS, PRINTER_SELECT, type Store } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { BrowserFontManager } from '../../render/fonts/BrowserFontManager';
import { openDesignPage } from '../../render/testing/designPage';
import { loadImportedVariableRow } from '../data/dataImport';
import { updateLabelConfigVars } from '../label/label';
import { printerSetting } from '../label/labelChanges';
import { requestAdd } from '../objects/add';
import { showChangedPictures } from '../objects/changedPictures';
import { commitObjectModified } from '../objects/modified';
import { updateCanvasRecord } from '../record/canvasRecord';
import { hasUnsavedData } from '../record/unsavedChanges';
import { redo, undo } from '../undo';
import { updateVariable } from '../variables/variables';
import { updateSettings } from '../window/settings';
import { designDamage } from './designDamage';
import { takeNewerFile } from './newerFile';
import { openPath } from './openSave';
import { save as saveHere } from './save';

// The design's file as a colleague leaves it on the share.

const file = vi.hoisted(() => ({ text: '', time: 1, onRead: async (): Promise<void> => {} }));
/**
 * The SVG's width is built from this on reading. A test has to raise the time along with the
 * width, as a real write would.
 */
const logo = vi.hoisted(() => ({ width: 10, time: 1 }));

vi.mock('../../desktop/window/files', async (original) => ({
  ...(await original<object>()),
  stat: async (path: string) =>
    path.endsWith('.svg')
      ? path === '/share/logo.svg' && { kind: 'file', mtimeMs: logo.time, size: 99 }
      : { kind: 'file', mtimeMs: file.time, size: file.text.length },
  readPicture: async () =>
    new TextEncoder().encode(`<svg xmlns="http://www.w3.org/2000/svg" width="${logo.width}" height="10"/>`),
  // The text is taken before onRead runs, so a test can act in the middle of a read and the reader
  // still gets what the file held when the read began.
  readText: async () => {
    const { text } = file;
    await file.onRead();
    return text;
  },
  // A save from this window lands in the same object and moves the time on, so the next stat
  // reports a changed file.
  writeFile: async (_path: string, text: string) => void Object.assign(file, { text, time: file.time + 1 }),
}));

/** What the user has been asked, and the button that he takes. */
const boxes = vi.hoisted(() => ({ asked: [] as string[], response: 0 }));
vi.mock('../../messages/window/messages', () => ({
  notify: () => {},
  // Only message boxes are recorded, by title. The answer is the index of the button, 0 unless a
  // test sets another.
  request: async (name: string, box: { title: string }) => {
    if (name === 'messageBox') boxes.asked.push(box.title);
    return { response: boxes.response };
  },
}));

const PATH = '/share/Muesli.tqc';
const variables = [
  VariableRecord({ name: 'NOTE', value: 'Keep dry' }),
  VariableRecord({ name: 'NO', value: '0001' }),
];

/**
 * Rewrites the first object's text and leaves the other objects alone. With 'milk' the canvas
 * shows "milk Keep dry 0001", as the two placeholders are filled from the variables. Through
 * changes a test replaces parts of the canvas record, such as the variables.
 */
const designSaying = (text: string, changes: Partial<CanvasRecord> = {}): AppSavedRecord => {
  const saved = appSavedRecordFromJSON(hello);
  const { canvasRecord } = saved;
  const [first, ...others] = canvasRecord.objects;
  const objects = [{ ...first!, config: { ...first!.config, text: `${text} {NOTE} {NO}` } }, ...others];
  return {
    ...saved,
    path: PATH,
    canvasRecord: { ...canvasRecord, objects, variables, variablesCached: variables, ...changes },
  };
};

/**
 * The colleague's save. It doesn't touch the store, so the window learns of it only when it looks
 * at the file.
 */
const save = (design: AppSavedRecord): void => {
  file.text = appSavedRecordToJSON(design);
  file.time++;
};

let store: Store;
const present = () => store.getState().canvasRecord.present;
/**
 * Reads the rendered canvas and not the record, so a newer design that was stored but not drawn
 * would fail here. The first object is the one that designSaying rewrites.
 */
const shown = () => (getUserCanvas().getObjects()[0] as unknown as { text: string }).text;

beforeEach(async () => {
  file.onRead = async () => {};
  openDesignPage();
  BrowserFontManager.getInstance().fonts = FontMapRecord();
  store = getStore({ frozen: true });
  const preview = PrinterRecord({ id: 'MockImage' });
  store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: [preview] }));
  store.dispatch(PRINTER_SELECT(preview));
  save(designSaying('milk'));
  await store.dispatch(openPath(PATH));
  // Starts from a window without unsaved changes, so what a test finds unsaved later comes from
  // its own steps.
  expect(hasUnsavedData(store.getState())).toBe(false);
});

test('a newer version comes in, and what the window has for the moment stays', async () => {
  await store.dispatch(updateLabelConfigVars([printerSetting(PRINTER_COPIES, 3)]));
  await store.dispatch(updateVariable('NOTE', 'Keep cool'));
  await store.dispatch(updateVariable('NO', '0005'));
  store.dispatch(updateCanvasRecord({ ...store.getState().canvasRecord.present, zoom: 2 }, 'unrendered'));
  // Two rounds, because values kept once could still be lost when the next version comes. The
  // second must show "NUTS and milk Keep cool 0005".
  for (const text of ['milk and NUTS', 'NUTS and milk']) {
    save(designSaying(text));
    await store.dispatch(takeNewerFile());
    expect(shown()).toBe(`${text} Keep cool 0005`);
    const { labelConfig } = store.getState();
    expect([labelConfig.printerConfig[PRINTER_COPIES], present().zoom]).toEqual([3, 2]);
  }
  // The file doesn't hold them.
  expect(hasUnsavedData(store.getState())).toBe(true);
});

test('what the colleague typed for his labels comes with the newer version, unless other things were typed here', async () => {
  // Changes NOTE and the number of copies in the colleague's file; NO stays 0001.
  const saveTheirs = (text: string, note: string, copies: number) => {
    const theirs = variables.map((variable) =>
      variable.name === 'NOTE' ? { ...variable, value: note } : variable,
    );
    const design = designSaying(text, { variables: theirs, variablesCached: theirs });
    const printerConfig = { ...design.labelConfig.printerConfig, [PRINTER_COPIES]: copies };
    save({ ...design, labelConfig: { ...design.labelConfig, printerConfig } });
  };
  const copies = () => store.getState().labelConfig.printerConfig[PRINTER_COPIES];
  // Nothing was typed here yet, so both of the colleague's values come in.
  saveTheirs('milk', 'Frozen', 2);
  await store.dispatch(takeNewerFile());
  expect([shown(), copies()]).toEqual(['milk Frozen 0001', 2]);
  await store.dispatch(updateVariable('NOTE', 'Keep cool'));
  await store.dispatch(updateLabelConfigVars([printerSetting(PRINTER_COPIES, 3)]));
  // Now NOTE and the copies were typed here. The new text NUTS comes in, while his "Keep dry" and
  // 5 give way to "Keep cool" and 3.
  saveTheirs('NUTS', 'Keep dry', 5);
  await store.dispatch(takeNewerFile());
  expect([shown(), copies()]).toEqual(['NUTS Keep cool 0001', 3]);
  // It is this window's own label also once it was saved, and once the colleague has saved it with his changes.
  await store.dispatch(saveHere());
  // For one version his file holds the very values of this window. The next one differs again, and
  // this window's values must still win although they had matched in between.
  saveTheirs('soy', 'Keep cool', 3);
  await store.dispatch(takeNewerFile());
  saveTheirs('soy', 'Keep dry', 5);
  await store.dispatch(takeNewerFile());
  expect([shown(), copies()]).toEqual(['soy Keep cool 0001', 3]);
  // Emptying a value counts as typing, too: "Frozen" must not fill it. The two spaces in the
  // expected text are those on either side of the empty NOTE.
  await store.dispatch(updateVariable('NOTE', ''));
  saveTheirs('milk', 'Frozen', 5);
  await store.dispatch(takeNewerFile());
  expect(shown()).toBe('milk  0001');
});

test('what was typed on a computer of another language goes along, and is as unclear as before', async () => {
  const { settings } = store.getState();
  // The window works in en-US while the file's values are en-GB, where 05/03/2027 is 5 March and
  // not May 3.
  store.dispatch(updateSettings({ ...settings, locale: 'en-US' }));
  const british = (text: string) => {
    const design = designSaying(text);
    return { ...design, labelConfig: { ...design.labelConfig, valuesLocale: 'en-GB' } };
  };
  save(british('milk'));
  await store.dispatch(takeNewerFile());
  await store.dispatch(updateVariable('NOTE', '05/03/2027'));
  // Returns the whole variable, so the comparison at the end also covers what is stored beside the
  // value's text.
  const typed = () => present().variables.find(({ name }) => name === 'NOTE');
  const before = typed();
  save(british('NUTS'));
  await store.dispatch(takeNewerFile());
  expect(shown()).toBe('NUTS 05/03/2027 0001');
  expect(typed()).toEqual(before);
});

// Both values change their meaning with the country: 1,234 is a whole number in en-GB and a
// decimal fraction in de-AT.
test.each(['05/03/2027', '1,234'])(
  'a colleague in another country does not make another value of %s, which was typed here',
  async (typed) => {
    const inLocale = (valuesLocale: string, text: string) => {
      const design = designSaying(text);
      return { ...design, labelConfig: { ...design.labelConfig, valuesLocale } };
    };
    save(inLocale('en-GB', 'milk'));
    await store.dispatch(takeNewerFile());
    await store.dispatch(updateVariable('NOTE', typed));
    // The same locale as before keeps the value's meaning, so this version comes in and NUTS is
    // shown.
    save(inLocale('en-GB', 'NUTS'));
    await store.dispatch(takeNewerFile());
    expect(shown()).toBe(`NUTS ${typed} 0001`);
    save(inLocale('de-AT', 'soy'));
    // The date needs a locale that puts the month first, so this save replaces the de-AT one
    // before anything reads it.
    if (typed.includes('/')) save(inLocale('en-US', 'soy'));
    await expect(store.dispatch(takeNewerFile())).rejects.toThrow('and in this window, too');
    // The refused version changes nothing: the text is still NUTS and not soy.
    expect(shown()).toBe(`NUTS ${typed} 0001`);
  },
);

test('the label shows the same article when the colleague has put the list into another order', async () => {
  // A design with an imported list, whose own selected row is the first. The SKU is derived from
  // the name, so a row stays the same article wherever it stands.
  const list = (renderUid: string, ...names: string[]): AppSavedRecord => ({
    ...designSaying('{NAME}'),
    dataImport: ImportRecord({
      renderUid,
      header: ['NAME', 'SKU'],
      data: names.map((NAME) => ({ NAME, SKU: `${NAME}-1` })),
      selectedRow: 0,
    }),
  });
  save(list('first', 'Chain', 'Ring', 'Watch'));
  await store.dispatch(takeNewerFile());
  // Rows count from 0, so this picks Ring.
  await store.dispatch(loadImportedVariableRow(1));
  // Ring moves from row 1 to row 2. Keeping the number would show Brooch, and taking the file's
  // own selection would show Watch.
  save(list('second', 'Watch', 'Brooch', 'Ring'));
  await store.dispatch(takeNewerFile());
  expect([store.getState().dataImport.selectedRow, shown()]).toEqual([2, 'Ring Keep dry 0001']);
});

test('saving keeps what a colleague has saved since, and asks only where this window has changed the design, too', async () => {
  await store.dispatch(updateLabelConfigVars([printerSetting(PRINTER_COPIES, 3)]));
  save(designSaying('milk and NUTS'));
  expect(await store.dispatch(saveHere())).toBe(PATH);
  // Read back from what the mocked writeFile stored: the colleague's text and this window's 3
  // copies must be in one file.
  const saved = appSavedRecordFromJSON(file.text);
  expect(saved.canvasRecord.objects[0]!.config.text).toContain('milk and NUTS');
  expect(saved.labelConfig.printerConfig[PRINTER_COPIES]).toBe(3);
  expect(boxes.asked).toEqual([]);
  expect(hasUnsavedData(store.getState())).toBe(false);

  const [text] = getUserCanvas().getObjects();
  // Moving an object changes the design itself, unlike the number of copies above. The commit
  // brings the canvas change into the record.
  text!.set({ left: 33 });
  await store.dispatch(commitObjectModified(text));
  save(designSaying('milk'));
  // The second button leads to this window's version being written: the file says NUTS again
  // although the colleague had just saved plain milk.
  boxes.response = 1;
  expect(await store.dispatch(saveHere())).toBe(PATH);
  expect(boxes.asked).toEqual(['Changed Meanwhile']);
  expect(appSavedRecordFromJSON(file.text).canvasRecord.objects[0]!.config.text).toContain('NUTS');
});

test('what the user moves while the newer version is read stays where he put it', async () => {
  save(designSaying('milk and NUTS'));
  const [text] = getUserCanvas().getObjects();
  // Runs while takeNewerFile waits for the text, so the move is newer than the state it started
  // from. That is why own work is checked after the read.
  file.onRead = async () => {
    text!.set({ left: 33 });
    await store.dispatch(commitObjectModified(text));
  };
  await expect(store.dispatch(takeNewerFile())).rejects.toThrow('and in this window, too');
  expect([shown(), getUserCanvas().getObjects()[0]!.left]).toEqual(['milk Keep dry 0001', 33]);
  // The move is the only step to undo; the refused version left none.
  expect(store.getState().canvasRecord.past).toHaveLength(1);
});

test('a file that is still being copied is waited for, and a damaged one is told until it is repaired', async () => {
  const whole = appSavedRecordToJSON(designSaying('milk and NUTS'));
  // Cut off in the middle, the JSON doesn't parse, which is how a half-copied file looks.
  file.text = whole.slice(0, 900);
  file.time++;
  // Only setTimeout is faked, as the waits between looks would take about 5 seconds: 10 waits of
  // 500 ms. Advancing by 60 seconds covers them amply.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  try {
    const taking = store.dispatch(takeNewerFile());
    // The expectation is attached before time advances; otherwise the promise would reject with
    // nobody handling it.
    const outcome = expect(taking).rejects.toThrow("can't be read now");
    await vi.advanceTimersByTimeAsync(60_000);
    await outcome;
    // Nobody waits for it again.
    await expect(store.dispatch(takeNewerFile())).rejects.toThrow("can't be read now");
  } finally {
    vi.useRealTimers();
  }
  expect(shown()).toContain('milk Keep dry');
  file.text = whole;
  file.time++;
  await store.dispatch(takeNewerFile());
  expect([shown(), getOpenFile().damage]).toEqual(['milk and NUTS Keep dry 0001', []]);
});

test('a design that was opened damaged is whole as soon as its file is repaired', async () => {
  const design = designSaying('milk');
  // The file stays valid JSON but the variable's name becomes an array, so opening mends the
  // design instead of refusing it.
  file.text = appSavedRecordToJSON(design).replaceAll('"NOTE"', '["NOTE"]');
  file.time++;
  await store.dispatch(openPath(PATH));
  expect(designDamage(store.getState())).toContain('the variable ["NOTE"]');
  save(design);
  await store.dispatch(takeNewerFile());
  expect(designDamage(store.getState())).toBe(null);
  expect(
    getOpenFile()
      .notes.map(({ text }) => text)
      .join(),
  ).not.toContain('damaged');
});

test('pictures that have changed are waited for together', async () => {
  const logos: string[] = [];
  for (let count = 0; count < 4; count++)
    logos.push((await store.dispatch(requestAdd({ type: ELEMENT_IMAGE_DYNAMIC, payload: 'logo.svg' })))!.id);
  // Settles the logos at their present file before it changes.
  await store.dispatch(showChangedPictures());
  Object.assign(logo, { width: 20, time: logo.time + 1 });
  const waiting = new Map<string, string>();
  // Not awaited yet: the map must hold all four pictures as soon as the call returns, before the
  // first has loaded.
  const shown = store.dispatch(showChangedPictures(waiting));
  expect(waiting.size).toBe(4);
  await shown;
  expect(logos.map((id) => getUserCanvas().getObjectByUUID(id)!.width)).toEqual([20, 20, 20, 20]);
});

test('a logo beside the design shows as its file is now, also after undo', async () => {
  const record = await store.dispatch(requestAdd({ type: ELEMENT_IMAGE_DYNAMIC, payload: 'logo.svg' }));
  const width = () => getUserCanvas().getObjectByUUID(record!.id)!.width;
  await store.dispatch(showChangedPictures());
  // Compared with the shared object and not with 10, since an earlier test may have left another
  // width.
  expect(width()).toBe(logo.width);
  await store.dispatch(updateVariable('NOTE', 'Keep cool'));
  Object.assign(logo, { width: 30, time: logo.time + 1 });
  await store.dispatch(showChangedPictures());
  expect(width()).toBe(30);
  await store.dispatch(undo());
  await store.dispatch(undo());
  // The redo returns to a state recorded before the logo grew to 30, so the picture has to be
  // checked against its file again.
  await store.dispatch(redo());
  await store.dispatch(showChangedPictures());
  expect(width()).toBe(30);
});
