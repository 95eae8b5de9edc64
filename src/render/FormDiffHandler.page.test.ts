/*
 * Sends single property changes through FormDiffHandler and checks both places where they must
 * arrive: the config in the returned state and the object on the user canvas. Tests make their
 * objects first, wrap the records in a state with designState, and pass that state on from change
 * to change, since each call returns the next state. Questions to the user go through a mocked
 * request, whose answer a test sets beforehand.
 */
import type { IText } from 'fabric';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { Values } from '../lib/values';
import { request } from '../messages/window/messages';
import { DEFAULT_FONT_ID, MOCK_TARGET_PRINTER } from '../model/constants';
import { AppStateRecord, type CanvasObjectRecord, LabelConfigRecord } from '../model/records';
import { setWindowDpi } from '../model/windowDpi';
import { BarcodeHandler } from './barcodes/BarcodeHandler';
import { CanvasManager } from './CanvasManager';
import { getUserCanvas } from './canvases';
import { LABEL_COLOR } from './colors';
import { FormDiffHandler } from './FormDiffHandler';
import { BrowserFontManager } from './fonts/BrowserFontManager';
import { newImage } from './images/imageObjects';
import { LabelSizeShapeHandler } from './label/LabelSizeShapeHandler';
import { BOLD_FONT_ID, designState, openDesignPage, testFonts } from './testing/designPage';
import { newText } from './text/newText';

// Only fileUrl is replaced, by one that gives the path back as it is; the rest of the module stays
// real.
vi.mock(import('../desktop/window/files'), async (original) => ({
  ...(await original()),
  fileUrl: (path: string) => path,
}));
// Without an answer set by a test, request returns undefined. The mock is hoisted above the
// imports, so the handler gets it as well.
vi.mock(import('../messages/window/messages'), async (original) => ({
  ...(await original()),
  request: vi.fn(),
}));

beforeAll(() => {
  BrowserFontManager.getInstance().fonts = testFonts;
  setWindowDpi(300);
});

beforeEach(async () => {
  openDesignPage();
  // Awaited so that the label is set up before a test adds objects to it.
  await LabelSizeShapeHandler.getInstance().setAllWithAppState(AppStateRecord());
});

/**
 * The canvas is asked for at each call and not kept, because the page is opened anew before each
 * test.
 */
const context = (uuid: string) => ({ uuid, canvas: getUserCanvas(), state: AppStateRecord() });
const textOf = (uuid: string): IText => getUserCanvas().getObjectByUUID(uuid) as unknown as IText;
/**
 * Reads the record alone, never the canvas, so a test can tell which of the two was missed. An id
 * without a record throws.
 */
const configOf = (state: AppStateRecord, id: string): Values =>
  state.canvasRecord.present.objects.find((object) => object.id === id)!.config;

const addText = (uuid: string, text: string): CanvasObjectRecord =>
  newText(context(uuid), DEFAULT_FONT_ID, text, { left: 0, top: 0 });

/**
 * Applies the properties one after another in the order they are written, each to the state that
 * the one before returned. Where one setting affects the next, that order is part of the test.
 */
const change = async (state: AppStateRecord, id: string, changes: Values): Promise<AppStateRecord> => {
  let changed = state;
  for (const [property, value] of Object.entries(changes))
    changed = await FormDiffHandler.handleElementChange(changed, id, property, value);
  return changed;
};

test('a changed text shows with its values and settings, and counts as shown', async () => {
  const state = designState([addText('a', 'x')], { NAME: 'Ann' });
  const changed = await change(state, 'a', { text: 'To <b>{NAME}</b>', capitalize: true });
  // The record keeps what the user wrote, with tags and placeholder. Only the canvas gets the
  // result: the name is filled in, the tags go and capitals are made, which gives TO ANN.
  expect(configOf(changed, 'a')).toMatchObject({ text: 'To <b>{NAME}</b>', capitalize: true });
  expect(textOf('a').text).toBe('TO ANN');
  // CanvasManager.apply compares these two ids and builds all objects anew when they differ. Equal
  // ids mean that the change is taken as shown already.
  expect(changed.canvasRecord.present.stateUuid).toBe(CanvasManager.getUserInstance().renderedStateUuid);
  // The snapshot must be taken after the text has changed on the canvas, or it would still hold
  // the x.
  expect(changed.canvasRecord.present.fabricRep.objects[0].text).toBe('TO ANN');
});

test('bold goes around the characters chosen in the text, or around all of it, and comes off', async () => {
  const state = designState([addText('a', 'one two')]);
  const text = textOf('a');
  text.enterEditing();
  // The end is exclusive: 4 to 7 in "one two" is "two".
  text.selectionStart = 4;
  text.selectionEnd = 7;
  const part = await change(state, 'a', { fontWeight: 'bold' });
  expect(configOf(part, 'a').text).toBe('one <b>two</b>');
  expect(text.text).toBe('one two');
  // The change ends editing, so the next ones find no chosen characters and go to the whole text:
  // normal takes the inner tags out, and italic goes around everything.
  expect(text.isEditing).toBe(false);
  const none = await change(part, 'a', { fontWeight: 'normal' });
  expect(configOf(none, 'a').text).toBe('one two');
  const all = await change(none, 'a', { fontStyle: 'italic' });
  expect(configOf(all, 'a').text).toBe('<i>one two</i>');
});

test('size and font go to all selected texts when the user says so', async () => {
  const state = designState([addText('a', 'a'), addText('b', 'b')]);
  // Selects on the canvas only; the records' own selected flags stay as they are.
  CanvasManager.getUserInstance().selectAll();
  // Answer 0 applies the change to all selected texts, answer 1 only to the named one. Each holds
  // for one question and must be set before the change that asks.
  vi.mocked(request).mockResolvedValueOnce({ response: 0 } as never);
  const sized = await change(state, 'a', { calcPtSize: 12 });
  expect(vi.mocked(request).mock.lastCall?.[1]).toMatchObject({
    message: 'Apply font size change to all 2 selected text objects?',
  });
  // The change names only a, so b must follow in both its object and its record.
  expect(textOf('b').scaleX).toBeCloseTo(1.25);
  expect(configOf(sized, 'b').calcPtSize).toBe(12);
  vi.mocked(request).mockResolvedValueOnce({ response: 1 } as never);
  const other = await change(sized, 'a', { fontId: BOLD_FONT_ID });
  // After the refusal b keeps its font, though it is still selected.
  expect(['a', 'b'].map((id) => configOf(other, id).fontId)).toEqual([BOLD_FONT_ID, DEFAULT_FONT_ID]);
  // The canvas text goes by the font's id as its family, not by a readable name.
  expect(textOf('a').fontFamily).toBe(BOLD_FONT_ID);
});

test('a text keeps the width that it covers when its size changes', async () => {
  const state = designState([addText('a', 'some words to wrap')]);
  // Measured before the change. The scaled width is width times scale, so when the size raises the
  // scale, the width for wrapping has to shrink by the same factor.
  const covered = textOf('a').getScaledWidth();
  await change(state, 'a', { calcPtSize: 20 });
  expect(textOf('a').getScaledWidth()).toBeCloseTo(covered);
});

test('an object stays in place while its anchor moves, also as one of several selected ones', async () => {
  const state = designState([addText('a', 'text'), addText('b', 'a longer text')]);
  // A new origin alone would shift the object, because left and top then mean another point of it.
  // They have to be recalculated for the box to stay equal.
  const box = textOf('a').getBoundingRect();
  await change(state, 'a', { originX: 'right', originY: 'bottom' });
  expect(textOf('a').getBoundingRect()).toEqual(box);
  CanvasManager.getUserInstance().selectAll();
  await change(state, 'a', { originX: 'center', originY: 'top' });
  // Members of a selection have coordinates relative to it. Dissolving it gives the text its place
  // on the canvas back, so a wrong conversion would show in the box.
  CanvasManager.getUserInstance().canvas.discardActiveObject();
  expect(textOf('a').getBoundingRect()).toEqual(box);
});

test("a barcode's error is stored, and cleared by data that fits", async () => {
  const { barcodeRecord } = await BarcodeHandler.getInstance().newBarcode(context('code'), 'BARCODE_EAN13');
  const state = designState([barcodeRecord], { EAN: '9780201379624' });
  const bad = await change(state, 'code', { text: 'letters' });
  expect(configOf(bad, 'code').error).toMatch(/^EAN-13 must be/);
  // The text comes first and clears the error; the height is then applied to a valid code. The
  // placeholder is checked by its value, the 13 digits given above.
  const good = await change(bad, 'code', { text: '{EAN}', height: 30 });
  expect(configOf(good, 'code')).toMatchObject({ error: null, text: '{EAN}' });
  // The filled-in text serves for drawing only and must not get into the record, which keeps the
  // placeholder.
  expect(configOf(good, 'code')).not.toHaveProperty('renderedText');
  // The object's own height is not the 30 of the config but comes out larger.
  expect(getUserCanvas().getObjectByUUID('code')!.height).toBeGreaterThan(80);
});

test("the label's colour goes to the objects that have its key", async () => {
  // The key ties the text to the label's colour. The new colour must then reach three places: the
  // canvas record, the text's config and the object itself.
  const state = await change(designState([addText('a', 'a')]), 'a', { fillKey: LABEL_COLOR });
  const red = await FormDiffHandler.handleLabelChange(state, 'fill', '#ff0000');
  expect(red.canvasRecord.present.fill).toBe('#ff0000');
  expect(configOf(red, 'a').fill).toBe('#ff0000');
  expect(textOf('a').fill).toBe('#ff0000');
});

test('no printer behind the preview is none, however that is said', async () => {
  const none = { name: MOCK_TARGET_PRINTER, value: '' };
  const { labelConfig } = await FormDiffHandler.handleLabelChange(designState([]), 'printerConfig', none);
  // Null and not undefined: the entry has to be stored under the printer's name, not left out.
  expect(labelConfig.printerConfig[MOCK_TARGET_PRINTER]).toBeNull();
});

test('an SVG keeps the chosen scale when its proportions are locked', async () => {
  const svg = btoa('<svg xmlns="http://www.w3.org/2000/svg" width="100" height="50"></svg>');
  const made = await newImage(context('a'), `data:image/svg+xml;base64,${svg}`, null, false);
  // Starts from uneven scales, so that a leftover 1 or 2 would show in the result.
  const sized = { ...made!.record, config: { ...made!.record.config, scaleX: 1, scaleY: 2 } };
  const changed = await change(designState([sized]), 'a', { scale: 0.5, aspectRatioLocked: true });
  // A config may leave out scaleX and scaleY, which then count as scale. The test accepts that as
  // well as an explicit 0.5 for each.
  const { scale, scaleX = scale, scaleY = scale } = configOf(changed, 'a');
  expect([scale, scaleX, scaleY]).toEqual([0.5, 0.5, 0.5]);
});

test('a label on a roll has a plain outline', async () => {
  const labelConfig = LabelConfigRecord({ roundPercent: 0.3 });
  const state = await FormDiffHandler.handleLabelChange(
    AppStateRecord({ labelConfig }),
    'userContinuous',
    true,
  );
  // Only userContinuous was changed; the handler has to reset the rounding of 0.3 along with it.
  expect(state.labelConfig).toMatchObject({ userContinuous: true, roundPercent: 0 });
});

test('a change of an object that is gone changes nothing', async () => {
  const state = designState([addText('a', 'a')]);
  // The very same state object comes back, not an equal copy, so identity tells that nothing has
  // changed.
  expect(await change(state, 'gone', { text: 'x' })).toBe(state);
});

test('a text that is no longer fitted wraps at its blanks again', async () => {
  const text = 'several words that need three lines or more';
  // Size, fitting and text are applied in this order, so the long text arrives when fitting is on
  // already and stays on one line.
  const fitted = await change(designState([addText('a', 'x')]), 'a', { calcPtSize: 12, autoFit: true, text });
  expect(textOf('a').textLines).toHaveLength(1);
  // Nothing but the setting changes here, so the handler itself must see to it that the text is
  // wrapped again.
  await change(fitted, 'a', { autoFit: false });
  expect(textOf('a').textLines.length).toBeGreaterThan(1);
});
