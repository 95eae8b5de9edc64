/*
 * Opens the design page and drives the one handler through its public methods, then reads the
 * result back from the canvases: their zoom and pan, the places of objects, single pixels. This
 * way the layout, the background and the cutting of continuous labels are tested along with it.
 * The expected numbers rest on a view of 1000 by 700 pixels and a label of 787.5 by 300 dots, with
 * coordinates counted from the label's centre.
 */
import { Rect } from 'fabric';
import { beforeEach, expect, test, vi } from 'vitest';
import { AppStateRecord, CanvasRecord, LabelConfigRecord } from '../../model/records';
import { getUserCanvas } from '../canvases';
import { openDesignPage } from '../testing/designPage';
import { LabelSizeShapeHandler } from './LabelSizeShapeHandler';

let view: LabelSizeShapeHandler;
const label = LabelConfigRecord();

// The handler looks up the canvases and the scrolling element while it is constructed, so the page
// has to be open first.
beforeEach(() => {
  openDesignPage();
  view = LabelSizeShapeHandler.getInstance();
});

/**
 * Fabric counts the outline's width into the bounding box; without a stroke, the box ends exactly
 * where the cut lengths below expect it.
 */
const addBox = (left: number, top: number, height = 20, options = {}): Rect => {
  const box = new Rect({ left, top, width: 20, height, strokeWidth: 0, ...options });
  getUserCanvas().add(box);
  return box;
};

test('the whole label fits into the view, and the toggle goes to its true size and back', () => {
  // The view's width over the label's 787.5 dots plus 400 more that stay free: about 0.842.
  const fit = 1000 / 1187.5;
  view.zoomToPerfectZoom(label);
  const zooms = [getUserCanvas().getZoom()];
  for (let i = 0; i < 2; i++) {
    view.handleZoomToggle(label);
    zooms.push(getUserCanvas().getZoom());
  }
  expect(zooms).toEqual([fit, 1, fit]);
  expect([view.labelDiv.style.overflowX, view.labelDiv.style.overflowY]).toEqual(['hidden', 'hidden']);
});

test('a label that fills the view still does when the view changes its size, any other keeps its zoom', () => {
  view.zoomToPerfectZoom(label);
  view.labelDiv.style.width = '600px';
  // The canvases still have their old width of 1000 here. The zoom matches the fit for that width,
  // so the handler takes the fit for 600 instead.
  view.resizeView(label);
  expect(getUserCanvas().getZoom()).toBe(600 / 1187.5);
  // The fit for 600 pixels is about 0.505, so 0.8 doesn't count as filling the view.
  view.zoomTo(0.8, label);
  view.labelDiv.style.width = '1000px';
  view.resizeView(label);
  expect(getUserCanvas().getZoom()).toBe(0.8);
});

test('zooming stays within its limits and reports each change', () => {
  view.didZoom = vi.fn();
  view.zoomTo(9.95, label);
  view.handleZoomIn(label);
  expect(getUserCanvas().getZoom()).toBe(10);
  view.zoomTo(0.1, label);
  // The steps would lead to 0 and then to -0.05; each is raised to the lower limit.
  for (let i = 0; i < 3; i++) view.handleZoomOut(label);
  expect(getUserCanvas().getZoom()).toBe(0.05);
  // Two calls of zoomTo, one step in and three out: a step that the limit swallows is reported
  // too.
  expect(view.didZoom).toHaveBeenCalledTimes(6);
});

test('the canvases stay as large as the view and show the part of the label that is scrolled to', () => {
  const states = () =>
    [view.bgCanvas, view.animCanvas, view.userCanvas, view.rulerCanvas].map((canvas) =>
      [canvas.width, canvas.height, ...canvas.viewportTransform].join(),
    );
  view.zoomToPerfectZoom(label);
  view.zoomTo(3, label);
  // A single entry in the set means that all four canvases agree. The pan of 500 and 350 puts the
  // label's centre in the middle of the view.
  expect(new Set(states())).toEqual(new Set(['1000,700,3,0,0,3,500,350']));
  const { scrollLeft, scrollTop } = view.getPosition();
  view.setPosition({ scrollLeft: scrollLeft + 300, scrollTop: scrollTop - 50 });
  // Scrolling 300 to the right takes the centre from 500 to 200, and 50 upwards takes it from 350
  // to 400.
  expect(new Set(states())).toEqual(new Set(['1000,700,3,0,0,3,200,400']));
});

test('the canvases have as many dots as the screen, also when the window moves to another one', () => {
  const widths = [1, 2, 1.5].map((dots) => {
    vi.stubGlobal('devicePixelRatio', dots);
    view.resizeView(label);
    // The first number is the size in the page, which must not change; the element's own width
    // counts the screen's dots.
    return [view.userCanvas, view.bgCanvas].map((canvas) => [canvas.width, canvas.getElement().width]);
  });
  vi.unstubAllGlobals();
  expect(widths).toEqual([1000, 2000, 1500].map((width) => Array(2).fill([1000, width])));
});

test.each([
  ['left', 'top', -150, -150],
  ['center', 'center', 0, 0],
  ['right', 'bottom', 150, 150],
])('objects keep their distance from the %s and %s edge when the label grows', (originX, originY, dx, dy) => {
  const anchored = { ...label, widthMeasure: '2', heightMeasure: '1', originX, originY };
  // Sets the starting size while there is no box yet, as this step would shift it too.
  view.resizeLabel(anchored);
  const box = addBox(10, 20);
  view.resizeLabel({ ...anchored, widthMeasure: '3', heightMeasure: '2' });
  // One inch more is 300 dots, so each edge moves 150 away from the centre, and an object held by
  // an edge goes with it.
  expect([box.left, box.top]).toEqual([10 + dx, 20 + dy]);
});

test.each(['left', 'center', 'right'])(
  'objects stay on whole dots of a label of any size (%s)',
  (originX) => {
    const sizes = ['2.625', '2.7', '1.111', '3.333', '2.625'];
    const at = (widthMeasure: string) => ({ ...label, dpi: 203, widthMeasure, originX });
    view.resizeLabel(at('2.625'));
    const box = addBox(10, 20);
    const places = sizes.map((size) => {
      view.resizeLabel(at(size));
      return box.left;
    });
    // At 203 dots per inch, 2.7 inches are 548.1 dots: unrounded shifts would leave the box
    // between dots, and carelessly rounded ones would add up by the time the first size returns.
    expect(places.filter((place) => !Number.isInteger(place))).toEqual([]);
    expect(places.at(-1)).toBe(10);
  },
);

test('a label shows in its own size on a printer of fewer dots', () => {
  view.zoomToPerfectZoom(label);
  // A new shape is inserted at the bottom of the canvas, so it is the first object.
  const shape = () => view.bgCanvas.getObjects()[0]!.getBoundingRect();
  for (const [dpi, width, height] of [
    [300, 787.5, 300],
    [203, 532.875, 203],
  ] as const) {
    view.resizeLabel({ ...label, dpi });
    expect([shape().width, shape().height]).toEqual([expect.closeTo(width, 0), expect.closeTo(height, 0)]);
  }
});

test('a continuous label is cut behind its last visible object', () => {
  const continuous = { ...label, userContinuous: true, marginBottomMeasure: 0.1 };
  addBox(0, 100, 20, { opacity: 0.5 });
  expect(view.sizeThatFitsContinuous(continuous)).toBeUndefined();
  addBox(0, -20);
  // The box ends at 0, the centre: 150 dots above it and a margin of 30 make 180, or 0.6 inches.
  // The half transparent box further down doesn't count.
  expect(view.sizeThatFitsContinuous(continuous)?.heightMeasure).toBe('0.6');
  addBox(0, 90, 30);
  // 120 + 150 + 30 is the present length of 300, so there is nothing to cut.
  expect(view.sizeThatFitsContinuous(continuous)).toBeUndefined();
  // Lying on its side, the box reaches as far down as it is wide.
  addBox(0, 100, 90, { angle: 90 });
  expect(view.sizeThatFitsContinuous({ ...continuous, heightMeasure: '2' })?.heightMeasure).toBe('1.5');
});

/** The colour at a point of the label, from its centre. */
const colorAt = (x: number, y: number): string => {
  // Changes only request a frame; the pixels are read at once, so it has to be drawn now.
  view.bgCanvas.renderAll();
  const [, , , , left, top] = view.bgCanvas.viewportTransform;
  const zoom = view.bgCanvas.getZoom();
  return [...view.bgCanvas.getContext().getImageData(left + x * zoom, top + y * zoom, 1, 1).data].join();
};

test("the label shows in its colour and shape, the user's own shapes included", async () => {
  const canvasRecord = CanvasRecord({ fill: '#ff0000' });
  const showLabel = (changes: object) =>
    view.setAllWithAppState(
      AppStateRecord({
        labelConfig: { ...label, ...changes } as LabelConfigRecord,
        canvasRecord: { ...AppStateRecord().canvasRecord, present: canvasRecord },
      }),
    );
  await showLabel({});
  expect(colorAt(0, 0)).toBe('255,0,0,255');
  const backgroundImage =
    '<svg xmlns="http://www.w3.org/2000/svg" width="10" height="26.25"><rect width="10" height="20"/><rect y="20" width="10" height="6.25"/></svg>';
  await showLabel({ roundPercent: null, backgroundImage });
  // The drawing loads after the promise above has resolved. Scaled by 30 it is 300 wide and 787.5
  // high, so it is turned to lie along the label, and each of the two points falls on another of
  // its rectangles.
  await vi.waitFor(() =>
    expect([colorAt(-390, -145), colorAt(390, 145)]).toEqual(Array(2).fill('255,0,0,255')),
  );
  await showLabel({ roundPercent: null });
  expect(colorAt(0, 0)).toBe('0,0,0,0');
});
