/*
 * Checks when a label is refused because a new value makes it lose something, such as a covered
 * text or a code cut off at the edge. Helpers put objects on the user canvas and return their
 * records; loss shows the design with one value, prints it with another and returns the message of
 * the check, or null. The first table holds what may print, the second what must be refused and
 * with which words. The last test does the same for texts whose font is missing, comparing them
 * with the widths stored in the design.
 */
import { type FabricObject, IText, Line, Rect } from 'fabric';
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
import { labelContent } from '../variables/valueMap';
import { PrintCanvas } from './PrintCanvas';
import { shownDesign } from './shownDesign';

// Only fileUrl is replaced, giving back the path as it is; the rest of the module stays real.
vi.mock('../desktop/window/files', async (original) => ({
  ...(await original<object>()),
  fileUrl: (path: string) => path,
}));

beforeEach(openDesignPage);

const LONG = 'Wheat flour, sugar, butter, eggs, almonds, salt';

/** A text of 20 dots' height in a box of 160, at a place on a label of 200 x 100 dots around its middle. */
const text = (content: string, top: number, { left = -90, multiline = true, ...look }: Values = {}) => {
  const canvas = getUserCanvas();
  // Content and place make the id, so two texts with the same content need different tops.
  const uuid = `${content} at ${top}`;
  const context = { uuid, canvas, state: designState([]) };
  const record = newText(context, DEFAULT_FONT_ID, content, {
    left,
    top,
    scaleX: 0.5,
    scaleY: 0.5,
    width: 320,
  });
  // The box of 320 at a scale of 0.5 is 160 dots wide on the label. A single line has no such box
  // and grows to the side instead of downwards.
  const config = { ...record.config, multiline };
  if (!multiline) changeTextType(uuid, canvas, config);
  // The look goes to the object alone and not into the record, so a helper that needs a colour key
  // has to add it there itself.
  canvas.getObjectByUUID(uuid)!.set(look);
  return { ...record, config };
};

const shape = (object: FabricObject, type = ELEMENT_SHAPE_SQUARE) => {
  object.uuid = `${type} ${object.left} ${object.top}`;
  getUserCanvas().add(object);
  const [fillKey, strokeKey] = [object.fill ?? 'none', object.stroke ?? 'none'];
  return CanvasObjectRecord({ id: object.uuid, type, config: { fillKey, strokeKey } });
};

/**
 * The label reaches from -100 to 100, so a box leaves 5 dots free on either side.
 */
const box = (top: number, height: number, look: object = {}) =>
  shape(new Rect({ left: -95, top, width: 190, height, strokeWidth: 0, fill: '#000000', ...look }));
const FRAME = { fill: null, stroke: '#000000', strokeWidth: 2 };
const rule = (top: number) =>
  shape(new Line([-90, top, 90, top], { stroke: '#000000', strokeWidth: 2 }), ELEMENT_SHAPE_LINE);

/** Black in its lower half. */
const picture = (top: number) => {
  // The upper half stays transparent. A picture at top -45 is therefore black from -15 to 15 only.
  const element = document.createElement('canvas');
  Object.assign(element, { width: 190, height: 60 });
  element.getContext('2d')!.fillRect(0, 30, 190, 30);
  return shape(new Picture(element, { left: -95, top }), ELEMENT_IMAGE);
};

const withValue = (state: AppStateRecord, value: string): AppStateRecord => {
  const { present } = state.canvasRecord;
  // All variables get the value; the cases use no other than V.
  const variables = present.variables.map((variable) => ({ ...variable, value }));
  return appStateWithCanvas(state, { ...present, variables });
};

/**
 * Any error counts as a refusal, so a case that expects null also fails when the check breaks for
 * another reason.
 */
const refusalOf = (canvas: PrintCanvas): string | null => {
  try {
    canvas.check({ isSeen: false, takesTexts: false });
    return null;
  } catch (error) {
    return (error as Error).message;
  }
};

/** What is said of a label with another value than the design shows, whether it prints as dots or as vectors. */
const loss = async (
  objects: readonly CanvasObjectRecord[],
  { shown = 'Cake', printed = LONG, label = {} }: { shown?: string; printed?: string; label?: Values } = {},
): Promise<string | null> => {
  const labelConfig = LabelConfigRecord({ dpi: 100, widthMeasure: '2', heightMeasure: '1', ...label });
  const design = designState(objects, { V: shown }, { labelConfig });
  // The canvas of the user has to show the first value before shownDesign is called, as the print
  // starts from what is shown there.
  await renderStateToCanvas(await labelContent(design), getUserCanvas());
  const answers: (string | null)[] = [];
  // Each way of printing gets a PrintCanvas of its own, and drawsDots must be set before draw.
  for (const drawsDots of [true, false]) {
    const canvas = await PrintCanvas.ofDesign(shownDesign(design));
    canvas.drawsDots = drawsDots;
    await canvas.draw(await labelContent(withValue(canvas.state, printed)));
    answers.push(refusalOf(canvas));
    void canvas.dispose();
  }
  // Dots and vectors have to be judged alike, which is why one answer is enough to return.
  expect(answers[1]).toBe(answers[0]);
  return answers[0]!;
};

/**
 * The record gets the key of the label's colour to go with the white fill of the object.
 */
const white = (content: string, top: number) => {
  const record = text(content, top, { fill: '#FFFFFF' });
  return { ...record, config: { ...record.config, fillKey: 'LABEL_COLOR' } };
};

const code = async (key: string, place: object, scale = 1) => {
  const context = { uuid: key, canvas: getUserCanvas(), state: designState([]) };
  const { barcodeRecord } = await BarcodeHandler.getInstance().newBarcode(context, key);
  // The place in the cases means the upper left corner of the code, so the origin is set along
  // with it.
  getUserCanvas()
    .getObjectByUUID(key)!
    .set({ originX: 'left', originY: 'top', ...place });
  // The code is made with its own first text; only the record gets {V}, so the value arrives when
  // the design is rendered.
  return { ...barcodeRecord, config: { ...barcodeRecord.config, scale, text: '{V}' } };
};

/**
 * The objects come from a function because the tables are read before any test runs, while the
 * canvas they go to is opened anew for each test.
 */
type Case = [string, () => CanvasObjectRecord[] | Promise<CanvasObjectRecord[]>, Parameters<typeof loss>[1]?];

// Unless a case says otherwise, the window shows "Cake" and the label gets LONG. A text of several
// lines then grows from one line of 20 dots to more and reaches what lies below it, here things
// that it may meet without harm.
test.each<Case>([
  ['in a black box', () => [box(-45, 90), white('{V}', -40)]],
  ['in a frame', () => [text('{V}', -40), box(-45, 90, FRAME)]],
  ['over the end of its frame', () => [text('{V}', -40), box(-45, 30, FRAME)]],
  ['over a thin rule', () => [text('{V}', -40), rule(-15)]],
  ['on a picture', () => [picture(-45), text('{V}', -40)]],
  ['on a picture, blank before', () => [picture(-45), text('{V}', -40)], { shown: '' }],
  ['on a tint', () => [box(-15, 20, { fill: '#FFFFC0' }), text('{V}', -40)]],
  ['over a pale word', () => [text('Sample', -15, { fill: '#CCCCCC' }), text('{V}', -40)]],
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
  [
    'on a line to write on',
    () => [text('Name: ________', -40), text('{V}', -41, { left: -30 })],
    { printed: 'Cake' },
  ],
  ['beside others', () => [text('{V}', -40), text('Dose', 5)], { printed: 'Wheat flour, sugar, butter' }],
  ['in lines that are close', () => [text('{V}', -40), text('Dose', -24)], { printed: 'gyj' }],
  ['with its shadow', () => [text('{V}', -40, { fill: '#888888' }), text('{V}', -39)]],
  ['that begins beside the label', () => [text('{V} {V}', -40, { multiline: false, left: -190 })]],
  ['with a star', () => [text('{V}', -40)], { printed: 'Cake \u{1fae8} \u2605' }],
  ['in a code', async () => [await code('BARCODE_QRCODE', { left: -50, top: -45 })], { printed: 'Tart' }],
  [
    'beside a code that lacks its first digit alone',
    async () => [await code('BARCODE_EAN13', { left: -106, top: -45 })],
    { printed: '4006381333931' },
  ],
  ...[
    ['beside a code of which no bar is there', { left: -206, top: -45 }],
    ['beside a code that lacks most of its height', { left: -50, top: 40 }],
  ].map(
    ([name, place]): Case => [
      name as string,
      async () => [await code('BARCODE_EAN13', place as object)],
      { printed: '4006381333931' },
    ],
  ),
  [
    'without any value of its code',
    async () => [await code('BARCODE_EAN13', { left: -50, top: -45 })],
    { printed: '' },
  ],
])('a text prints %s', async (_, objects, values) => {
  // For codes it matters how much is lost. The label begins at -100: an EAN-13 at -106 loses 6
  // dots, no more than its first digit, and passes; at -206 no bar is left on the label, which
  // passes too. In the table below, the same code at -120 loses bars and is refused.
  expect(await loss(await objects(), values)).toBeNull();
});

/**
 * LONG has 47 characters; messages quote the first 40 and an ellipsis.
 */
const SHORT = 'text "Wheat flour, sugar, butter, eggs, almond…"';

// The expected words come first and serve as the name of the test. Order and place decide here:
// the black box of 25 dots from -45 ends at -20, so it holds the first line of the white text from
// -40 and leaves the next ones on the light ground. With originY at the bottom a text grows
// upwards and meets what is above it.
test.each<[string, ...Case]>([
  [
    `${SHORT} covers the text "Best before 5 May"`,
    'the date',
    () => [text('{V}', -40), text('Best before 5 May', -15)],
  ],
  [
    'covers the text "5 mg"',
    'the text beside',
    () => [text('{V}', -40, { multiline: false, left: -150 }), text('5 mg', -40, { left: 30 })],
    { printed: 'Wheat flour, sugar' },
  ],
  [
    `${SHORT} covers the text "Dose"`,
    'what it covers in the window, too',
    () => [text('{V}', -40), text('Dose', -15)],
    { shown: LONG },
  ],
  [
    'covers the text "Dose"',
    'a text above it',
    () => [text('Dose', -45), text('{V}', 5, { originY: 'bottom' })],
    { printed: 'Wheat flour, sugar, butter' },
  ],
  [`${SHORT} covers the image`, 'a black picture', () => [text('{V}', -40), picture(-20)]],
  [`${SHORT} covers the square`, 'a black bar', () => [box(-15, 20), text('{V}', -40)]],
  [`${SHORT} runs out of the dark ground`, 'its black box', () => [box(-45, 25), white('{V}', -40)]],
  [`${SHORT} runs over the edge`, 'the edge', () => [text('{V}', -40, { multiline: false })]],
  [
    'text "Call" runs over the edge',
    'most of its narrow last letter',
    () => {
      // Measures the word at 20, the height it has on the label, so that left = 105 - width lets
      // it end at 105. It then runs 5 dots over the edge at 100, enough to lose most of the last
      // letter.
      const { width } = new IText('Call', { fontFamily: DEFAULT_FONT_ID, fontSize: 20 });
      const record = text('{V}', -40, { multiline: false });
      getUserCanvas()
        .getObjectByUUID(record.id)!
        .set({ left: 105 - width });
      return [record];
    },
    { printed: 'Call' },
  ],
  [
    'text "Cake" is white, and the ground',
    'a light band',
    () => [box(-45, 25, { fill: '#FFCC66' }), white('{V}', -40)],
    { printed: 'Cake' },
  ],
  [
    'text "ሀሁ" can not be drawn: no font on this computer has "ሀ"',
    'a letter',
    () => [text('{V}', -40)],
    { printed: 'ሀሁ' },
  ],
  [
    'barcode (QR Code) covers the square',
    'a bar below its code',
    async () => [await code('BARCODE_QRCODE', { left: -50, top: -45 }), box(0, 20)],
    { printed: LONG.repeat(5) },
  ],
  [
    'barcode (QR Code) covers the text "$5"',
    'the price, where the design had no code',
    async () => [await code('BARCODE_QRCODE', { left: -50, top: -45 }), text('$5', -10, { left: -20 })],
    { shown: '', printed: LONG.repeat(5) },
  ],
  [
    'barcode (EAN-13) runs over the edge',
    'the last bars',
    async () => [await code('BARCODE_EAN13', { left: -120, top: -45 })],
    { printed: '4006381333931' },
  ],
  [
    'barcode (EAN-13) runs over the edge',
    'most of its bars',
    async () => [await code('BARCODE_EAN13', { left: -180, top: -45 })],
    { printed: '4006381333931' },
  ],
  [
    'barcode (QR Code) runs over the edge',
    'most of its code',
    async () => [await code('BARCODE_QRCODE', { left: 94, top: -45 })],
    { printed: 'Tart' },
  ],
  [
    'barcode (EAN-13) can not be drawn',
    'its code',
    async () => [await code('BARCODE_EAN13', { left: -50, top: -45 })],
    { printed: 'Bo' },
  ],
])('%s', async (reason, _, objects, values) => {
  // Only a part of the message is compared, as it may say more than the reason.
  expect(await loss(await objects(), values)).toContain(reason);
});

/** A text whose font only the computer has that saved the design: its lines had another length there. */
const fromElsewhere = (font: string, record: CanvasObjectRecord) => ({
  ...record,
  config: { ...record.config, fontId: `${font}-Regular-${font}-400-5-` },
});

// The number is the factor for the stored width. With 1 the text is as long as when it was saved,
// so running over the edge is nothing new and passes. With 0.5 it was half as long and ended on
// the label, so being cut off now is a loss. A barcode font is refused at any length, since other
// letters in its place can't be scanned.
test.each<[string, number, () => CanvasObjectRecord[], string | null]>([
  [
    'has its old length',
    1,
    () => [fromElsewhere('HouseSans', text('Best before', -40)), text('Dose', -15)],
    null,
  ],
  [
    'runs over the edge as before',
    1,
    () => [fromElsewhere('HouseSans', text(LONG, -40, { multiline: false }))],
    null,
  ],
  [
    'is cut off now',
    0.5,
    () => [fromElsewhere('HouseSans', text('Best before', -40, { multiline: false, left: 0 }))],
    'runs over the edge of the label. Missing here: House Sans. Another font takes its place.',
  ],
  [
    'was a barcode',
    1,
    () => [fromElsewhere('LibreBarcode39', text('*4711*', -40))],
    'The text "*4711*" can not be drawn: Libre Barcode39 is missing here.',
  ],
])('a text in another font than its own that %s', async (_, length, objects, reason) => {
  const labelConfig = LabelConfigRecord({ dpi: 100, widthMeasure: '2', heightMeasure: '1' });
  const fonts = { ...testFonts, sorted: Object.keys(testFonts.data) };
  const state = designState(objects(), {}, { labelConfig, fonts });
  await renderStateToCanvas(await labelContent(state), getUserCanvas());
  const design = shownDesign(state);
  const { present } = design.canvasRecord;
  // Pretends that the lines had another length when the design was saved; the objects on the
  // canvas keep theirs.
  const stored = present.fabricRep.objects.map((object: Values) => ({
    ...object,
    width: object.width * length,
  }));
  const canvas = await PrintCanvas.ofDesign(
    appStateWithCanvas(design, { ...present, fabricRep: { ...present.fabricRep, objects: stored } }),
  );
  await canvas.draw(await labelContent(canvas.state));
  if (reason) expect(refusalOf(canvas)).toContain(reason);
  else expect(refusalOf(canvas)).toBeNull();
  void canvas.dispose();
});
