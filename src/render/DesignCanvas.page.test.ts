/*
 * Puts 120 objects on the user canvas, more than the 50 that DesignCanvas draws outright, so that
 * its frames are made of earlier ones. Each test pans, zooms, types, drags or changes objects,
 * waits for a frame and compares the canvas with a picture from toCanvasElement. That picture is
 * drawn on another context, for which _renderObjects takes the library's plain way through all
 * objects. A frame right after a change may differ by less than SHADE; where a test waits for
 * rest, the difference must fall to 0.
 */
import { ActiveSelection, Circle, config, Group, IText, Point, Rect, Shadow } from 'fabric';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getUserCanvas } from './canvases';
import type { DesignCanvas } from './DesignCanvas';
import { openDesignPage } from './testing/designPage';

// A canvas of many objects makes its frames of earlier ones. They must look as if all objects were drawn anew.

const WIDTH = 300;
const HEIGHT = 200;
/** Where the view has cut a slanting edge, its smoothing differs by a shade. */
const SHADE = 64;

let canvas: DesignCanvas;

beforeEach(() => {
  openDesignPage();
  canvas = getUserCanvas();
  canvas.setDimensions({ width: WIDTH, height: HEIGHT });
  // Only objects are compared.
  canvas.set({ skipControlsDrawing: true });
  // The shadow falls 9 below its object and is blurred, so its ink reaches beyond the object's
  // box. A redraw that went by boxes alone would leave traces of it.
  const shadow = new Shadow({ color: 'blue', blur: 4, offsetY: 9 });
  // Twelve columns and ten rows start at -150, -115 and end at 510, 290, so the view of 300 by 200
  // cuts some objects and misses others. Object 52, for one, is a text at 90, 65 with an angle of
  // 3.
  for (let index = 0; index < 120; index++) {
    const place = { left: (index % 12) * 60 - 150, top: Math.floor(index / 12) * 45 - 115, angle: index % 7 };
    const object =
      index % 3 === 0
        ? new Rect({ ...place, width: 50, height: 20, fill: 'teal', shadow })
        : new IText(`Ågf ${index}`, { ...place, fontSize: 19, fontStyle: 'italic' });
    canvas.add(object);
  }
  // Draws all objects now, so that the first frame of a test has a picture to start from.
  canvas.renderAll();
});

// The ratio is global to the library and would carry over into the next test.
afterEach(() => config.configure({ devicePixelRatio: 1 }));

/**
 * Callbacks run in the order of their requests, so a render that was requested before this call is
 * done when the promise resolves.
 */
const nextFrame = () => new Promise(requestAnimationFrame);

const pixelsOf = (picture: HTMLCanvasElement): Uint8ClampedArray => {
  // Without white paper, bare canvas would read as zeros, the same as black in the colour
  // channels. The picture is drawn unscaled: at a ratio of 1.25 it has 375 by 250 pixels, of which
  // the upper left 300 by 200 are compared.
  const paper = new OffscreenCanvas(WIDTH, HEIGHT).getContext('2d')!;
  paper.fillStyle = 'white';
  paper.fillRect(0, 0, WIDTH, HEIGHT);
  paper.drawImage(picture, 0, 0);
  return paper.getImageData(0, 0, WIDTH, HEIGHT).data;
};

const shown = () => pixelsOf(canvas.getElement());

/**
 * The largest difference of a single channel, not a mean: one wrong pixel among 60,000 is enough
 * to fail.
 */
const difference = (one: Uint8ClampedArray, other: Uint8ClampedArray): number =>
  one.reduce((most, value, index) => Math.max(most, Math.abs(value - other[index]!)), 0);

/** A picture that is taken of the canvas shows each object as it is. */
const differenceToAllDrawn = (): number =>
  difference(shown(), pixelsOf(canvas.toCanvasElement(config.devicePixelRatio)));

test.each([
  { way: 'down', places: [[0, 3]] },
  { way: 'up and to the side', places: [[-41, -70]] },
  {
    way: 'on and on',
    places: [
      [10, 20],
      [20, 33],
      [90, 12],
      [0, 0],
    ],
  },
  { way: 'further than the view', places: [[350, 20]] },
])('Scrolled $way, the view is whole', async ({ places }) => {
  // Places are absolute, not steps. A pan to 350 leaves nothing of a view 300 wide that could be
  // used again.
  for (const [x, y] of places) {
    canvas.absolutePan(new Point(x!, y!));
    // With a frame for each place, the next one builds on a picture that was itself moved, so
    // errors would add up.
    await nextFrame();
  }
  expect(differenceToAllDrawn()).toBeLessThan(SHADE);
});

test.each([
  { zoom: 0.6, ratio: 1 },
  { zoom: 1.3, ratio: 1 },
  { zoom: 1.3, ratio: 1.25 },
])(
  'Zoomed to $zoom, with $ratio pixels for each of ours, the view is nearly right, and soon sharp for good',
  async ({ zoom, ratio }) => {
    // The ratio has to be set first, because setDimensions gives the element its number of pixels
    // by it.
    config.configure({ devicePixelRatio: ratio });
    canvas.setDimensions({ width: WIDTH, height: HEIGHT });
    canvas.renderAll();
    canvas.setZoom(zoom);
    await nextFrame();
    const rough = shown();
    const isSharp = vi.fn();
    // Listens only after the rough frame, so the first call is the redraw that drawMany has put
    // off by REST_MS.
    canvas.on('after:render', isSharp);
    await vi.waitFor(() => expect(isSharp).toHaveBeenCalled());
    const sharp = shown();
    // Twenty frames last far longer than REST_MS at usual screen rates, so a redraw that kept
    // setting off another would be counted. The count is checked before differenceToAllDrawn,
    // whose own rendering fires the event too.
    for (let frame = 0; frame < 20; frame++) await nextFrame();
    expect(isSharp).toHaveBeenCalledOnce();
    expect(differenceToAllDrawn()).toBeLessThan(SHADE);
    const dark = (picture: Uint8ClampedArray) => picture.filter((value) => value < 128).length;
    // Zero digits allow a ratio between 0.5 and 1.5: the rough picture may be blurred but must
    // have about as much ink.
    expect(dark(rough) / dark(sharp)).toBeCloseTo(1, 0);
  },
);

test('A text among many shows each letter at once, and nothing else changes', async () => {
  const text = canvas.getObjects()[52] as IText;
  canvas.setActiveObject(text);
  text.enterEditing();
  await nextFrame();
  const type = async (letters: string) => {
    // The library takes typed text from its hidden textarea, which exists once editing has begun.
    text.hiddenTextarea!.value += letters;
    text.hiddenTextarea!.dispatchEvent(new Event('input'));
    await nextFrame();
  };
  await type(' and more');
  const short = shown();
  expect(differenceToAllDrawn()).toBeLessThan(SHADE);
  await type('.');
  await type(' MMM');
  // Shows that the letters arrived at all; if typing did nothing, the comparisons with the full
  // drawing would still pass.
  expect(difference(short, shown())).toBeGreaterThan(SHADE);
  expect(differenceToAllDrawn()).toBeLessThan(SHADE);
});

test('What has changed meanwhile shows in the next frame', async () => {
  canvas.absolutePan(new Point(5, 5));
  canvas.getObjects()[52]!.set({ fill: 'red', width: 90 });
  canvas.requestRenderAll();
  // Both pans and the change fall into one frame, which must move the old picture by 6 in all and
  // also redraw the object.
  canvas.absolutePan(new Point(6, 6));
  await nextFrame();
  expect(differenceToAllDrawn()).toBeLessThan(SHADE);
});

test.each([
  { count: 1, zoom: 1 },
  { count: 100, zoom: 1 },
  { count: 100, zoom: 3 },
])('$count dragged at a zoom of $zoom show in each frame where they are', async ({ count, zoom }) => {
  canvas.setZoom(zoom);
  const objects = canvas.getObjects().slice(0, count);
  canvas.setActiveObject(count > 1 ? new ActiveSelection(objects, { canvas }) : objects[0]!);
  const { left, top } = canvas.upperCanvasEl.getBoundingClientRect();
  const start = objects[0]!.getCenterPoint().scalarMultiply(zoom);
  // Brings the middle of the first object to 50, 50 in the view, where the mouse goes down.
  // Rounding keeps the pan to whole pixels.
  canvas.absolutePan(new Point(Math.round(start.x - 50), Math.round(start.y - 50)));
  await vi.waitFor(() => expect(differenceToAllDrawn()).toBe(0));
  // Once the button is down, the library listens for moves and the release on the document.
  const fire = (type: string, way: number) =>
    (type === 'mousedown' ? canvas.upperCanvasEl : document).dispatchEvent(
      new MouseEvent(type, { clientX: left + 50 + way, clientY: top + 50 + way / 2, bubbles: true }),
    );
  fire('mousedown', 0);
  for (const way of [10, 60, 190]) {
    fire('mousemove', way);
    await nextFrame();
    expect(differenceToAllDrawn(), `${way} pixels`).toBeLessThan(SHADE);
  }
  fire('mouseup', 190);
  // drawAnew does nothing during a drag, so a frame after it has to start the wait for rest again.
  canvas.requestRenderAll();
  // Design units times zoom are screen pixels: at a zoom of 3, the 190 pixels are about 63 units.
  expect(objects[0]!.getCenterPoint().scalarMultiply(zoom).x - start.x).toBeCloseTo(190, 0);
  await vi.waitFor(() => expect(differenceToAllDrawn()).toBe(0));
});

test('Whatever changes, the view is nearly right in the next frame, and exact when the hand rests', async () => {
  const box = { left: -60, top: -20, originX: 'center', originY: 'center' } as const;
  const clip = new Circle({ radius: 12, originX: 'center', originY: 'center' });
  canvas.insertAt(30, new Group([new Rect({ ...box, width: 40, height: 30, fill: 'red' }), new IText('Gr')]));
  // Being translucent, it would come out too dark if it were drawn over its own earlier image.
  canvas.insertAt(60, new Rect({ ...box, width: 60, height: 40, fill: 'orange', opacity: 0.4, angle: 30 }));
  canvas.insertAt(90, new Rect({ ...box, left: 20, width: 50, height: 50, fill: 'green', clipPath: clip }));
  await nextFrame();
  // Looks the index up when a step runs, since steps shift it. The orange box starts at 60, falls
  // to 58 when 54 and 55 go, and is at 59 once the black one lies at the bottom, so the last step
  // hides it.
  const at = (index: number) => canvas.getObjects()[index]!;
  const select = (from: number, to: number) => {
    const objects = canvas.getObjects().slice(from, to);
    canvas.discardActiveObject();
    canvas.setActiveObject(new ActiveSelection(objects, { canvas }));
  };
  const changes: (() => void)[] = [
    () => at(60).set({ left: 30, angle: 70 }),
    () => select(20, 70),
    () => canvas.getActiveObject()!.set({ left: 17, top: 11 }),
    () => canvas.setZoom(1.4),
    () => canvas.getActiveObject()!.set({ angle: 12 }),
    () => canvas.discardActiveObject(),
    () => (at(30) as Group).item(0).set({ fill: 'blue' }),
    () => canvas.absolutePan(new Point(-130, -75)),
    () => at(90).set({ opacity: 0.5 }),
    () => canvas.remove(at(54), at(55)),
    () => canvas.setZoom(0.7),
    () => canvas.add(new Rect({ ...box, width: 250, height: 60, fill: 'black' })),
    () => canvas.moveObjectTo(canvas.getObjects().at(-1)!, 0),
    () => at(59).set({ visible: false }),
  ];
  for (const [step, change] of changes.entries()) {
    const zoom = canvas.getZoom();
    change();
    canvas.requestRenderAll();
    await nextFrame();
    // After a zoom the first frame is only a scaled picture, so just the final one is checked.
    // Waiting for 0 also lets each step start from a sharp view.
    if (canvas.getZoom() === zoom) expect(differenceToAllDrawn(), `step ${step}`).toBeLessThan(SHADE);
    await vi.waitFor(() => expect(differenceToAllDrawn(), `step ${step}`).toBe(0));
  }
});
