/*
 * Draws small labels through the print path and looks at single dots of what comes out. The design
 * helper puts objects on the user canvas and builds the records that go with them; drawn hands
 * this state to a PrintCanvas, fills in the label's content, takes the picture and gives back its
 * treated pixels. Tests that need another resolution, the check before printing or the vectors of
 * labelSvg work with the PrintCanvas directly. Objects are placed around the middle of the label,
 * while dots count from its upper left corner, so expected places differ by half the label.
 */
import { config, type FabricObject, Rect } from 'fabric';
import { beforeEach, expect, test } from 'vitest';
import type { Values } from '../lib/values';
import {
  COLOR_MODE,
  COLOR_MODE_FULL,
  ELEMENT_IMAGE,
  ELEMENT_SHAPE_SQUARE,
  MOCK_MODE,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
  USE_PRINTER_ORIENTATION,
} from '../model/constants';
import { appStateWithCanvas } from '../model/designFile';
import { type AppStateRecord, CanvasObjectRecord, LabelConfigRecord } from '../model/records';
import { BarcodeHandler } from '../render/barcodes/BarcodeHandler';
import { getUserCanvas } from '../render/canvases';
import { base64OfText } from '../render/images/base64';
import { Picture } from '../render/images/Picture';
import { designState, openDesignPage } from '../render/testing/designPage';
import { labelContent } from '../variables/valueMap';
import { pixelsOf } from './drawnPicture';
import { labelSvg } from './labelSvg';
import { PrintCanvas } from './PrintCanvas';
import { shownDesign } from './shownDesign';
import { isTurned, labelBackground, treatmentFor, treatPicture } from './treatment';

/**
 * Paper is white without any alpha, so ink can be told from it by the red byte as well as by the
 * alpha.
 */
const INK = [0, 0, 0, 255];
const PAPER = [255, 255, 255, 0];

beforeEach(openDesignPage);

/** A design on a label of 40 x 20 dots. */
const design = (objects: readonly FabricObject[], label: Values = {}, fill = 'Yellow'): AppStateRecord => {
  getUserCanvas().add(...objects);
  const records = objects.map((object, i) => {
    // The uuid of the object and the id of its record must be the same, as this joins the two.
    object.uuid = `o${i}`;
    const { fill, stroke } = object;
    const strokeKey = stroke ? 'INK_COLOR' : 'none';
    const config = { fill, fillKey: 'INK_COLOR', stroke, strokeKey };
    const type = object instanceof Picture ? ELEMENT_IMAGE : ELEMENT_SHAPE_SQUARE;
    return CanvasObjectRecord({ id: `o${i}`, type, config });
  });
  // 2 x 1 inches at 20 dpi give 40 x 20 dots. What a test passes as label comes last and wins over
  // these sizes.
  const labelConfig = LabelConfigRecord({ dpi: 20, widthMeasure: '2', heightMeasure: '1', ...label });
  const state = designState(records, {}, { labelConfig });
  return appStateWithCanvas(state, { ...state.canvasRecord.present, fill, ink: '#FF0000' });
};

/**
 * Left -20 and top -10 are the upper left corner of the label, so such a box covers dots 0 to 4
 * both ways; left 0 puts it at dots 20 to 24 across. Without a stroke it has exactly 5 x 5 = 25
 * dots, which several tests count.
 */
const box = (left: number, more: object = {}) =>
  new Rect({ left, top: -10, width: 5, height: 5, fill: '#FF0000', strokeWidth: 0, ...more });

const drawn = async (state: AppStateRecord): Promise<ImageData> => {
  const canvas = await PrintCanvas.ofDesign(shownDesign(state));
  await canvas.draw(await labelContent(canvas.state));
  const picture = await canvas.picture();
  // The next label is drawn on the same element.
  void canvas.dispose();
  return treatPicture(await pixelsOf(picture), treatmentFor(state.labelConfig, 'P'));
};

/**
 * Four bytes make a dot, row after row: dot 2, 8 of a picture 40 wide starts at byte (8 * 40 + 2)
 * * 4 = 1288.
 */
const dot = ({ data, width }: ImageData, x: number, y: number) => [
  ...data.slice((y * width + x) * 4, (y * width + x) * 4 + 4),
];

test('one colour prints the ink black and the hidden not at all, and the design keeps its looks', async () => {
  const state = design([box(-20), box(0, { hideOnPrint: true, opacity: 0.5 })]);
  // The zoom belongs to the window. If it got into the print, the box would shrink and miss the
  // dots looked at below.
  getUserCanvas().setZoom(0.3);
  const picture = await drawn(state);
  expect([picture.width, picture.height]).toEqual([40, 20]);
  // The hidden box would lie around 22, 2. The last dot is below the first box, whose rows end at
  // 4, so ink there would mean a wrong size or place.
  expect([dot(picture, 2, 2), dot(picture, 22, 2), dot(picture, 2, 8)]).toEqual([INK, PAPER, PAPER]);
  // Black ink and hiding must stay with the print: on the canvas of the user the boxes are still
  // red, visible and of their own opacity.
  expect(getUserCanvas().getObjects()).toMatchObject([
    { fill: '#FF0000', opacity: 1, visible: true },
    { fill: '#FF0000', opacity: 0.5, visible: true },
  ]);
  expect(getUserCanvas().getZoom()).toBe(0.3);
});

// Dot 2, 2 is the middle of the box and is followed through each setting. Half a turn takes it to
// 39 - 2 and 19 - 2; a turn to the right takes it to 19 - 2 across and 2 down; a lead-in of two
// rows moves it from row 2 to row 4 and makes the label 22 high.
test.each<[string, Values, [number, number], [number, number]]>([
  ['as it lies', {}, [40, 20], [2, 2]],
  ['upside down', { rotate180: true }, [40, 20], [37, 17]],
  ['turned to the right', { rotate: true }, [20, 40], [17, 2]],
  [
    'after a blank lead-in',
    { userContinuous: true, autosizeOnPrint: false, marginTopMultiplier: 0.1 },
    [40, 22],
    [2, 4],
  ],
])('a label prints %s', async (_, label, [width, height], [x, y]) => {
  const picture = await drawn(design([box(-20)], label));
  expect([picture.width, picture.height]).toEqual([width, height]);
  expect(dot(picture, x, y)).toEqual(INK);
  // The first byte of a dot is its red, 0 in ink and 255 in paper, so this counts black dots. A
  // turn may neither lose nor blur one of the 25.
  expect(picture.data.filter((byte, at) => at % 4 === 0 && byte === 0)).toHaveLength(25);
});

// The origin here is a setting of the label, not of the box. The length shrinks from 20 dots to
// the 5 of the box and the width stays 40. With rotate it is the side of 40 that shrinks, so the
// turned picture has 20 x 5.
test.each([
  [{ originY: 'top' }, [40, 5]],
  [{ originY: 'center' }, [40, 5]],
  [{ originY: 'bottom' }, [40, 5]],
  [{ originX: 'right', rotate: true }, [20, 5]],
])('a continuous label ends behind its last object, held by %j', async (label, size) => {
  const { width, height, data } = await drawn(design([box(-20)], { userContinuous: true, ...label }));
  expect([width, height]).toEqual(size);
  expect(data.filter((byte, at) => at % 4 === 0 && byte === 0)).toHaveLength(25);
});

// Metric sizes are millimetres, 25.4 to the inch: 50 mm at 203 dpi are 399.6 dots and become 400.
// The others are inches: 2.625 at 203 dpi are 532.875 and become 533, and the 787.5 at 300 dpi go
// up to 788.
test.each([
  [203, true, '101.6', '152.4', [812, 1218]],
  [300, true, '101.6', '152.4', [1200, 1800]],
  [600, true, '50.8', '25.4', [1200, 600]],
  [203, true, '50', '30', [400, 240]],
  [203, false, '2.625', '1', [533, 203]],
  [300, false, '2.625', '0.28', [788, 84]],
  [600, false, '1.1', '0.57', [660, 342]],
])('at %d dpi (metric: %s) %s x %s has %j dots', async (dpi, metric, widthMeasure, heightMeasure, dots) => {
  const { width, height } = await drawn(design([], { dpi, metric, widthMeasure, heightMeasure }));
  expect([width, height]).toEqual(dots);
});

test('at half the resolution a label keeps its size, and a thin line its dot', async () => {
  const frame = box(0, { width: 11, height: 11, fill: null, stroke: '#000000', strokeWidth: 1 });
  const state = design([box(-20, { width: 10, height: 10 }), frame]);
  // The design stays at 20 dpi and only the label of this print says 10, so 40 x 20 dots become 20
  // x 10.
  const label = { ...state.labelConfig, dpi: 10 };
  const canvas = await PrintCanvas.ofDesign(shownDesign(state), { label });
  await canvas.draw(await labelContent(canvas.state));
  const picture = treatPicture(await pixelsOf(await canvas.picture()), treatmentFor(label, 'P'));
  const rows = Array.from({ length: picture.height }, (_, y) =>
    Array.from({ length: picture.width }, (_, x) => (dot(picture, x, y)[3] ? '#' : '.')).join(''),
  );
  // The box of 10 dots fills 5. The line of the frame would be half a dot wide now, yet each side
  // must show as one whole dot, without gaps and without a second, paler one beside it.
  expect(rows).toEqual([
    '#####.....#######...',
    ...Array(4).fill('#####.....#.....#...'),
    '..........#.....#...',
    '..........#######...',
    ...Array(3).fill('....................'),
  ]);
});

test('a barcode finer than the dots of the printer fails in words, unless it is hidden', async () => {
  const context = { uuid: 'code', canvas: getUserCanvas(), state: design([]) };
  const { barcodeRecord, image } = await BarcodeHandler.getInstance().newBarcode(context, 'BARCODE_CODE128');
  const state = designState([barcodeRecord], {}, { labelConfig: LabelConfigRecord({ dpi: 600 }) });
  // check judges what draw has put on the canvas, so drawing comes first. Each call makes a new
  // PrintCanvas, or the second one would not notice the changed flag.
  const check = async () => {
    const canvas = await PrintCanvas.ofDesign(shownDesign(state), {
      label: { ...state.labelConfig, dpi: 203 },
    });
    await canvas.draw(await labelContent(canvas.state));
    canvas.check({ isSeen: true, takesTexts: false });
  };
  await expect(check()).rejects.toThrow(
    'The barcode (Code 128) is too fine for a printer of 203 dots per inch. Please make it larger.',
  );
  // The state is not built again: the flag is set on the object alone, and shownDesign has to
  // carry it into the print.
  image.hideOnPrint = true;
  await check();
});

test('a label prints the same dots whatever the screen has', async () => {
  config.configure({ devicePixelRatio: 2 });
  // The ratio is a setting of the whole fabric library, so it is put back even when drawing fails;
  // later tests would run with 2 otherwise. A print that followed it would have 80 x 40 dots.
  const picture = await drawn(design([box(-20)])).finally(() => config.configure({ devicePixelRatio: 1 }));
  expect([picture.width, picture.height]).toEqual([40, 20]);
  expect(picture.data.filter((byte, at) => at % 4 === 0 && byte === 0)).toHaveLength(25);
});

test('the printer behind the preview may turn the label itself', () => {
  const printerConfig = { [MOCK_TARGET_PRINTER]: 'Office', [USE_PRINTER_ORIENTATION]: true };
  const label = LabelConfigRecord({ rotate: true, printerConfig });
  // With the orientation left to the target printer, the preview gets the label unturned although
  // rotate is set. For usb the same label is turned, and for the preview too once it shows sheets.
  expect([isTurned(label, 'MockImage'), isTurned(label, 'usb')]).toEqual([false, true]);
  const onSheets = { ...label, printerConfig: { ...printerConfig, [MOCK_MODE]: MOCK_MODE_SHEET } };
  expect(isTurned(onSheets, 'MockImage')).toBe(true);
});

test('vectors hold what prints, turned and on the colour of the label', async () => {
  const drawing =
    '<svg xmlns="http://www.w3.org/2000/svg" width="8" height="6"><text>Größe 5 µm</text></svg>';
  const image = await Picture.fromURL(`data:image/svg+xml;base64,${base64OfText(drawing)}`);
  image.set({ left: -10, top: 0 });
  const printerConfig = { [COLOR_MODE]: COLOR_MODE_FULL };
  const label = { printerConfig, fullSVG: true, printLabelBackground: true, rotate: true };
  const objects = [box(-20), box(0, { fill: 'Blue', hideOnPrint: true }), image];
  const state = design(objects, label, 'rgba(255, 255, 0, 0.5)');
  const canvas = await PrintCanvas.ofDesign(shownDesign(state));
  const { labelConfig } = state;
  const { svg, width, height } = labelSvg(canvas, {
    label: labelConfig,
    centre: canvas.centreOn(labelConfig),
    background: labelBackground(labelConfig, state.canvasRecord.present),
    quarterTurn: true,
  });
  expect([width, height]).toEqual([20, 40]);

  document.body.innerHTML = svg;
  const [outer, inner] = document.querySelectorAll('svg');
  expect(outer!.getAttribute('viewBox')).toBe('0 0 20 40');
  // A quarter turn alone would swing the label out to the left of the view. Moving it by its
  // height of 20 brings it back, and its corner 0, 0 ends up at 20, 0.
  expect(outer!.firstElementChild!.getAttribute('transform')).toBe('translate(20, 0) rotate(90)');
  // The centre lies at 20, 10 on the label, so the view begins at -20, -10 and the objects keep
  // their coordinates.
  expect(inner!.getAttribute('viewBox')).toBe('-20 -10 40 20');
  // The colour of the label lies there once, and nothing else comes with it.
  const ground = [...inner!.children].filter(({ tagName }) => tagName === 'rect');
  // Objects are exported inside groups of their own, so a rect directly below the svg is the
  // ground. Its colour has no spaces because fabric writes it anew from the parsed numbers.
  expect(ground.map((rect) => rect.getAttribute('fill'))).toEqual(['rgba(255,255,0,0.5)']);
  expect(svg.toLowerCase()).not.toContain('blue');
  const pictures = [...document.querySelectorAll('image')].map((picture) =>
    picture.getAttribute('xlink:href'),
  );
  // The picture goes out as the SVG it came from, not as pixels, so it stays sharp at any size.
  expect(pictures).toEqual([expect.stringContaining('data:image/svg+xml;base64,')]);
});

test('a label of more dots than can be drawn says so', async () => {
  const canvas = await PrintCanvas.ofDesign(shownDesign(design([], { dpi: 100_000 })));
  await expect(canvas.picture()).rejects.toThrow('a label of 200000 x 100000 dots');
});

test('a text in place of the label colour or of a number gets into no drawing', async () => {
  // Pasted as it is, the quote would end the fill attribute and the rest would bring an image
  // element along. groundOf writes only the colour that fabric parses from the text.
  const background = 'red"/><image href="/etc/passwd"/><rect fill="';
  const image = await Picture.fromURL(
    `data:image/svg+xml;base64,${base64OfText('<svg xmlns="http://www.w3.org/2000/svg"/>')}`,
  );
  for (const place of ['cropX', 'cropY', 'width', 'height']) image.set(place, background);
  const state = design([image], { printerConfig: { [COLOR_MODE]: COLOR_MODE_FULL } });
  const canvas = await PrintCanvas.ofDesign(shownDesign(state));
  const { svg } = labelSvg(canvas, {
    label: state.labelConfig,
    centre: { x: 0, y: 0 },
    background,
    quarterTurn: false,
  });
  expect(svg).not.toContain('passwd');
});
