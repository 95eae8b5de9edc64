/*
 * Tables pair what is done in a panel with the settings that must then be in the saved design, and
 * three tests walk through them. Each row is done, compared with what was saved and undone, so the
 * next row starts from the same settings and the expected values don't add up. Two of the tests
 * also compare the end with a copy taken at the start, which shows what an undo left behind.
 * Actions are functions that wait for a design, so the tables can be built before any window
 * exists.
 */
import { expect, test } from 'vitest';
import type { Values } from '../src/lib/values';
import { COLOR_MODE, COLOR_MODE_1C } from '../src/model/constants';
import type { AppSavedRecord } from '../src/model/records';
import type { TestWindow } from './helper';
import { openDesign } from './panels';

// Walks through the controls of the panels: what each of them changes is saved, and undone in one step.

type Action = (design: TestWindow) => Promise<unknown>;
/** What is done, and the settings that the design's file then holds. */
type Change = readonly [actions: Action | readonly Action[], settings: Values];

/**
 * Gives back a function instead of acting at once, as the other makers of actions do: the field
 * and text are fixed in the table, and the design comes when the row is run.
 */
const fill =
  (field: string, text: string): Action =>
  (design) =>
    design.fill(field, text);

/** Undo then takes the stored change back, and not what the field has heard. */
const fillAndLeave = (field: string, text: string): readonly Action[] => [fill(field, text), press('Tab')];

const press =
  (keys: string): Action =>
  (design) =>
    design.press(keys);

const click =
  (name: string): Action =>
  (design) =>
    design.click(name);

/** An entry of a menu, whose name may go on with what is chosen. */
const choose = (menu: string, entry: string): readonly Action[] => [
  click(`[aria-label="${menu}"], [aria-label^="${menu}:"]`),
  click(entry),
];

/** One step to the right. */
const slide =
  (name: string): Action =>
  async (design) => {
    // The name must be the thumb's whole aria-label, as the selector compares it exactly.
    const thumb = `[role=slider][aria-label="${name}"]`;
    await design.see(thumb);
    // The function runs in the page and can't reach variables of the test, so the selector is
    // handed over as an argument. It would throw if the thumb were missing, which is why the thumb
    // is looked for first.
    await design.evaluate((selector) => document.querySelector<HTMLElement>(selector)!.focus(), thumb);
    await design.press('ArrowRight');
  };

/**
 * Moves the pointer onto the control without pressing, for entries that are reached by hovering,
 * such as 'Ignore punctuation' from 'Remove empty lines'.
 */
const rest =
  (name: string): Action =>
  async (design) => {
    const { x, y } = await design.see(name);
    await design.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y });
  };

/**
 * One choice sets both origins. The title differs between panels: objects use the default, and the
 * label passes 'Anchor'.
 */
const anchored = (title = 'Anchor Point'): Change => [
  choose(title, '[aria-label="right bottom"]'),
  { originX: 'right', originY: 'bottom' },
];
/**
 * The code is typed without a hash and saved with one: FF8800 becomes #FF8800. Which setting
 * receives it depends on the panel, so each row names its own, such as fillKey, strokeKey or ink.
 */
const paintOrange = [fill('Color Code', 'FF8800'), press('Enter')];
/**
 * Every row about conditions begins with this click, because rows don't rely on a panel that an
 * earlier row opened.
 */
const visibility = click('Visibility');

/**
 * These rows expect the year's text to be 2027 at the start: Bold must give <b>2027</b>, without
 * the Guest of the first row. Some choices set more than their name says, and the row lists that
 * too: aligning to the right also moves originX to the right.
 */
const text: readonly Change[] = [
  [fill('Text', 'Guest'), { text: 'Guest' }],
  [fill('Size', '21.5'), { calcPtSize: '21.5' }],
  [click('Capitalize'), { capitalize: true }],
  [[click('Substring'), fill('[aria-label=Substring]:not(button)', '1,2')], { substring: '1,2' }],
  [click('Mirror'), { mirror: true }],
  [click('Remove empty lines'), { removeEmptyLines: true }],
  [click('Bold'), { text: '<b>2027</b>' }],
  [click('Italic'), { text: '<i>2027</i>' }],
  [click('Underline'), { text: '<u>2027</u>' }],
  [choose('Alignment', 'Right'), { textAlign: 'right', originX: 'right', originY: 'top' }],
  anchored(),
  [choose('Kind', 'Manual'), { multiline: false }],
  [choose('Kind', 'Character-Wrap'), { multiline: true, splitByGrapheme: true }],
  [choose('Kind', 'Auto-Fit'), { multiline: true, autoFit: true }],
  [choose('Kind', 'Circle'), { curved: true, multiline: false }],
  [[click('Spacing'), slide('Character')], { charSpacing: 5 }],
  [[click('Spacing'), slide('Line')], { lineHeight: 0.91 }],
  [choose('Outline', 'Label Color'), { fillKey: 'INK_COLOR', strokeWidth: 1 }],
  [choose('Color', 'Custom Color'), { fillKey: '#000000', fill: '#000000' }],
  [choose('Color', 'ROLE'), { fillKey: '{ROLE}' }],
  [
    [visibility, ...choose('Add conditions...', 'use the printed value')],
    { hideOnPrintKey: '___HIDE_ON_PRINT_KEY_PRINTED_VALUE___' },
  ],
];

/** A text that has an outline, a condition and empty lines to remove: each brings more controls. */
const outlinedText: readonly Change[] = [
  [[click('Outline'), slide('Thickness')], { strokeWidth: 1.05 }],
  [[click('Outline'), slide('Dash')], { strokeDash: 1 }],
  [
    [rest('[aria-label="Remove empty lines"]'), click('Ignore punctuation')],
    { removeEmptyLinesIgnorePunct: true },
  ],
  [[visibility, ...choose('Show when...', 'Hide when...')], { hideOnPrintWhen: true }],
  [
    [visibility, ...choose('length in range (inclusive)', 'is keyword')],
    { hideOnPrintCondition: 'HIDE_ON_PRINT_CONDITION_IS_KEYWORD' },
  ],
  [[visibility, fill('Range', '2-8')], { HIDE_ON_PRINT_CONDITION_LENGTH_PARAM: '2-8' }],
  [[visibility, click('Remove hidden from design preview')], { hiddenUnlessSelected: true }],
];

/**
 * Choosing Transparent is saved twice over, as the key 'none' and as a fill of null, and both are
 * compared.
 */
const square: readonly Change[] = [
  [slide('Roundness'), { roundness: 0.01 }],
  [choose('Outline', 'Ink Color'), { strokeKey: 'INK_COLOR', strokeWidth: 4 }],
  [choose('Color', 'Transparent'), { fillKey: 'none', fill: null }],
  [paintOrange, { fillKey: '#FF8800' }],
  anchored(),
];

/**
 * A line has its colour in strokeKey, where the square has it in fillKey, so the same painting
 * actions expect another setting here.
 */
const line: readonly Change[] = [
  [slide('Thickness'), { strokeWidth: 4 }],
  [slide('Dash'), { strokeDash: 1 }],
  [choose('Color', 'Label Color'), { strokeKey: 'LABEL_COLOR' }],
  [paintOrange, { strokeKey: '#FF8800' }],
  anchored(),
];

/**
 * Rows that hold for a picture in the design and for a loaded one. Both lists that spread them are
 * run with the oneColor design.
 */
const anyPicture: readonly Change[] = [
  [click('Invert'), { invert: true }],
  [slide('Level'), { brightness: 0.01 }],
  [choose('Threshold Dither', 'Atkinson'), { kindId: 'DITHER_KIND_ATKINSON' }],
  [choose('1x', '2x'), { scale: 2 }],
  [choose('Color', 'Label Color'), { fillKey: 'LABEL_COLOR' }],
  anchored(),
];
const picture: readonly Change[] = [
  ...anyPicture,
  [click('[aria-label="#89939f"]'), { hiddenColors: '#89939f' }],
  [click('Keep proportions'), { aspectRatioLocked: false }],
];
const loadedPicture: readonly Change[] = [
  ...anyPicture,
  [fill('[aria-label=Source]', 'x.png'), { text: 'x.png' }],
  [click('Fit to size'), { rescaleImageToFit: false }],
];
/**
 * Run on the same picture as the list above, but without oneColor, so the printer's colour mode
 * stays as the example has it.
 */
const coloredPicture: readonly Change[] = [[click('White is transparent'), { makeWhiteTransparent: true }]];

/**
 * The size and the version are reached from the same control: sliding Scale changes scale, while
 * resting on it brings the entry that sets version to 1.
 */
const qrCode: readonly Change[] = [
  [fill('[aria-label=Data]', 'x'), { text: 'x' }],
  [slide('Scale'), { scale: 6 }],
  [[rest('Scale'), click('Advanced: Use Fixed Size')], { version: 1 }],
  [choose('Error Correction', 'H - 30%'), { eclevel: 'H' }],
  [click('Encode ASCII'), { parse: true }],
  [click('Functions'), { parsefnc: true }],
  [choose('Color', 'Label Color'), { fillKey: 'LABEL_COLOR' }],
  [choose('Rotate', 'Freeform'), { rotate: '*' }],
  anchored(),
];

/**
 * Copies each level on the way down to the printer's settings, so the design that was passed in
 * stays unchanged.
 */
const oneColor = (design: AppSavedRecord): AppSavedRecord => {
  const { labelConfig } = design;
  const printerConfig = { ...labelConfig.printerConfig, [COLOR_MODE]: COLOR_MODE_1C };
  return { ...design, labelConfig: { ...labelConfig, printerConfig } };
};

/** Gives the year of the badge these settings. */
const yearWith =
  (settings: Values) =>
  (design: AppSavedRecord): AppSavedRecord => {
    const { canvasRecord } = design;
    // The year is the object at index 2, the same index that the text rows of the test read. Its
    // settings are laid over the old ones, and the other objects are passed on as they are. An
    // example with another order of objects needs both places changed.
    const objects = canvasRecord.objects.map((object, at) =>
      at === 2 ? { ...object, config: { ...object.config, ...settings } } : object,
    );
    return { ...design, canvasRecord: { ...canvasRecord, objects } };
  };

/**
 * The starting state that outlinedText needs: its rows change an outline, a condition and the
 * removal of empty lines that are already there. With strokeWidth at 1, one step of Thickness
 * gives 1.05.
 */
const withOutline = yearWith({
  strokeKey: 'INK_COLOR',
  stroke: '#000000',
  strokeWidth: 1,
  removeEmptyLines: true,
  hideOnPrintKey: '{ROLE}',
  hideOnPrintCondition: 'HIDE_ON_PRINT_CONDITION_LENGTH_BETWEEN_INC',
});

// Each row gives the title to click, the index of that object in the saved file, its changes and,
// if needed, a function that alters the example first. Title and index must point to the same
// object, or the changes would be made to one and looked for in another.
test.each([
  ['a text', '2027', 2, text],
  ['a text with outline and condition', '2027', 2, outlinedText, withOutline],
  ['a square', 'Square', 0, square],
  ['a line', 'Line', 8, line],
  ['a picture', 'Image', 3, picture, oneColor],
  ['a picture in full colour', 'Image', 3, coloredPicture],
  ['a loaded picture', 'Dynamic Image', 4, loadedPicture, oneColor],
  ['a QR code', 'QR CODE', 10, qrCode],
] as const)(
  'Each control of %s changes the design, is saved, and is undone in one step',
  async (_, title, at, changes, difference?: (design: AppSavedRecord) => AppSavedRecord) => {
    const { design, saved } = await openDesign('Badge', difference, { hasManySteps: true });
    await design.click('OBJECTS');
    await design.click('Show Dimensions');
    await design.press('Escape');
    // Taken after the display options are set, so the comparison at the end covers the changes of
    // the table alone.
    const before = await saved(at);
    await design.click(title);
    for (const [actions, settings] of changes) {
      // A row may hold one action or a list; wrapping and flattening makes both a list. The
      // actions run one after another, as a later one may need what an earlier one opened.
      for (const action of [actions].flat()) await action(design);
      // Only the settings named in the row are compared, so other settings may change along with
      // them here.
      expect(await saved(at)).toMatchObject(settings);
      // A single undo for the whole row, even if it took several actions.
      await design.click('Undo');
    }
    // What one of them had left would still be there.
    expect(await saved(at)).toEqual(before);
  },
);

test('The options that only some barcodes have change the design, are saved, and are undone in one step', async () => {
  const { design, saved } = await openDesign('hello', undefined, { hasManySteps: true });
  const options: readonly (readonly [kind: string, ...Change])[] = [
    ['Data Matrix', choose('Dimensions', '20x20'), { version: '20x20' }],
    ['PDF417', slide('Columns'), { columns: 3 }],
    ['GS1 DataBar Expanded Stacked', slide('Segments'), { segments: 6 }],
    ['Codabar', slide('Height'), { height: 16 }],
    ['Code 39', click('Check digit'), { includecheck: false }],
    ['UPC-A', click('Show value'), { includetext: false }],
    ['EAN-13', click('Guard'), { guardwhitespace: false }],
  ];
  // The kind is chosen before the option and isn't undone, so the next round starts from the
  // barcode that this one leaves.
  for (const [kind, actions, settings] of options) {
    await design.click('[aria-label=Design] > :nth-child(5)');
    await design.click(kind);
    // Waits for the barcode's own controls before the option is used.
    await design.see('[aria-label=Data]');
    for (const action of [actions].flat()) await action(design);
    expect(await saved(-1)).toMatchObject({ desc: kind, ...settings });
    await design.click('Undo');
    const undone = await saved(-1);
    expect(undone).toMatchObject({ desc: kind });
    // The kind must still be there while the option is gone: this shows that the undo took back
    // the option alone. With Data Matrix, desc stays and version is no longer 20x20.
    expect(undone).not.toMatchObject(settings);
  }
});

test('Each control of the label changes the design, is saved, and is undone in one step', async () => {
  const { design, file, saved } = await openDesign(
    'Badge',
    (example) => ({
      ...example,
      labelConfig: { ...example.labelConfig, userContinuous: true, marginBottomMeasure: '0.25' },
    }),
    { hasManySteps: true },
  );
  await design.showTab('Label');
  // Typed values are left with Tab, so that the undo applies to the stored change. The switch from
  // inches expects 101.6, which is 4 inches times 25.4 millimetres. Rows that need a certain
  // start, such as 'Continuous Height' being switched off, get it from the altered example above.
  const changes: readonly Change[] = [
    [fillAndLeave('Width', '3'), { widthMeasure: '3' }],
    [fillAndLeave('Height', '2'), { heightMeasure: '2' }],
    [click('inches'), { metric: true, widthMeasure: '101.6' }],
    [click('Continuous Height'), { userContinuous: false }],
    [fillAndLeave('Bottom', '0.5'), { marginBottomMeasure: '0.5' }],
    [click('Add top margin for fold'), { marginTopMultiplier: 1 }],
    [click('Direction'), { rotate: true }],
    [click('[aria-label=Rotate]'), { rotate: true, widthMeasure: '3' }],
    [click('Swap'), { rotate: false, widthMeasure: '3' }],
    [click('Upside Down'), { rotate180: true }],
    anchored('Anchor'),
    [[click('Ink'), ...paintOrange], { ink: '#FF8800' }],
    [[click('Label'), ...paintOrange], { fill: '#FF8800' }],
    [[click('Label'), click('Print Background')], { printLabelBackground: true }],
    [choose('Shape', 'Circle'), { roundPercent: 0.499 }],
    [[click('Shape'), slide('Corner Roundness')], { roundPercent: 0.041 }],
    [fillAndLeave('Split', '1'), { shape: expect.objectContaining({ barWidth: '1' }) }],
    [click('Ruler'), { rulerEnabled: true }],
    [click('Show Grid'), { showGrid: true }],
    [click('Snap to Grid'), { snapToGrid: -1 }],
  ];
  // Joins settings from two places of the file, since ink and fill are kept with the canvas and
  // the others with the label. That lets one row name any of them. The wait for saved comes first,
  // and only then is the file read.
  const savedLabel = async (): Promise<Values> => {
    await saved(0);
    const { labelConfig, canvasRecord } = file();
    return { ...labelConfig, ink: canvasRecord.ink, fill: canvasRecord.fill };
  };
  const before = await savedLabel();
  for (const [actions, settings] of changes) {
    for (const action of [actions].flat()) await action(design);
    expect(await savedLabel()).toMatchObject(settings);
    // Some rows leave further controls open, such as those of Ink or Shape, so Escape comes before
    // the keys for undo.
    await design.press('Escape');
    await design.press('Ctrl+Z');
  }
  expect(await savedLabel()).toEqual(before);
});
