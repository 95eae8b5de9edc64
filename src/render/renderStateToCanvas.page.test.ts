/*
 * Draws labels on a real canvas and reads back pixels, texts and flags, to check how a row of
 * values reaches the objects. Each test first puts its objects on the user canvas, because
 * rendering finds them by id and skips a record that has none. `print` then builds a state from
 * the records and a row and renders it with `updateErrorState` off; the tests of the tabs call
 * `renderStateToCanvas` themselves to leave it on. A second render within a test meets whatever
 * the first left on the same objects, which several tests rely on.
 */
import { type IText, Rect } from 'fabric';
import { beforeEach, expect, test } from 'vitest';
import { isEqual, type Values } from '../lib/values';
import { DEFAULT_FONT_ID, ELEMENT_SHAPE_SQUARE, UI_TAB_DATA, UI_TAB_DESIGN } from '../model/constants';
import { AppStateRecord, CanvasObjectRecord, UIStateRecord } from '../model/records';
import { labelContent } from '../variables/valueMap';
import { BarcodeHandler } from './barcodes/BarcodeHandler';
import { getUserCanvas } from './canvases';
import { HIDE_ON_PRINT_KEY_PRINTED_VALUE } from './hideOnPrint';
import { newDynamicImage } from './images/imageObjects';
import { renderStateToCanvas } from './renderStateToCanvas';
import { designState, openDesignPage } from './testing/designPage';
import { getCanvasImageData } from './testing/labelPixels';
import { newText } from './text/newText';

const [width, height] = [600, 400];
const ink = '#102030';

// The page has to be new before the canvas is asked for, since opening it replaces the canvas
// elements.
beforeEach(() => {
  openDesignPage();
  getUserCanvas().setDimensions({ width, height });
  // Moves the design's origin to 300, 200, the middle of the canvas, so that `print` reads its
  // pixels from 0, 0.
  getUserCanvas().setViewportTransform([1, 0, 0, 1, width / 2, height / 2]);
});

const context = (uuid: string) => ({ uuid, canvas: getUserCanvas(), state: AppStateRecord() });
/**
 * Lays `config` over a copy of the record's own settings, so that those it doesn't name stay in
 * force.
 */
const withConfig = (record: CanvasObjectRecord, config: Values): CanvasObjectRecord => ({
  ...record,
  config: { ...record.config, ...config },
});

const addText = (uuid: string, text: string, config: Values = {}, options = {}): CanvasObjectRecord =>
  withConfig(newText(context(uuid), DEFAULT_FONT_ID, text, options), config);

/** What the label shows for a row of values. */
const print = async (records: readonly CanvasObjectRecord[], row: Readonly<Record<string, string>>) => {
  const state = designState(records, row);
  // The ink is set on the design itself, because a colour key whose value is empty falls back to
  // it.
  const present = { ...state.canvasRecord.present, ink };
  await renderStateToCanvas(
    await labelContent({ ...state, canvasRecord: { ...state.canvasRecord, present } }),
    getUserCanvas(),
    false,
  );
  return getCanvasImageData(getUserCanvas(), width, height).data;
};

const svg = (size: number, color: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><rect width="100%" height="100%" fill="${color}"/></svg>`;

test('nothing of another row stays behind on a label', async () => {
  const { barcodeRecord } = await BarcodeHandler.getInstance().newBarcode(context('code'), 'BARCODE_QRCODE');
  const picture = (await newDynamicImage(context('picture'), 80, true))!;
  picture.image.set({ left: 200, top: 100 });
  // No helper makes a record for this one: its uuid has to equal the id of the record below, or
  // rendering passes it over.
  const box = new Rect({ uuid: 'box', left: -290, top: 100, width: 80, height: 60 });
  getUserCanvas().add(box);
  const fit = { autoFit: true, staticWidth: 150, scaleMax: 1, width: 150 };
  const records = [
    addText('name', '<b>{NAME}</b>', { autoFit: true }, { left: -290, top: -190, ...fit }),
    addText(
      'note',
      'Note: {NOTE}',
      { fillKey: '{COLOR}' },
      { left: -290, top: -100, staticWidth: 200, width: 200 },
    ),
    withConfig(barcodeRecord, { text: '{NAME}', fillKey: '{COLOR}' }),
    withConfig(picture.record, { text: '{PICTURE}' }),
    CanvasObjectRecord({ id: 'box', type: ELEMENT_SHAPE_SQUARE, config: { fillKey: '{COLOR}' } }),
  ];
  const plain = { NAME: 'Ann', NOTE: '', COLOR: '', PICTURE: svg(60, 'green') };
  // Each value differs from the plain row: a longer name, a note with a line break written as
  // backslash and n, a colour and a bigger picture. Whatever these change on the objects, the
  // third print has to undo.
  const full = {
    NAME: 'Bartholomew of the Long Names',
    NOTE: 'Incomprehensibilities\\nand more',
    COLOR: 'C0 M100 Y100 K0',
    PICTURE: svg(90, 'blue'),
  };
  const first = await print(records, plain);
  const second = await print(records, full);
  const third = await print(records, plain);
  // Without this, a canvas that ignored its values would pass the comparison that follows.
  expect(isEqual(first, second)).toBe(false);
  expect(isEqual(first, third)).toBe(true);
  // No value for the colour is the ink, also after a row that had one.
  expect([box.fill, getUserCanvas().getObjectByUUID('note')!.fill]).toEqual([ink, ink]);
});

test('a barcode prints on whole dots, wherever it has been moved to', async () => {
  const { barcodeRecord, image } = await BarcodeHandler.getInstance().newBarcode(
    context('code'),
    'BARCODE_CODE128',
  );
  // Counts the pixels that are neither clear nor fully covered. Of the four bytes of a pixel the
  // last is its alpha, so the indexes 3, 7, 11 and so on are looked at. Bars that lay between two
  // dots would get half-covered edges and raise the count.
  const greys = async () =>
    (await print([barcodeRecord], {})).filter((alpha, at) => at % 4 === 3 && alpha > 0 && alpha < 255).length;
  const before = await greys();
  // Both distances are broken numbers, so that a barcode drawn just where it was put would leave
  // the grid.
  image.set({ left: image.left + 0.5, top: image.top - 20.3 });
  image.setCoords();
  expect(await greys()).toBe(before);
});

test('an empty value shows its reference while the design is edited, and never prints it', async () => {
  const records = [addText('a', '{NAME}'), addText('b', '{NAME}{CITY}'), addText('c', '{NAME} {CITY}')];
  const state = designState(records, { NAME: '', CITY: '' });
  const texts = () =>
    ['a', 'b', 'c'].map((id) => (getUserCanvas().getObjectByUUID(id) as unknown as IText).text);
  // `updateErrorState` keeps its default of true here, without which no reference would show even
  // on the Design tab.
  await renderStateToCanvas(await labelContent(state), getUserCanvas());
  // When nothing at all is printed, the last reference stands in, hence `{CITY}` for the second
  // text. The blank between the two references of the third counts as a text of its own and stays.
  expect(texts()).toEqual(['{NAME}', '{CITY}', ' ']);
  await renderStateToCanvas(await labelContent(state), getUserCanvas(), false);
  expect(texts()).toEqual(['', '', ' ']);
});

// With `NO` empty, `LIB{NO}` gives `LIB`, the same as with no values at all, so off the Design tab
// the barcode is left out although `LIB` could be encoded. With 7 it gives `LIB7` and is drawn.
test.each([
  ['Design', UI_TAB_DESIGN, '', true],
  ['Data', UI_TAB_DATA, '', false],
  ['Data', UI_TAB_DATA, '7', true],
])('the %s tab (%i) shows a barcode whose number is %j: %j', async (_, tabIndex, NO, isShown) => {
  const canvas = getUserCanvas();
  const { barcodeRecord } = await BarcodeHandler.getInstance().newBarcode(context('code'), 'BARCODE_CODE128');
  const records = [withConfig(barcodeRecord, { text: 'LIB{NO}' })];
  const state = designState(records, { NO }, { ui: UIStateRecord({ tabIndex }) });
  await renderStateToCanvas(await labelContent(state), canvas);
  // A clear canvas has zero in all channels, so a single higher one shows that something was
  // drawn.
  const { data } = canvas.getContext().getImageData(0, 0, canvas.width, canvas.height);
  expect(data.some((channel) => channel > 0)).toBe(isShown);
});

test('values go in literally, once for each reference', async () => {
  // As a replacement pattern, `$&` would put the matched reference back in. The `$` in the name
  // `TV:$ROW` must not be read as a pattern either.
  await print([addText('a', '{A}-{A} {B}\n{TV:$ROW}')], { A: '$&', B: 'x\\ny', 'TV:$ROW': '' });
  expect(getUserCanvas().getObjectByUUID('a')).toMatchObject({ text: '$&-$& x\ny\n' });
});

test('a condition hides an object by the text that it prints', async () => {
  const condition = { hideOnPrintKey: HIDE_ON_PRINT_KEY_PRINTED_VALUE };
  const records = [addText('a', '{A}', condition), addText('b', 'off', condition)];
  const hidden = () =>
    getUserCanvas()
      .getObjects()
      .map(({ hideOnPrint }) => hideOnPrint);
  await print(records, { A: '' });
  // An empty text hides its object just as `off` does; the second text has no variables and stays
  // hidden with either row.
  expect(hidden()).toEqual([true, true]);
  await print(records, { A: 'x' });
  expect(hidden()).toEqual([false, true]);
});

test('a text being typed in stays as it is', async () => {
  const record = addText('a', '{A}');
  const text = getUserCanvas().getObjectByUUID('a') as unknown as IText;
  text.enterEditing();
  // `editing` on the record makes the substitution hand back the text with its references, so the
  // value can't overwrite what is being typed.
  await print([{ ...record, editing: true }], { A: 'value' });
  expect(text.text).toBe('{A}');
});
