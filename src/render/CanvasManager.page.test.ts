/*
 * Runs the CanvasManager on a real canvas and checks that canvas and design record stay in step.
 * Most tests add objects, turn them into a state with `designState`, then apply or change that
 * state and compare the objects, their order, the selection or the drawn dots. The tests share
 * `manager`, which is set anew before each one along with a fresh page, while the fonts are set
 * once. `renderedStateUuid` matters throughout: a state that the canvas already holds is not built
 * again, so some tests clear it by hand.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { isEqual } from '../lib/values';
import { DEFAULT_FONT_ID } from '../model/constants';
import {
  AppStateRecord,
  type CanvasObjectRecord,
  type CanvasRecord,
  LabelConfigRecord,
} from '../model/records';
import { BarcodeHandler } from './barcodes/BarcodeHandler';
import { CanvasManager } from './CanvasManager';
import { BrowserFontManager } from './fonts/BrowserFontManager';
import { LabelSizeShapeHandler } from './label/LabelSizeShapeHandler';
import { ALIGN_BOTTOM, ALIGN_RIGHT } from './placement';
import { designState, openDesignPage, testFonts } from './testing/designPage';
import { getCanvasImageData } from './testing/labelPixels';
import { newText } from './text/newText';

// The rest of the module stays real; paths just pass through unchanged as addresses.
vi.mock(import('../desktop/window/files'), async (original) => ({
  ...(await original()),
  fileUrl: (path: string) => path,
}));

let manager: CanvasManager;

beforeAll(() => {
  BrowserFontManager.getInstance().fonts = testFonts;
});

beforeEach(() => {
  openDesignPage();
  manager = CanvasManager.getUserInstance();
});

/**
 * Reads `manager` at the time of the call, so objects land on the canvas of the current page.
 */
const context = (uuid: string) => ({ uuid, canvas: manager.canvas, state: AppStateRecord() });

const addText = (uuid: string, text = uuid, options = {}): CanvasObjectRecord =>
  newText(context(uuid), DEFAULT_FONT_ID, text, options);

const withPresent = (state: AppStateRecord, present: CanvasRecord): AppStateRecord => ({
  ...state,
  canvasRecord: { ...state.canvasRecord, present },
});

/** The label's dots. */
const picture = (): Uint8ClampedArray => {
  // The zoom is set back to 1 first, as pictures taken at different zooms can't be compared.
  // `renderAll` draws at once, so the dots are there when they are read.
  LabelSizeShapeHandler.getInstance().zoomTo(1, LabelConfigRecord());
  manager.canvas.renderAll();
  return getCanvasImageData(manager.canvas, 788, 300).data;
};
/**
 * Four bytes make a dot, and the fourth is its opacity. This counts the dots that are more than
 * half opaque, whatever their colour.
 */
const inkOf = (pixels: Uint8ClampedArray): number =>
  pixels.filter((value, i) => i % 4 === 3 && value > 127).length;

const ids = (): string[] => manager.canvas.getObjects().map(({ uuid }) => uuid);

test('a design comes back onto an empty canvas as it was', async () => {
  await LabelSizeShapeHandler.getInstance().setAllWithAppState(AppStateRecord());
  const text = addText('text', 'Price <b>{PRICE}</b>', { left: -300, top: -100 });
  const { barcodeRecord } = await BarcodeHandler.getInstance().newBarcode(
    context('barcode'),
    'BARCODE_CODE128',
  );
  const state = designState([text, barcodeRecord], { PRICE: '12' });
  await manager.applyCanvasRecord(state);
  // Text drawn before its font is there would look different from the picture taken later.
  await BrowserFontManager.getInstance().waitForFontsPromise();
  const before = picture();
  // Two blank pictures would be equal as well, so the first must have ink on it.
  expect(inkOf(before)).toBeGreaterThan(4000);

  openDesignPage();
  manager = CanvasManager.getUserInstance();
  await manager.applyCanvasRecord(state);
  expect(ids()).toEqual(['text', 'barcode']);
  expect(isEqual(picture(), before)).toBe(true);
  // The canvas shows the text with its tags taken out and the value 12 filled in, though the
  // design holds the placeholder.
  expect(manager.canvas.getObjectByUUID('text')).toMatchObject({
    text: 'Price 12',
    fontFamily: DEFAULT_FONT_ID,
  });
});

test('objects are built anew only for a state that the canvas does not hold', async () => {
  const state = designState([addText('a')]);
  const object = manager.canvas.getObjectByUUID('a');
  await manager.applyCanvasRecord(state);
  // Compares the instance itself: an object built anew would have equal contents and pass a looser
  // check.
  expect(manager.canvas.getObjectByUUID('a')).toBe(object);

  const edited = manager.bumpCanvasRecordUuid(state.canvasRecord.present, false);
  await manager.applyCanvasRecord(withPresent(state, edited));
  expect(manager.canvas.getObjectByUUID('a')).not.toBe(object);
});

test('of two designs applied at once, the newer one stays', async () => {
  const first = designState([addText('old')]);
  manager.canvas.clear();
  const second = designState([addText('new')]);
  manager.canvas.clear();
  // The canvas was emptied behind the manager's back. Without this it could take the second state
  // for one it still holds and build nothing.
  manager.renderedStateUuid = undefined;
  // Both calls start before either has finished, and the second counts as the newer one.
  await Promise.all([manager.applyCanvasRecord(first), manager.applyCanvasRecord(second)]);
  expect(ids()).toEqual(['new']);
});

test('a snapshot taken before the canvas has loaded its record loses nothing', async () => {
  const { present } = designState([addText('a')]).canvasRecord;
  manager.canvas.clear();
  expect(manager.bumpCanvasRecordUuid(present).fabricRep).toBe(present.fabricRep);

  const loading = manager.applyCanvasRecord(designState([addText('other')]));
  manager.renderedStateUuid = undefined;
  // Deliberately not awaited: the snapshot below must fall into the time when the canvas lacks the
  // record's objects. Both loads are awaited at the end so that they don't run on into the next
  // test.
  const reload = manager.applyCanvasRecord(withPresent(AppStateRecord(), present));
  expect(manager.bumpCanvasRecordUuid(present).fabricRep).toBe(present.fabricRep);
  await Promise.all([loading, reload]);
});

test('an object that cannot be built keeps its place and comes back as it was', async () => {
  const state = designState([addText('a'), addText('b')]);
  const { present } = state.canvasRecord;
  const [a, b] = present.fabricRep.objects;
  // Three kinds of damage follow: an image whose data can't be decoded, a type that nobody knows,
  // and an entry that is null. The first two keep their places and come back with their own
  // values, such as `beam`; the null is dropped.
  const picture = { ...a, type: 'image', src: 'data:image/png;base64,broken' };
  const hologram = { type: 'hologram', uuid: 'h', left: 5, beam: [1] };
  const fabricRep = { ...present.fabricRep, objects: [picture, hologram, null, b] };
  await manager.applyCanvasRecord(withPresent(state, { ...present, fabricRep, stateUuid: 'damaged' }));
  expect(ids()).toEqual(['a', 'h', 'b']);
  expect(manager.snapshot().objects).toMatchObject([
    { uuid: 'a', src: picture.src },
    hologram,
    { uuid: 'b' },
  ]);
});

test('an object moves up and down in canvas and record alike', () => {
  const { present } = designState([addText('a'), addText('b'), addText('c')]).canvasRecord;
  const order = (record: CanvasRecord) => record.objects.map(({ id }) => id);
  // A step far beyond the top ends at the top. An unknown id, further down, gives back the very
  // same record.
  const top = manager.adjustZ(present, 'a', 9999);
  expect([order(top), ids()]).toEqual([
    ['b', 'c', 'a'],
    ['b', 'c', 'a'],
  ]);
  const down = manager.adjustZ(top, 'c', -1);
  expect([order(down), ids()]).toEqual([
    ['c', 'b', 'a'],
    ['c', 'b', 'a'],
  ]);
  expect(manager.adjustZ(down, 'gone', 1)).toBe(down);
});

test('the selection follows the record, without objects hidden on print among several', () => {
  const records = [addText('a'), addText('b'), addText('hidden')];
  manager.canvas.getObjectByUUID('hidden')!.hideOnPrint = true;
  const { present } = designState(records).canvasRecord;
  const all = manager.updateCanvasRecordObjects(present, (objects) =>
    objects.map((object) => ({ ...object, selected: true })),
  );
  expect(manager.getCanvasSelectedUUIDs()).toEqual(['a', 'b']);
  expect(all.stateUuid).not.toBe(present.stateUuid);
  // A change that returns the same objects must return the same record, with no new `stateUuid`.
  expect(manager.updateCanvasRecordObjects(all, (objects) => objects)).toBe(all);
  manager.updateSelectionForCanvasRecord(present);
  expect(manager.getCanvasSelectedUUIDs()).toEqual([]);
});

test('a text hidden from the design shows while it is selected', async () => {
  const state = designState([addText('a')]);
  const object = manager.canvas.getObjectByUUID('a')!;
  // Set on the canvas object alone. `apply` keeps the record's `stateUuid`, so the object isn't
  // built anew and these values survive.
  object.set({ hideOnPrint: true, hiddenUnlessSelected: true });
  const apply = async (selected: boolean) => {
    const { present } = state.canvasRecord;
    const objects = present.objects.map((record) => ({ ...record, selected }));
    await manager.applyCanvasRecord(withPresent(state, { ...present, objects }));
    return object.opacity;
  };
  expect([await apply(false), await apply(true), await apply(false)]).toEqual([0, 0.5, 0]);
});

test('one object aligns to the label, several to the box around them', () => {
  designState([addText('a', 'a', { left: 0, width: 100 }), addText('b', 'b', { left: 200, width: 50 })]);
  const [a, b] = manager.canvas.getObjects() as [ReturnType<typeof manager.canvas.getObjects>[0], never];
  // The label's middle is at 0, so its edges lie at 300 on the right and 150 at the bottom. An
  // object 100 wide goes to left 200; turned by 90 degrees it is 100 high and goes to top 50.
  // Together, the two span 0 to 250, so `a` moves to 150 and `b` stays at 200.
  const label = { labelWidth: 600, labelHeight: 300 };
  manager.selectObjects([a]);
  manager.alignSelected(ALIGN_RIGHT, label);
  expect(a.getBoundingRect()).toMatchObject({ left: 200, width: 100 });
  a.set({ angle: 90 });
  manager.alignSelected(ALIGN_BOTTOM, label);
  expect(a.getBoundingRect()).toMatchObject({ top: 50, height: 100 });
  a.set({ left: 0, angle: 0 });
  manager.selectAll();
  manager.alignSelected(ALIGN_RIGHT, label);
  // Fabric places objects relative to a selection of several while it lasts; dissolving it gives
  // them their places on the canvas back.
  manager.canvas.discardActiveObject();
  expect([a, b].map((object) => (object as typeof a).getBoundingRect().left)).toEqual([150, 200]);
});
