/*
 * Adds objects through the real store and canvas of an opened design page and compares both sides:
 * what the record holds and where the object stands. `beforeEach` prepares page, fonts and store
 * in that order, and each test then works through `add` and `present`. Beyond placing and
 * selecting, the tests cover undo steps, pictures that load at the same time, ids that are taken,
 * and waiting for files that are still being read.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import {
  DEFAULT_FONT_ID,
  ELEMENT_BARCODE,
  ELEMENT_IMAGE,
  ELEMENT_IMAGE_DYNAMIC,
  ELEMENT_SHAPE_LINE,
  ELEMENT_SHAPE_SQUARE,
  ELEMENT_TEXT,
  RENDER_COUNT_LOADING,
} from '../../model/constants';
import { LabelConfigRecord } from '../../model/records';
import { FONT_UPDATE, getStore, LABEL_CONFIG_UPDATE, type Store } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { BrowserFontManager } from '../../render/fonts/BrowserFontManager';
import { openDesignPage, testFonts } from '../../render/testing/designPage';
import { undo } from '../undo';
import { pendingOperationsEnded } from '../window/pendingOperations';
import { incrementRendering } from '../window/ui';
import { type AddObjectRequest, requestAdd } from './add';
import { addPictureFiles } from './pictureFiles';
import { updateObjectConfig } from './properties';

let store: Store;
const add = (request: AddObjectRequest) => store.dispatch(requestAdd(request));
/**
 * A function, so that each call reads the current state; a record kept from before an action would
 * not show its result.
 */
const present = () => store.getState().canvasRecord.present;

beforeEach(() => {
  openDesignPage();
  BrowserFontManager.getInstance().fonts = testFonts;
  store = getStore({ frozen: true });
  // The fonts go to the font manager and to the store, as each holds its own list.
  store.dispatch(FONT_UPDATE({ fonts: testFonts }));
  store.dispatch(incrementRendering(-RENDER_COUNT_LOADING));
});

// The widths follow the resolution: 740.26 × 203 / 300 is about 500.9, so the text is equally wide
// on paper at both.
test.each([
  [300, -370, -126, 740.26],
  [203, -250, -86, 500.9],
])('a text at %d dpi stands 2 mm off the edges, in 12 points', async (dpi, left, top, width) => {
  store.dispatch(LABEL_CONFIG_UPDATE({ config: LabelConfigRecord({ dpi }) }));
  const record = await add({ type: ELEMENT_TEXT });
  const object = getUserCanvas().getObjectByUUID(record!.id)!;
  expect([object.left, object.top]).toEqual([left, top]);
  // `width` is the size before scaling, so it has to be multiplied to get the dots that the text
  // covers.
  expect(object.width * object.scaleX).toBeCloseTo(width, 1);
  expect(present().objects).toMatchObject([
    { selected: true, config: { text: 'text', calcPtSize: 12, fontId: DEFAULT_FONT_ID } },
  ]);
});

test('a text stands below the one that lies there, wherever that is held', async () => {
  const { id } = (await add({ type: ELEMENT_TEXT }))!;
  // With its origin in the centre, the title's `left` and `top` name its middle, no longer its
  // upper left corner. The next text has to be placed by the area that the title covers.
  await store.dispatch(updateObjectConfig(id, { textAlign: 'center', originX: 'center', originY: 'center' }));
  await add({ type: ELEMENT_TEXT });
  const [title, text] = getUserCanvas().getObjects();
  const { left, top, height } = title!.getBoundingRect();
  expect(text!.left).toBeCloseTo(left, 0);
  // Rounding down allows the text to stand a fraction of a dot above the title's lower edge.
  expect(text!.top).toBeGreaterThanOrEqual(Math.floor(top + height));
});

test('each kind of object is one step, and the newest one is selected', async () => {
  // 9000 wide is far more than the label, so the picture has to be scaled down; its width is
  // checked below.
  const picture = `data:image/svg+xml;base64,${btoa('<svg xmlns="http://www.w3.org/2000/svg" width="9000" height="90"/>')}`;
  await add({ type: ELEMENT_SHAPE_SQUARE });
  await add({ type: ELEMENT_SHAPE_LINE });
  await add({ type: ELEMENT_IMAGE_DYNAMIC, payload: '{LOGO}' });
  await add({ type: ELEMENT_IMAGE, payload: picture });
  const payload = { barcodeKey: 'BARCODE_EAN13', barcodeText: '{EAN}' };
  // Adding the barcode ends the selection of the picture before it, and `select: false` keeps the
  // barcode itself unselected. That is why all five rows below expect false.
  await add({ type: ELEMENT_BARCODE, payload, options: { select: false } });
  expect(store.getState().canvasRecord.past).toHaveLength(5);
  expect(present().objects.map(({ selected, config }) => [selected, config.text])).toEqual([
    [false, undefined],
    [false, undefined],
    [false, '{LOGO}'],
    [false, undefined],
    [false, '{EAN}'],
  ]);
  // The names come from the braces in the picture's payload and in the barcode's text. They are
  // sorted because their order is not what is tested.
  expect(
    present()
      .variables.map(({ name }) => name)
      .sort(),
  ).toEqual(['EAN', 'LOGO']);
  const [square, line, , image] = getUserCanvas().getObjects();
  expect([square!.left, square!.top, line!.left, line!.top]).toEqual([0, 0, -100, 0]);
  expect(image!.getScaledWidth()).toBeLessThanOrEqual(741);

  // One undo takes back the whole addition of the barcode, which leaves four of five objects.
  await store.dispatch(undo());
  expect(present().objects).toHaveLength(4);
});

test('pictures that load together all stay, and an id is taken once', async () => {
  const picture = (size: number) =>
    `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="9"/>`;
  // None of the three waits for another. Each has to join the record as it is when its own picture
  // is ready; one that used a record read earlier would drop its neighbours.
  const added = await Promise.all([
    add({ type: ELEMENT_IMAGE, payload: picture(2000) }),
    add({ type: ELEMENT_IMAGE, payload: picture(10) }),
    add({ id: 'scale', type: ELEMENT_TEXT }),
  ]);
  // The id is found on the canvas before anything is made, so the result is null and the count
  // below stays at three.
  expect(await add({ id: 'scale', type: ELEMENT_TEXT })).toBeNull();
  // Sets are compared because the order in which the three arrive is left open.
  expect(new Set(present().objects.map(({ id }) => id))).toEqual(new Set(added.map((record) => record!.id)));
  expect(present().fabricRep.objects).toHaveLength(3);
});

test('a print waits for a picture whose file is still being read', async () => {
  const { fetch } = globalThis;
  const file = new Blob(['<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"/>']);
  // Only the reading of the file is answered here; other requests go on to the real `fetch`.
  vi.stubGlobal('fetch', (url: string) =>
    url.startsWith('/desktop/read') ? Promise.resolve(new Response(file)) : fetch(url),
  );
  // Deliberately not awaited: `pendingOperationsEnded` alone has to wait for the reading. If the
  // reading did not count as pending, the label could still be empty below.
  void store.dispatch(addPictureFiles(['/photos/logo.svg']));
  await pendingOperationsEnded();
  vi.unstubAllGlobals();
  expect(present().objects).toHaveLength(1);
});
