/*
 * Builds small designs on the user's canvas, prints them through PrintCanvas with another value
 * for their variable, and checks which message, if any, comes back. The builders for texts, boxes,
 * rules and pictures each put an object on that shared canvas and return the record that names it
 * by the same id, so both have to go into one design. `refusal` renders that design, draws the
 * label and has `checkCovered` compare it with the value shown or saved before. The last test does
 * without a changed value and looks at missing fonts instead.
 */
import { type FabricObject, Line, Rect } from 'fabric';
import { beforeEach, expect, test, vi } from 'vitest';
import type { Values } from '../lib/values';
import { DEFAULT_FONT_ID, ELEMENT_IMAGE, ELEMENT_SHAPE_LINE, ELEMENT_SHAPE_SQUARE } from '../model/constants';
import { appStateWithCanvas } from '../model/designFile';
import { type AppStateRecord, CanvasObjectRecord, LabelConfigRecord } from '../model/records';
import { BarcodeHandler } from '../render/barcodes/BarcodeHandler';
import { getUserCanvas } from '../render/canvases';
import { Picture } from '../render/images/Picture';
import { renderStateToCanvas } from '../render/renderStateToCanvas';
import { designState, openDesignPage, testFonts } from '../render/testing/designPage';
import { changeTextType } from '../render/text/changeTextType';
import { newText } from '../render/text/newText';
import { PrintCanvas } from './PrintCanvas';
import { shownDesign } from './shownDesign';

// Paths stand for themselves as file addresses here; the rest of the module stays real.
vi.mock('../desktop/window/files', async (original) => ({
  ...(await original<object>()),
  fileUrl: (path: string) => path,
}));

beforeEach(openDesignPage);

const LONG = 'Wheat flour, sugar, butter, eggs, almonds, salt';

/** A text of 20 dots' height in a box of 160, at a place on a label of 200 x 100 dots around its middle. */
const text = (content: string, top: number, { left = -90, multiline = true, ...look }: Values = {}) => {
  const canvas = getUserCanvas();
  // The id comes from content and place, so two texts of one design must differ in at least one of
  // them, like the two "Sale" at -40 and -39.
  const uuid = `${content} at ${top}`;
  const context = { uuid, canvas, state: designState([]) };
  const record = newText(context, DEFAULT_FONT_ID, content, {
    left,
    top,
    scaleX: 0.5,
    scaleY: 0.5,
    width: 320,
  });
  // The box is 320 x 0.5 = 160 dots wide and reaches from -90 to 70, where a multiline text wraps.
  const config = { ...record.config, multiline };
  if (!multiline) changeTextType(uuid, canvas, config);
  // Looked up only after the type may have changed, so that the look lands on the object that now
  // has this id. The look is not in the returned record.
  canvas.getObjectByUUID(uuid)!.set(look);
  return { ...record, config };
};

const shape = (object: FabricObject, type = ELEMENT_SHAPE_SQUARE) => {
  // Type and place make the id: two shapes of one type at the same place would share it.
  object.uuid = `${type} ${object.left} ${object.top}`;
  getUserCanvas().add(object);
  // A null colour is recorded as 'none': a plain box gives '#000000' and 'none', a frame 'none'
  // and '#000000'.
  const [fillKey, strokeKey] = [object.fill ?? 'none', object.stroke ?? 'none'];
  return CanvasObjectRecord({ id: object.uuid, type, config: { fillKey, strokeKey } });
};

const box = (top: number, height: number, look: object = {}) =>
  shape(new Rect({ left: -95, top, width: 190, height, strokeWidth: 0, fill: '#000000', ...look }));
/**
 * Spread over the defaults of `box`, this takes the filling away and leaves an outline of 2 dots,
 * so a text inside touches nothing until it reaches the edge.
 */
const FRAME = { fill: null, stroke: '#000000', strokeWidth: 2 };
const rule = (top: number) =>
  shape(new Line([-90, top, 90, top], { stroke: '#000000', strokeWidth: 2 }), ELEMENT_SHAPE_LINE);

/** Black in its lower half. */
const picture = (top: number) => {
  // The upper 30 rows stay transparent. With its top at -45 the picture reaches to 15, so a text
  // at -40 starts on it; with its top at -20 it begins below the first line of that text, and its
  // black at 10.
  const element = document.createElement('canvas');
  Object.assign(element, { width: 190, height: 60 });
  element.getContext('2d')!.fillRect(0, 30, 190, 30);
  return shape(new Picture(element, { left: -95, top }), ELEMENT_IMAGE);
};

const withValue = (state: AppStateRecord, value: string): AppStateRecord => {
  const { present } = state.canvasRecord;
  const variables = present.variables.map((variable) => ({ ...variable, value }));
  return appStateWithCanvas(state, { ...present, variables });
};

/** What is said of a label with another value than the design shows. */
const refusal = async (
  objects: readonly CanvasObjectRecord[],
  { shown = 'Cake', printed = LONG, saved }: Partial<Record<'shown' | 'printed' | 'saved', string>> = {},
): Promise<string | null> => {
  // 2 by 1 at 100 dpi makes the 200 x 100 dots that all places here count on: -100 to 100 across
  // and -50 to 50 down.
  const labelConfig = LabelConfigRecord({ dpi: 100, widthMeasure: '2', heightMeasure: '1' });
  const design = designState(objects, { V: shown }, { labelConfig });
  await renderStateToCanvas(design, getUserCanvas());
  const canvas = await PrintCanvas.ofDesign(shownDesign(design));
  const label = withValue(canvas.state, printed);
  await canvas.draw(label);
  const before = canvas.toDataURL();
  // The second argument supplies the state to compare with. `??` lets a blank `saved` count: in
  // the case of the text typed over a moment ago, LONG is shown and printed alike, and only the
  // blank saved value makes it a change.
  const answer = await canvas
    .checkCovered(label, () => withValue(canvas.state, saved ?? shown))
    .then(
      () => null,
      (error: Error) => error.message,
    );
  // What was looked at for the answer is not what prints.
  expect(canvas.toDataURL()).toBe(before);
  void canvas.dispose();
  return answer;
};

// The objects come from functions because the table is built when the module loads, before
// `beforeEach` has opened the page whose canvas the builders need.
test.each<[string, () => CanvasObjectRecord[], string, Parameters<typeof refusal>[1]?]>([
  ['the date below', () => [text('{V}', -40), text('Best before 5 May', -15)], 'text "Best before 5 May"'],
  [
    'the text beside',
    () => [text('{V}', -40, { multiline: false }), text('5 mg', -40, { left: 30 })],
    'text "5 mg"',
  ],
  ['a text above it', () => [text('Dose', -45), text('{V}', 5, { originY: 'bottom' })], 'text "Dose"'],
  ['the end of its frame', () => [text('{V}', -40), box(-45, 30, FRAME)], 'square'],
  [
    'a text on a curve',
    () => {
      // The object on the canvas and the record must both become curved, so the same config goes
      // to `changeTextType` and into the returned record.
      const record = text('Alder and Finch', 0, { left: -70 });
      const config = { ...record.config, multiline: false, curved: true };
      changeTextType(record.id, getUserCanvas(), config);
      return [text('{V}', -40), { ...record, config }];
    },
    'text "Alder and Finch"',
  ],
  ['a rule', () => [text('{V}', -40), rule(-5)], 'line'],
  ['a black picture', () => [text('{V}', -40), picture(-45 + 25)], 'image'],
  ['a black bar', () => [box(-15, 20), text('{V}', -40)], 'square'],
  [
    'what it was typed over a moment ago',
    () => [text('{V}', -40), text('Dose', -15)],
    'text "Dose"',
    { shown: LONG, saved: '' },
  ],
])(
  'a text that is longer than the design shows it and covers %s is told',
  async (_, objects, covered, values) => {
    // The message quotes the first 40 of the 47 characters of LONG, then an ellipsis.
    expect(await refusal(objects(), values)).toBe(
      `The text "Wheat flour, sugar, butter, eggs, almond…" covers the ${covered}.`,
    );
  },
);

// Counterparts of the cases above, often with one thing changed: the bar at -15 is a light tint
// instead of black, or LONG was already shown, so that nothing new is covered. For 'gyj' the
// second text starts at -24, 4 dots inside the first line's height of 20, which is still no
// covering.
test.each<[string, () => CanvasObjectRecord[], Parameters<typeof refusal>[1]?]>([
  ['in a black box', () => [box(-45, 90), text('{V}', -40)]],
  ['out of a black box', () => [box(-45, 25), text('{V}', -40)]],
  ['in a frame', () => [text('{V}', -40), box(-45, 90, FRAME)]],
  ['on a picture', () => [picture(-45), text('{V}', -40)]],
  ['on a picture, blank before', () => [picture(-45), text('{V}', -40)], { shown: '' }],
  ['on a tint', () => [box(-15, 20, { fill: '#FFFFC0' }), text('{V}', -40)]],
  ['over a large word behind it', () => [text('DRAFT', -45, { scaleX: 2, scaleY: 2 }), text('{V}', -40)]],
  ['over a text that stays away', () => [text('{V}', -40), text('Dose', -15, { hideOnPrint: true })]],
  [
    'blank, in a box that reaches over another text',
    () => [text('{V}', -40), text('5 mg', -40, { left: 30 })],
    { printed: '' },
  ],
  [
    'in lines that were blank before',
    () => [text('{V}\n{V}\n{V}', -40), text('________', 0)],
    { shown: '', printed: 'Cake' },
  ],
  ['beside others', () => [text('{V}', -40), text('Dose', 5)], { printed: 'Wheat flour, sugar, butter' }],
  ['in lines that are close', () => [text('{V}', -40), text('Dose', -24)], { printed: 'gyj' }],
  ['over what it lay on before', () => [text('{V}', -40), text('Dose', -15)], { shown: LONG }],
])('a long text prints without a word %s', async (_, objects, values) => {
  expect(await refusal(objects(), values)).toBeNull();
});

test('a white text that grows out of its black box is told, as nobody could read its end', async () => {
  const white = (shown: string, height: number) => {
    // One test calls this three times, and box and text get the same ids each time: without
    // clearing, the objects of the last call would still be there.
    getUserCanvas().clear();
    const ground = box(-45, height);
    const name = text('{V}', -40, { fill: '#FFFFFF' });
    return refusal([ground, { ...name, config: { ...name.config, fillKey: 'LABEL_COLOR' } }], { shown });
  };
  // The box of 25 ends at -20, about where the first line does, so the further lines of LONG fall
  // on the bare label. The box of 90 reaches to 45 and holds them all.
  expect(await white('Cake', 25)).toMatch('runs out of the dark ground');
  expect(await white('Cake', 90)).toBeNull();
  // Where it was so before, the user has seen it.
  expect(await white(LONG, 25)).toBeNull();
});

test('a QR code that grows under a black bar is told, one that stands as it was drawn is not', async () => {
  const context = { uuid: 'code', canvas: getUserCanvas(), state: designState([]) };
  const { barcodeRecord } = await BarcodeHandler.getInstance().newBarcode(context, 'BARCODE_QRCODE');
  const code = { ...barcodeRecord, config: { ...barcodeRecord.config, error: '', scale: 1, text: '{V}' } };
  // Held at its top edge, the code can only grow downwards and to both sides: from -45 it has 45
  // dots before it meets the bar at 0.
  getUserCanvas().getObjectByUUID('code')!.set({ left: 0, top: -45, originX: 'center', originY: 'top' });
  const bar = box(0, 20);
  expect(await refusal([code, bar], { printed: 'Tart' })).toBeNull();
  // Tart has as many letters as the Cake that is shown, so the code keeps its size. LONG five
  // times is 235 characters, which take a code with many more modules.
  expect(await refusal([code, bar], { printed: LONG.repeat(5) })).toBe(
    'The barcode (QR Code) covers the square.',
  );
});

/**
 * Only the record names the missing font; the object was made with the default one. Messages write
 * such a name in words, HouseSans as House Sans.
 */
const missing = (font: string, record: CanvasObjectRecord) => ({
  ...record,
  config: { ...record.config, fontId: `${font}-Regular-${font}-400-5-` },
});

// The last column is what an unattended print answers. A missing font alone is no reason to
// refuse: the text must also cover another, be cut off or have been a barcode. Two equal texts one
// dot apart count as a shadow, not as a covering.
test.each<[string, () => CanvasObjectRecord[], string | null]>([
  ['is all there', () => [missing('HouseSans', text('Best before', -40)), text('Dose', -15)], null],
  [
    'lies on another one',
    () => [missing('HouseSans', text(LONG, -40)), text('Dose', -15)],
    'The text "Wheat flour, sugar, butter, eggs, almond…" covers the text "Dose". Missing here: House Sans. Another font takes its place.',
  ],
  [
    'is cut off',
    () => [missing('HouseSans', text(LONG, -40, { multiline: false }))],
    'The text "Wheat flour, sugar, butter, eggs, almond…" runs over the edge of the label. Missing here: House Sans. Another font takes its place.',
  ],
  [
    'has a shadow',
    () => [missing('HouseSans', text('Sale', -40)), missing('HouseSans', text('Sale', -39))],
    null,
  ],
  [
    'was a barcode',
    () => [missing('LibreBarcode39', text('*4711*', -40))],
    'The text "*4711*" can not be drawn: Libre Barcode39 is missing here.',
  ],
])('a program hears of a text in another font than its own that %s', async (_, objects, expected) => {
  const labelConfig = LabelConfigRecord({ dpi: 100, widthMeasure: '2', heightMeasure: '1' });
  const known = Object.keys(testFonts.data);
  // The list of fonts is cut down to those that have test data, so HouseSans and LibreBarcode39
  // are not among them.
  const design = designState(objects(), {}, { labelConfig, fonts: { ...testFonts, sorted: known } });
  await renderStateToCanvas(design, getUserCanvas());
  const answerTo = async (isUnattended: boolean) => {
    const canvas = await PrintCanvas.ofDesign(shownDesign(design), { isUnattended });
    try {
      await canvas.draw(canvas.state);
      canvas.checkPrintable(true);
      // The label is compared with the very state it prints. No value has grown, so what is told
      // here comes from the font that takes the missing one's place.
      await canvas.checkCovered(canvas.state, () => canvas.state);
      return null;
    } catch (error) {
      return (error as Error).message;
    } finally {
      void canvas.dispose();
    }
  };
  expect(await answerTo(true)).toBe(expected);
  // Whoever sees the label, and reads which font is missing, prints it as it is.
  expect(await answerTo(false)).toBeNull();
});
