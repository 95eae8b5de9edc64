/*
 * Checks what a printer gets of a label and what a person is told about the parts that won't
 * print. The printers declared as constants differ in what they report: resolution, paper size,
 * head width, offered settings. The earlier tests send a design through `labelForPrinter` and look
 * at the mode, settings and margin that come out. The later ones read the sentence that `misfitOf`
 * builds from the same rules of fit.
 */
import { expect, test } from 'vitest';
import type { Values } from '../lib/values';
import {
  COLOR_MODE,
  COLOR_MODE_1C,
  COLOR_MODE_FULL,
  CUT_MODE,
  CUT_MODE_CUT_EACH,
  DARKNESS,
  DYMO_IGNORE_UNPRINTABLE_AREA,
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_PRINT,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
  SHEET_SIZE_HEIGHT,
  SHEET_SIZE_WIDTH,
  SPEED,
} from './constants';
import { labelForPrinter } from './labelForPrinter';
import { misfitOf } from './misfit';
import { LabelConfigRecord, PrinterRecord, UnprintableAreaRecord } from './records';

const preview = PrinterRecord({
  id: 'MockImage',
  dpi: 300,
  defaultConfig: { [COLOR_MODE]: [COLOR_MODE_FULL] },
});
/**
 * Tells no width, so `canHold` falls back to its 8 inches plus tolerance, and 8.5 is too wide.
 */
const sato = PrinterRecord({
  id: 'sato',
  dpi: 203,
  defaultConfig: { [SPEED]: ['1', '5'], [DARKNESS]: [1, 2, 3] },
});
/**
 * 154 bytes of 8 dots are 1232 dots, or about 4.11 inches at 300 dpi: a page 4 inches wide fits,
 * one of 8.5 doesn't.
 */
const zebra = PrinterRecord({ id: 'zebra', dpi: 300, maxWidthBytes: 154 });
/**
 * About 2.44 by 3.94 inches. With the tolerance of 0.05 a length of 4 inches is still just too
 * much.
 */
const dieCut = PrinterRecord({ id: 'brother', dpi: 300, mediaWidthDots: 732, mediaLengthDots: 1181 });

test('a printer gets the values that it knows, and the design keeps the others', () => {
  const printerConfig = { [SPEED]: 5, [DARKNESS]: '30', [CUT_MODE]: CUT_MODE_CUT_EACH, tuneX: 7 };
  const label = LabelConfigRecord({ dpi: 300, printerConfig });
  const printed = labelForPrinter(label, sato);
  expect(printed.dpi).toBe(203);
  // Speed 5 stays because values are compared as strings and '5' is offered. Darkness '30' is not
  // among 1 to 3 and goes. The other settings pass without being looked up.
  expect(printed.printerConfig).toEqual({
    [SPEED]: 5,
    [CUT_MODE]: CUT_MODE_CUT_EACH,
    tuneX: 7,
    [COLOR_MODE]: COLOR_MODE_1C,
  });
  // A loose match, because the preview also gets the resolution written into its settings.
  expect(labelForPrinter(label, preview).printerConfig).toMatchObject(printerConfig);
});

const size = (width: string, height: string): Values => ({
  [SHEET_SIZE_WIDTH]: width,
  [SHEET_SIZE_HEIGHT]: height,
});

test.each([
  ['a letter page on a label printer', size('8.5', '11'), zebra, MOCK_MODE_PRINT],
  ['a page that nobody has measured', {}, zebra, MOCK_MODE_PRINT],
  ['a letter page on one that does not tell its width', size('8.5', '11'), sato, MOCK_MODE_PRINT],
  ['a page as wide as the roll', size('4', '10'), zebra, MOCK_MODE_SHEET],
  ['a page longer than the label', size('2', '4'), dieCut, MOCK_MODE_PRINT],
  ['a letter page on paper', size('8.5', '11'), preview, MOCK_MODE_SHEET],
])('%s prints as %s', (_, page, printer, mode) => {
  const printerConfig = { [MOCK_MODE]: MOCK_MODE_SHEET, ...page };
  expect(labelForPrinter(LabelConfigRecord({ printerConfig }), printer).printerConfig[MOCK_MODE]).toBe(mode);
});

test('only the plain preview makes files', () => {
  const modeOn = (printer: PrinterRecord, target: string | null) => {
    const printerConfig = { [MOCK_MODE]: MOCK_MODE_BATCH_PDF, [MOCK_TARGET_PRINTER]: target };
    return labelForPrinter(LabelConfigRecord({ printerConfig }), printer).printerConfig[MOCK_MODE];
  };
  expect([modeOn(preview, null), modeOn(preview, 'Office'), modeOn(zebra, null)]).toEqual([
    MOCK_MODE_BATCH_PDF,
    MOCK_MODE_PRINT,
    MOCK_MODE_PRINT,
  ]);
});

test('a label that was made for an endless roll has the size of its place on a page', () => {
  const isCutToContent = (mode: string, printer: PrinterRecord) =>
    labelForPrinter(
      LabelConfigRecord({ userContinuous: true, printerConfig: { [MOCK_MODE]: mode } }),
      printer,
    ).userContinuous;
  expect(isCutToContent(MOCK_MODE_SHEET, preview)).toBe(false);
  expect(isCutToContent(MOCK_MODE_PRINT, preview)).toBe(true);
  // The page doesn't fit this printer, so the mode falls back to single labels first, and the
  // label stays endless.
  expect(isCutToContent(MOCK_MODE_SHEET, zebra)).toBe(true);
});

test('an endless label ends behind the strip that the printer does not reach, whoever made it', () => {
  const brother = PrinterRecord({ dpi: 300, unprintable: UnprintableAreaRecord({ bottom: 24 }) });
  const marginOf = (label: Partial<LabelConfigRecord>) =>
    Number(labelForPrinter(LabelConfigRecord({ dpi: 203, ...label }), brother).marginBottomMeasure);
  // 24 dots at the printer's 300 dpi are 0.08 inches, or 2.03 mm. Dividing by the design's 203
  // would give 3 mm. A larger margin of the design's own wins.
  expect(marginOf({ metric: true })).toBeCloseTo(2.03);
  expect(marginOf({ marginBottomMeasure: '0.5' })).toBe(0.5);
});

test.each([
  ['a label that is as wide as the roll', { widthMeasure: '62', heightMeasure: '100', metric: true }, null],
  ['a badge', { widthMeasure: '4', heightMeasure: '3' }, 'This label is larger'],
  ['a turned one', { widthMeasure: '3', heightMeasure: '2', rotate: true }, null],
  ['a letter page', { printerConfig: { [MOCK_MODE]: MOCK_MODE_SHEET } }, 'This page is too large'],
])('whoever prints on a small roll reads what becomes of %s', (_, label, text) => {
  // Only the start of the message is compared. Where null is expected, the slice has no end, so a
  // message of whatever wording fails the test.
  expect(misfitOf(LabelConfigRecord(label), dieCut)?.slice(0, text?.length) ?? null).toBe(text);
  expect(misfitOf(LabelConfigRecord(label), preview)).toBeNull();
});

/** A printer that leaves out 5 mm, and has a head of 2.24 inches. */
const dymo = PrinterRecord({
  id: 'dymo',
  dpi: 300,
  unprintable: UnprintableAreaRecord({ top: 59 }),
  headDots: 672,
  defaultConfig: { [DYMO_IGNORE_UNPRINTABLE_AREA]: false },
});

// The strip at the top is 59 / 300, about 0.197 inches. Ink counts as lost when its distance from
// the edge is more than 0.005 below that: 0.2 passes, 0.18 doesn't. In the last case the head
// covers 2.24 of 3 inches, which leaves 0.8 after rounding, and the height of 2.5 keeps the advice
// to turn the label away.
test.each([
  ['within reach', {}, { top: 0.2 }, null],
  ['at the edge that comes first', {}, {}, 'top 0.2 inches'],
  ['short of reach by the tops of its letters', {}, { top: 0.18 }, 'top 0.2 inches'],
  ['there on a turned label', { rotate: true }, {}, 'left 0.2 inches'],
  ['there on a label upside down', { rotate180: true, metric: true, widthMeasure: '50' }, {}, 'bottom 5 mm'],
  ['there with its margin', { printerConfig: { [DYMO_IGNORE_UNPRINTABLE_AREA]: true } }, {}, null],
  [
    'beside the head as well',
    { widthMeasure: '3', heightMeasure: '2.5' },
    {},
    'top 0.2 inches and the right 0.8 inches',
  ],
])('whoever prints reads beforehand what the printer does not reach: ink %s', (_, label, ink, strips) => {
  // Distances from the edges in inches, even where the label itself is metric.
  const blank = { top: 0.1, right: 0.1, bottom: 0.1, left: 0.1, ...ink };
  const size = { widthMeasure: '2', heightMeasure: '1' };
  const text = misfitOf(LabelConfigRecord({ ...size, ...label }), dymo, blank);
  expect(text).toBe(
    strips &&
      `This printer does not reach the ${strips} of the label. Move what lies there, or use "Ignore DYMO Margin".`,
  );
});

test('whoever has an address label lie across the head reads how to turn it, however short the address is', () => {
  const label = { metric: true, widthMeasure: '89', heightMeasure: '36' };
  const blank = { top: 0.2, right: 2.4, bottom: 0.1, left: 0.2 };
  // 89 mm are 3.5 inches, more than 1.1 heads of 2.24, while the 36 mm side fits. The blank right
  // side would hide the strip beside the head, so this check must come before the one for ink.
  expect(misfitOf(LabelConfigRecord(label), dymo, blank)).toBe(
    'This label is too wide for the printer. Change its direction on the Label tab.',
  );
  expect(misfitOf(LabelConfigRecord({ ...label, rotate: true }), dymo, blank)).toBeNull();
  // 59 mm are 2.32 inches: wider than the head, but within the 2.46 that still pass for its widest
  // paper.
  expect(misfitOf(LabelConfigRecord({ ...label, widthMeasure: '59' }), dymo, blank)).toBeNull();
});
