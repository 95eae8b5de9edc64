/*
 * Works on the label in a real browser page, with mouse events sent to the canvas, and checks the
 * store, the objects on the canvas and the bytes of the saved design. Each test starts with a
 * fresh page and store at zoom 1. Places are given in dots around the label's middle, and fire
 * turns them into places on the screen. The helpers wait after their events, because selecting and
 * typing are partly stored later; a test has to await them before it looks at anything.
 */
import type { IText } from 'fabric';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { updateLabelConfig } from '../../actions/label/label';
import { requestAdd } from '../../actions/objects/add';
import {
  alignSelected,
  requestMoveDown,
  requestRemove,
  toggleHideOnPrint,
} from '../../actions/objects/canvasObjects';
import { setLockMovement } from '../../actions/objects/lockMovement';
import { commitObjectModified } from '../../actions/objects/modified';
import { updateObjectConfig } from '../../actions/objects/properties';
import { endTyping, requestSelection } from '../../actions/objects/selection';
import { goOnTyping, requestObjectEdit } from '../../actions/objects/textEditing';
import { redo, undo } from '../../actions/undo';
import { toggleDrawing } from '../../actions/window/drawing';
import { incrementRendering } from '../../actions/window/ui';
import type { Values } from '../../lib/values';
import {
  ELEMENT_BARCODE,
  ELEMENT_IMAGE,
  ELEMENT_IMAGE_DYNAMIC,
  ELEMENT_SHAPE_CIRCLE,
  ELEMENT_SHAPE_LINE,
  ELEMENT_SHAPE_SQUARE,
  ELEMENT_SHAPE_TRIANGLE,
  ELEMENT_TEXT,
  RENDER_COUNT_LOADING,
} from '../../model/constants';
import { appSavedRecordToJSON, savedRecordForState } from '../../model/designFile';
import { type LabelConfigRecord, ScrollBoundsRecord } from '../../model/records';
import { FONT_UPDATE, getStore, type Store } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { getUserCanvas } from '../../render/canvases';
import { BrowserFontManager } from '../../render/fonts/BrowserFontManager';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { ALIGN_LEFT } from '../../render/placement';
import { openDesignPage, testFonts } from '../../render/testing/designPage';
import type { CurvedText } from '../../render/text/CurvedText';
import { connectKeys } from '../keys/keys';
import { connectGestures } from './gestures';

// The label as a user works on it, with real events of the pointer.

vi.mock(import('../../desktop/window/files'), async (original) => ({
  ...(await original()),
  fileUrl: (path: string) => path,
}));

let store: Store;

beforeEach(async () => {
  // Kept from before the stub. Were the stub to look up the global fetch, it would call itself
  // without end.
  const { fetch } = globalThis;
  // Calls to /rpc/ get an empty answer; the rest, such as pictures in data URLs, is really
  // fetched.
  vi.stubGlobal('fetch', async (url: string) => (url.startsWith('/rpc/') ? new Response('') : fetch(url)));
  openDesignPage();
  // The page of the tests is smaller than the label, and follows the cursor.
  scrollTo(0, 0);
  BrowserFontManager.getInstance().fonts = testFonts;
  store = getStore({ frozen: true });
  store.dispatch(FONT_UPDATE({ fonts: testFonts }));
  store.dispatch(incrementRendering(-RENDER_COUNT_LOADING));
  store.dispatch(updateLabelConfig(store.getState().labelConfig));
  LabelSizeShapeHandler.getInstance().showLabel(store.getState());
  // At zoom 1 a dot is a pixel, which the distances in the tests count on.
  LabelSizeShapeHandler.getInstance().zoomTo(1, store.getState().labelConfig, true);
  // Only gestures are connected here. The test with the input method needs the keys as well, and
  // connects them itself.
  connectGestures(store);
});

afterEach(() => vi.unstubAllGlobals());

/**
 * To the right and downwards are positive.
 */
type Place = readonly [x: number, y: number];
/**
 * A function, because the store puts a new record in place with each change.
 */
const present = () => store.getState().canvasRecord.present;

/** Fires an event of the pointer at a place of the label, in dots around its middle. */
const fire = (type: string, [x, y]: Place, more: MouseEventInit = {}) => {
  const canvas = getUserCanvas();
  const { left, top } = canvas.upperCanvasEl.getBoundingClientRect();
  // Fabric's transform holds the scales at 0 and 3 and the shifts at 4 and 5. With a scale of 0.25
  // and a shift of 400, x = -44 lies 389 pixels from the canvas's left edge.
  const [scaleX, , , scaleY, shiftX, shiftY] = canvas.viewportTransform;
  const place = { clientX: left + x * scaleX + shiftX, clientY: top + y * scaleY + shiftY };
  // The buttons that are held during the event: none once the mouse is up. A caller can pass 0
  // through more to move the pointer without dragging.
  const buttons = type === 'mouseup' ? 0 : 1;
  const event = new MouseEvent(type, { ...place, buttons, bubbles: true, cancelable: true, ...more });
  // While a button is held, the whole page listens.
  const isDragging = type !== 'mousedown' && (type === 'mouseup' || event.buttons > 0);
  (isDragging ? document : canvas.upperCanvasEl).dispatchEvent(event);
};

/** Lets everything end that an event has begun. */
const settle = () => new Promise((done) => setTimeout(done, 30));

/**
 * Dragging from 0 to 100 moves to 30, 60 and 100. The last move already reaches the goal, so
 * letting go adds no way of its own.
 */
const drag = async (from: Place, to: Place, more: MouseEventInit = {}) => {
  fire('mousedown', from, more);
  for (const part of [0.3, 0.6, 1])
    fire('mousemove', [from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part], more);
  fire('mouseup', to, more);
  await settle();
};

/**
 * Resolves to the new record, from which tests take the id.
 */
const add = (type: string, payload?: unknown) => store.dispatch(requestAdd({ type, payload }));

/** Drags a handle of what is selected by so many dots. */
const dragHandle = (name: string, [right, down]: Place) => {
  const { x, y } = getUserCanvas().getActiveObject()!.oCoords[name]!;
  const [scaleX, , , scaleY, shiftX, shiftY] = getUserCanvas().viewportTransform;
  // Handles are given in pixels of the canvas, while fire expects dots of the label, so the
  // transform is taken back here: with a scale of 1 and a shift of 400, a handle at 500 is at dot
  // 100.
  const [left, top] = [(x - shiftX) / scaleX, (y - shiftY) / scaleY];
  return drag([left, top], [left + right, top + down]);
};

const click = async (place: Place) => {
  fire('mousedown', place);
  fire('mouseup', place);
  await settle();
};

const type = async (text: string) => {
  for (const letter of text) {
    // Whatever has the focus is typed in, so a text must have been opened before.
    const field = document.activeElement as HTMLTextAreaElement;
    // Replaces what is marked and sets the cursor behind it, as a key would. It fires no input
    // event, so that follows by hand.
    field.setRangeText(letter, field.selectionStart, field.selectionEnd, 'end');
    field.dispatchEvent(new Event('input', { bubbles: true }));
    // Longer than the 100 ms after which followTyping stores, so the letters are stored one at a
    // time.
    await new Promise((done) => setTimeout(done, 110));
  }
  await settle();
};

/** What the file would hold now, selected or not. */
const savedBytes = () => {
  const state = store.getState();
  // Undo is to bring back the design, not what was selected or open, so these two flags are
  // levelled out.
  const objects = present().objects.map((object) => ({ ...object, selected: false, editing: false }));
  const record = { ...present(), objects };
  return appSavedRecordToJSON(
    savedRecordForState(
      { ...state, canvasRecord: { ...state.canvasRecord, present: record } },
      { version: '1', path: '/a.tqc', scrollBounds: ScrollBoundsRecord(), placeholder: '' },
    ),
  );
};

/** How an object is being worked on, which says nothing of the label. */
const USE = ['selected', 'selectable', 'isEditing', 'hoverCursor', 'moveCursor'];
/**
 * Hides tiny differences from calculating, at a thousandth: 12.34567 becomes 12.346. Numbers
 * inside arrays or nested objects are still compared exactly.
 */
const rounded = (value: unknown) => (typeof value === 'number' ? Math.round(value * 1000) / 1000 : value);
const withoutUse = (objects: readonly Values[]) =>
  objects.map((object) =>
    Object.fromEntries(
      Object.entries(object).flatMap(([name, value]) => (USE.includes(name) ? [] : [[name, rounded(value)]])),
    ),
  );

/**
 * The circle is centred on the upper left corner, so a quarter of it is seen and the opposite
 * corner stays empty. A data URL needs no file.
 */
const svg = (size: number) =>
  `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><circle r="${size}"/></svg>`;

/**
 * Each step builds on the ones before, so their order matters. Each has to change the saved design
 * and be taken back by a single undo, even where it consists of several actions. The empty lines
 * part them into the rounds of nine that the test runs.
 */
const steps: readonly (() => Promise<unknown>)[] = [
  () => add(ELEMENT_TEXT),
  () => drag([-350, -105], [-300, -60]),
  async () => {
    // The drag before has left the text selected here, so one click opens it, with all of its text
    // marked for the first letter to replace.
    await click([-300, -60]);
    // Six letters are stored one after the other, yet one undo has to take back the word.
    await type('Weight');
  },
  async () => {
    // Clicking where nothing lies ends typing. That belongs to the same step as the new square.
    await click([0, 140]);
    await add(ELEMENT_SHAPE_SQUARE);
  },
  () => drag([105, 105], [133, 121]),
  () => drag([66, -24], [120, 0]),
  () => add(ELEMENT_SHAPE_LINE),
  () => drag([100, 0], [60, 90]),
  async () => {
    // From here the same drag draws a stroke instead of moving something.
    await store.dispatch(toggleDrawing());
    await drag([-300, 20], [-220, 77]);
  },

  () => add(ELEMENT_IMAGE, svg(90)),
  () => drag([45, 45], [71, 71]),
  () => drag([0, 0], [-170, -30]),
  () => add(ELEMENT_IMAGE_DYNAMIC),
  () => drag([0, 0], [300, 30]),
  () => add(ELEMENT_BARCODE, { barcodeKey: 'BARCODE_QRCODE' }),
  () => drag([0, 0], [-20, 33]),
  async () => {
    // Pulls a frame from corner to corner, which selects what it meets; the second drag then moves
    // that together.
    await drag([-393, -149], [393, 149]);
    await drag([0, 0], [11, 13]);
  },
  // A barcode among them could not be turned.
  async () => {
    // Lets go of the selection first, so that the next drag pulls a frame. It reaches only to -150
    // and takes what lies on the left.
    await click([0, -149]);
    await drag([-393, -149], [-150, 149]);
    await dragHandle('mtr', [90, 10]);
  },

  async () => {
    await click([0, -149]);
    await add(ELEMENT_TEXT, 'A text of several words');
  },
  () => dragHandle('mr', [-333, 0]),
  () => dragHandle('br', [33, 17]),
  () => add(ELEMENT_SHAPE_CIRCLE),
  () => dragHandle('br', [-41, -30]),
  () => add(ELEMENT_SHAPE_TRIANGLE),
  () => dragHandle('mb', [0, 27]),
  () => store.dispatch(requestRemove(present().objects[0]!.id)),
  async () => {
    // Several objects are moved by one action, and one undo has to bring them all back.
    await drag([-393, -149], [393, 149]);
    await store.dispatch(alignSelected(ALIGN_LEFT));
  },

  async () => {
    await click([0, -149]);
    await add(ELEMENT_TEXT, 'Lot 5');
  },
  () => store.dispatch(requestMoveDown(present().objects.at(-1)!.id, true)),
  () => drag([-350, -105], [-10, 117]),
  async () => {
    // The step before has dragged the text to this place. The last click ends typing within this
    // step.
    await click([-10, 117]);
    await type('Lot 6');
    await click([0, -149]);
  },
];

// Goes forward in rounds of nine, then undoes the round to its start and redoes it to its end. At
// each stop the saved bytes must be the same as on the way there, and the canvas must show what
// the record says. The next round continues from the redone state.
test('mixed steps are undone and redone to the very bytes of each stop', async () => {
  const shown = () => withoutUse(CanvasManager.getUserInstance().snapshot().objects);
  // The 31 steps make rounds that begin at 0, 9, 18 and 27; the last has four steps.
  for (let begun = 0; begun < steps.length; begun += 9) {
    // Also holds the state before the first step, so nine steps give ten stops.
    const stops = [savedBytes()];
    for (const step of steps.slice(begun, begun + 9)) {
      await step();
      stops.push(savedBytes());
      // A step that changes nothing, or leads back to an earlier stop, fails here; undoing it
      // would prove nothing.
      expect(new Set(stops).size).toBe(stops.length);
    }
    // The last stop is where the design stands now, so the first undo has to reach the one before
    // it.
    for (const stop of stops.slice(0, -1).reverse()) {
      await store.dispatch(undo());
      expect(savedBytes()).toBe(stop);
      expect(shown()).toEqual(withoutUse(present().fabricRep.objects));
    }
    // Undo has led back to the first stop, so redo begins with the second.
    for (const stop of stops.slice(1)) {
      await store.dispatch(redo());
      expect(savedBytes()).toBe(stop);
      expect(shown()).toEqual(withoutUse(present().fabricRep.objects));
    }
  }
});

/**
 * In the order of drawing: 0 lies at the bottom.
 */
const object = (place = 0) => getUserCanvas().getObjects()[place]!;

// At -52 the square is centred. From -55 and -50 it is 3 and 2 pixels away and snaps, while from
// -47 it is 5 away and doesn't. At zoom 0.25, the 8 dots from -44 are only 2 pixels, so it snaps
// again.
test.each<[string, Partial<LabelConfigRecord>, number, Place, MouseEventInit, Place]>([
  ['to the label’s centre from the left', {}, 1, [-55, 30], {}, [-52, 30]],
  ['to it from the right', {}, 1, [-50, 30], {}, [-52, 30]],
  ['not from further away', {}, 1, [-47, 30], {}, [-47, 30]],
  ['from further away where a pixel is many dots', {}, 0.25, [-44, 32], {}, [-52, 32]],
  ['nowhere while Ctrl is held', { snapToGrid: -1 }, 1, [-50, 31], { ctrlKey: true }, [-50, 31]],
  ['to the lines of the grid', { snapToGrid: -1 }, 1, [-130, 60], {}, [-131, 56]],
])('a dragged object is drawn %s', async (_, label, zoom, [left, top], keys, place) => {
  const labelConfig = { ...store.getState().labelConfig, ...label };
  store.dispatch(updateLabelConfig(labelConfig));
  await add(ELEMENT_SHAPE_SQUARE);
  LabelSizeShapeHandler.getInstance().zoomTo(zoom, labelConfig, true);
  // The square starts at 0, 0, so the way it is dragged is also where it would lie without
  // snapping. The transform in fire makes that way the same number of dots at each zoom.
  await drag([2, 80], [2 + left, 80 + top], keys);
  expect([object().left, object().top]).toEqual(place);
});

test('a hand that trembles selects, and types at the next click', async () => {
  await add(ELEMENT_TEXT, 'Hello {NAME}');
  // A new text is selected at once; this lets it go, so that the next press is the first one on
  // it.
  await click([0, 100]);
  expect(present().objects[0]!.selected).toBe(false);
  const place: Place = [-350, -105];
  // One dot each way is too little to count as a drag: the text stays where it is and is only
  // selected.
  await drag(place, [-349, -104]);
  expect(object()).toMatchObject({ left: -370, top: -126, isEditing: false });
  expect(present().objects[0]!.selected).toBe(true);

  await drag(place, [-349, -104]);
  expect(object()).toMatchObject({ isEditing: true, text: 'Hello {NAME}' });

  // What ends typing and what is selected then are one change.
  await add(ELEMENT_SHAPE_SQUARE);
  // The square has taken the selection, so the first click selects the text and the second opens
  // it.
  await click(place);
  await click(place);
  const changes: unknown[] = [];
  // Listeners may be called several times, but a record that didn't change is the same object, so
  // the set counts the changes.
  store.subscribe(() => changes.push(present()));
  await click([2, 50]);
  expect(new Set(changes).size).toBe(1);
  expect(present().objects.map(({ selected, editing }) => [selected, editing])).toEqual([
    [false, false],
    [true, false],
  ]);
});

test('a text that was typed in when the design was saved is dragged like any other', async () => {
  await add(ELEMENT_TEXT, 'Hello');
  const place: Place = [-350, -105];
  await click(place);
  expect(object()).toMatchObject({ isEditing: true });
  // Typing ends by an action here, not by a click elsewhere, and the next drag must move the text
  // rather than mark letters.
  await store.dispatch(endTyping());
  await drag(place, [-250, -105]);
  expect(object()).toMatchObject({ left: -270, isEditing: false });
});

test('a fitted text that fills its frame is made narrower by its side', async () => {
  const { id } = (await add(
    ELEMENT_TEXT,
    'A line of many words, which is as long as the label, and then some more of it',
  ))!;
  await store.dispatch(updateObjectConfig(id, { autoFit: true }));
  const width = object().getScaledWidth();
  await dragHandle('mr', [-200, 0]);
  // With -1 as its precision, toBeCloseTo allows a difference of less than 5.
  expect(object().getScaledWidth()).toBeCloseTo(width - 200, -1);
  // The letters shrink to the new width instead of breaking into more lines.
  expect((object() as IText).textLines).toHaveLength(1);
});

test('the selected word alone becomes bold while a text is typed in', async () => {
  const { id } = (await add(ELEMENT_TEXT))!;
  await click([-350, -105]);
  await type('Keep cool');
  const text = object() as IText;
  // The cursor stands at 9 after typing, so moving the start to 5 marks "cool".
  text.setSelectionStart(5);
  // What happens when the user goes to the sidebar: losing the focus stores what was typed.
  (document.activeElement as HTMLElement).blur();
  await store.dispatch(updateObjectConfig(id, { fontWeight: true }));
  await settle();
  expect(present().objects[0]).toMatchObject({ editing: false, config: { text: 'Keep <b>cool</b>' } });
  expect(text).toMatchObject({ isEditing: false, text: 'Keep cool' });
});

test('a click means what is seen there', async () => {
  const selected = () => present().objects.flatMap((record, place) => (record.selected ? [place] : []));
  await add(ELEMENT_TEXT);
  await add(ELEMENT_SHAPE_SQUARE);
  // A frame almost as large as the label, so that the text lies inside it.
  object(1).set({ left: -390, top: -145, width: 780, height: 290 });
  // Setting values on the canvas object alone doesn't reach the store.
  await store.dispatch(commitObjectModified(object(1)));

  // The frame lies over the text, but has nothing there.
  await click([-350, -105]);
  expect(selected()).toEqual([0]);
  // Two dots inside the left edge, on the line of the frame itself.
  await click([-388, 0]);
  expect(selected()).toEqual([1]);
  // Starts outside the large square, as a press on its line would take hold of it.
  await drag([-420, -170], [420, 170]);
  expect(selected()).toEqual([0, 1]);
  await click([-350, -105]);
  expect(selected()).toEqual([0]);

  // A text that is hidden in print stays in its place when it is dragged, and the cursor says so.
  await store.dispatch(toggleHideOnPrint(present().objects[0]!.id, true));
  await drag([-350, -105], [-300, -50]);
  expect(object()).toMatchObject({ left: -370, top: -126, hoverCursor: 'not-allowed' });

  // With movement locked, the drag neither moves the square nor selects it.
  await store.dispatch(setLockMovement(true));
  await drag([-388, 0], [-300, 0]);
  expect(selected()).toEqual([]);
  expect(object(1)).toMatchObject({ left: -390 });
});

test('a drag that begins on what is selected moves that, and a click there means what is seen', async () => {
  await add(ELEMENT_IMAGE, svg(90));
  await add(ELEMENT_SHAPE_SQUARE);
  // Both lie in the middle and the new square is selected, so the square moves, though the picture
  // is what is seen there.
  await drag([0, 0], [120, 40]);
  expect(object(0)).toMatchObject({ left: 0, top: 0 });
  expect(object(1).left).toBeGreaterThan(50);
  await drag([120, 40], [0, 0]);
  // The same place without a drag: now the picture counts, which shows through the empty middle of
  // the square.
  await click([20, 20]);
  expect(present().objects.map(({ selected }) => selected)).toEqual([true, false]);
});

test('what lies on the selected object moves by itself', async () => {
  await add(ELEMENT_IMAGE, svg(90));
  await add(ELEMENT_IMAGE, svg(40));
  // The small picture ends 20 dots from the middle, so at 35 only the large one can be meant.
  await click([35, 0]);
  expect(present().objects.map(({ selected }) => selected)).toEqual([true, false]);
  // Begins where both lie. The small one on top goes, although the large one is selected.
  await drag([0, 0], [0, -60]);
  expect([object(0).top, object(1).top]).toEqual([0, -60]);

  // A new text reaches across the label, and is nothing to take beside its words.
  await add(ELEMENT_TEXT, 'Lot');
  object(2).set({ top: -80 });
  await store.dispatch(commitObjectModified(object(2)));
  // The wide frame of the text covers this place, but its letters don't, so the picture is taken.
  await drag([0, -60], [0, 60]);
  expect([object(1).top, object(2).top]).toEqual([60, -80]);
});

test('turning stops at the step that is nearest', async () => {
  await add(ELEMENT_SHAPE_SQUARE);
  const { x, y } = object().getCenterPoint();
  const handle = object().oCoords.mtr!;
  const [, , , scale, , shift] = getUserCanvas().viewportTransform;
  // How far the handle stands above the square's middle, in dots.
  const reach = y - (handle.y - shift) / scale;
  const angles = [];
  for (const below of [-1, 1]) {
    // Takes the handle from the top round to the right, once a dot too high and once a dot too
    // low. That is just under and just over 90 degrees, and both have to end at 90.
    await drag([x, y - reach], [x + reach, y + below]);
    angles.push(object().angle);
    await store.dispatch(undo());
    // The second turn needs the handle again, which only a selected object offers.
    await store.dispatch(requestSelection([present().objects[0]!.id]));
  }
  expect(angles).toEqual([90, 90]);
});

test('new texts lie beside each other', async () => {
  const places = new Set<string>();
  for (let count = 1; count <= 9; count++) {
    await add(ELEMENT_TEXT, 'Lot');
    const { left, top } = object(count - 1);
    // Rounded, so that two texts a fraction of a dot apart count as one place.
    places.add(`${Math.round(left)} ${Math.round(top)}`);
    expect(top).toBeLessThan(130);
  }
  expect(places.size).toBe(9);
});

test('undo takes back the letters of this moment, and the cursor stays where they were', async () => {
  const { id } = (await add(ELEMENT_TEXT, 'Keep cool'))!;
  await store.dispatch(requestObjectEdit(id, true));
  // Looked up at each use, so that it holds even if undo puts another object on the canvas.
  const text = () => object() as IText;
  text().setSelectionStart(4);
  text().setSelectionEnd(4);
  const field = document.activeElement as HTMLTextAreaElement;
  field.setRangeText(' it', 4, 4, 'end');
  field.dispatchEvent(new Event('input', { bubbles: true }));
  expect(text().text).toBe('Keep it cool');
  // Comes before the 100 ms are over, so the letters aren't stored by the timer yet; undo has to
  // take back just these and not the adding of the text.
  await store.dispatch(goOnTyping(undo()));
  await settle();
  expect(present().objects[0]!.config.text).toBe('Keep cool');
  expect(text()).toMatchObject({ isEditing: true, selectionStart: 4, selectionEnd: 4 });
  // The cursor comes back behind the three letters: 4 + 3 = 7.
  await store.dispatch(goOnTyping(redo()));
  expect(text()).toMatchObject({ text: 'Keep it cool', selectionStart: 7, selectionEnd: 7 });
});

test('keys move the cursor of a text as in any text field', async () => {
  const { id } = (await add(ELEMENT_TEXT, 'Keep cool and dry.\nשלום עולם'))!;
  const text = object() as IText;
  // Too narrow for the first paragraph, which breaks into two lines. The second paragraph is
  // Hebrew.
  text.set({ width: text.calcTextWidth() * 0.7 });
  await store.dispatch(requestObjectEdit(id, true));
  const first = text._textLines[0]!.length;
  // The space at the break belongs to no line but counts in the text, hence the 1. The third line
  // begins behind the line feed, at 19.
  const [second, third] = [first + 1, text.text.indexOf('\n') + 1];
  expect(second).toBeLessThan(third - 1);
  const field = document.activeElement as HTMLTextAreaElement;
  const press = (keys: string) => {
    // "Shift+End" becomes End, with Shift as what is held.
    const [key, ...held] = keys.split('+').reverse();
    const [shiftKey, ctrlKey] = [held.includes('Shift'), held.includes('Ctrl')];
    const event = { key, shiftKey, ctrlKey, bubbles: true, cancelable: true };
    field.dispatchEvent(new KeyboardEvent('keydown', event));
    const marked = [text.selectionStart, text.selectionEnd];
    // The field and the text must agree after every key.
    expect([field.selectionStart, field.selectionEnd]).toEqual(marked);
    return marked;
  };
  // All is marked at first.
  expect(press('Ctrl+Home')).toEqual([0, 0]);
  // Systems differ in whether a word's step ends before or behind the space, at 4 or 5.
  expect(press('Ctrl+ArrowRight')[0]).toBeGreaterThan(3);
  expect(press('Shift+End')[1]).toBe(first);
  expect(press('End')).toEqual([first, first]);
  expect(press('ArrowRight')).toEqual([second, second]);
  expect(press('End')).toEqual([third - 1, third - 1]);
  expect(press('Shift+Home')).toEqual([second, third - 1]);
  // Shift+Home has marked backward, so the start is the end that moves, and third - 1 stays.
  expect(press('Shift+ArrowRight')).toEqual([second + 1, third - 1]);
  expect(press('ArrowUp')[0]).toBeLessThan(second);
  // The Hebrew line has nine characters with its space, so the text ends at third + 9.
  expect(press('Ctrl+End')).toEqual([third + 9, third + 9]);
  // What is read from right to left goes on to the left.
  expect(press('Home')).toEqual([third, third]);
  expect(press('ArrowLeft')).toEqual([third + 1, third + 1]);
  // With no letter marked, there is nothing to cut.
  const failed = vi.fn((event: Event) => event.preventDefault());
  // An error in an event handler doesn't reach whoever sent the event; the browser reports it to
  // the window.
  addEventListener('error', failed, { once: true });
  field.dispatchEvent(new KeyboardEvent('keyup', { key: 'x', keyCode: 88, ctrlKey: true, bubbles: true }));
  removeEventListener('error', failed);
  expect(failed).not.toHaveBeenCalled();
});

test('an input method writes the first word of a new text', async () => {
  const disconnect = connectKeys(store);
  await add(ELEMENT_TEXT);
  await settle();
  // Composing can't be imitated by events made in the page, so the browser is told to do it
  // through its DevTools protocol.
  const browser = cdp() as unknown as { send(name: string, values: object): Promise<unknown> };
  // Browsers report key code 229 for a key that an input method handles.
  await browser.send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    key: 'Process',
    windowsVirtualKeyCode: 229,
  });
  for (const text of ['ｎ', 'に', 'にほん'])
    await browser.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  // Ends composing: the chosen word takes the place of the syllables.
  await browser.send('Input.insertText', { text: '日本' });
  // Typing is stored after a pause, so this asks until it is there.
  await vi.waitFor(() => expect(present().objects[0]!.config.text).toBe('日本'));
  expect(object()).toMatchObject({ isEditing: true, text: '日本' });
  disconnect();
});

test('a drag that the design is changed under leaves nothing behind', async () => {
  await add(ELEMENT_SHAPE_SQUARE);
  await drag([2, 50], [102, 50]);
  // Takes the square again and moves it without letting go.
  fire('mousedown', [102, 50]);
  fire('mousemove', [150, 100]);
  fire('mousemove', [180, 120]);
  expect(object().left).toBeGreaterThan(150);
  // The canvas shows the square on its way, but a snapshot still has it where the last finished
  // drag left it.
  expect(CanvasManager.getUserInstance().snapshot().objects[0]).toMatchObject({ left: 100, top: 0 });
  await store.dispatch(undo());
  // The rest of the drag, after its ground was changed by undo, must move nothing and store
  // nothing. Redo below proves the latter, as a new change would have left nothing to redo.
  fire('mousemove', [200, 120]);
  fire('mouseup', [200, 120]);
  await settle();
  expect(object()).toMatchObject({ left: 0, top: 0 });
  expect(present().fabricRep.objects[0]).toMatchObject({ left: 0, top: 0 });
  await store.dispatch(redo());
  expect(object()).toMatchObject({ left: 100, top: 0 });
});

test('a text that is made narrower keeps its first line where it is', async () => {
  await add(ELEMENT_TEXT, 'Keep refrigerated after opening');
  const text = object();
  const { top, height } = text;
  // The middle of the right side, where the handle for the width is.
  const { x, y } = text.getPointByOrigin('right', 'center');
  await drag([x, y], [x - 500, y]);
  expect(text.height).toBeGreaterThan(height);
  // A text that grows around its middle would move up here.
  expect(text.top).toBe(top);
});

test('curved text changes its arc when it is sized, not its letters', async () => {
  const { id } = (await add(ELEMENT_TEXT, 'Round'))!;
  await store.dispatch(updateObjectConfig(id, { multiline: false, curved: true }));
  const text = object() as CurvedText;
  const { scaleX, arcHeight } = text;
  const width = text.getScaledWidth();
  const { x, y } = text.getPointByOrigin('right', 'center');
  fire('mousedown', [x, y]);
  // The arc is shown as long as the mouse is held, and hidden again after.
  expect(text.path!.visible).toBe(true);
  fire('mouseup', [x, y]);
  await drag([x, y], [x + 60, y]);
  expect(text.path!.visible).toBe(false);
  // An unchanged scale means that the letters kept their size; the 60 dots of width come from the
  // arc.
  expect(text.scaleX).toBe(scaleX);
  expect(text.arcHeight).toBeCloseTo(arcHeight);
  expect(text.getScaledWidth() - width).toBeCloseTo(60, 0);
});

test('a selected picture shows without its dots under the pointer', async () => {
  const grey =
    '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90"><rect width="90" height="90" fill="gray"/></svg>';
  await add(ELEMENT_IMAGE, `data:image/svg+xml,${grey}`);
  const colors = async (pointer: Place) => {
    // No button is held, so this goes to the canvas as mere pointing.
    fire('mousemove', pointer, { buttons: 0 });
    await settle();
    const canvas = getUserCanvas();
    // The shift is where the label's middle lies on the canvas.
    const [, , , , x, y] = canvas.viewportTransform;
    const { data } = canvas.getContext().getImageData(x - 20, y - 20, 40, 40);
    // Every fourth value is the red of a pixel, which is enough for greys.
    return new Set(data.filter((_, channel) => channel % 4 === 0));
  };
  // Under the pointer the picture has its own grey, 128 throughout. With the pointer elsewhere, it
  // is made of the dots that print, and none of them has that grey.
  expect(await colors([0, 0])).toEqual(new Set([128]));
  expect(await colors([0, 140])).not.toContain(128);
});
