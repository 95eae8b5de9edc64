/*
 * Runs `fitToPrinter` on small designs and compares the changes it proposes, without a store or a
 * canvas on screen. `design` builds the state, one of three printers is handed in beside it, and
 * `values` flattens the resulting list so that a printer setting can be expected by its own name.
 * The tests cover size, margin and output mode, then resolution, then the printer behind the
 * preview, and last that a fitting label stays as it is.
 */
import { expect, test } from 'vitest';
import {
  COLOR_MODE,
  COLOR_MODE_1C,
  COLOR_MODE_FULL,
  DPI_MODE,
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_PRINT,
  MOCK_TARGET_PRINTER,
} from '../../model/constants';
import { appStateWithCanvas } from '../../model/designFile';
import {
  AppStateRecord,
  CanvasObjectRecord,
  LabelConfigRecord,
  PrinterRecord,
  UnprintableAreaRecord,
} from '../../model/records';
import { altersValue, type LabelChange } from './labelChanges';
import { fitToPrinter } from './printerLabel';

/**
 * Its `defaultConfig` lists no target printers, so a target that is looked up there counts as
 * gone.
 */
const preview = PrinterRecord({ id: 'MockImage', defaultConfig: { [COLOR_MODE]: [COLOR_MODE_FULL] } });
/**
 * 812 by 1218 dots at 203 dpi are 4 by 6 inches, or 101.6 by 152.4 mm.
 */
const roll = PrinterRecord({ id: 'zebra', dpi: 203, mediaWidthDots: 812, mediaLengthDots: 1218 });
const other = PrinterRecord({ id: 'dymo', dpi: 300 });

const design = (label: Partial<LabelConfigRecord>, printers = [preview, roll]) =>
  AppStateRecord({ labelConfig: LabelConfigRecord(label), printers });

/** Every change by its name, printer settings by theirs. */
const values = (changes: readonly LabelChange[]) =>
  Object.fromEntries(
    changes.map(({ name, value }) => (name === 'printerConfig' ? [value.name, value.value] : [name, value])),
  );

// Each row gives a title, the label, the printer and the changes it expects. In the margin rows,
// 30 dots at 300 dpi are 0.1 inch: that replaces 0.05, while 0.2 is larger and stays the string it
// was.
test.each([
  ['the roll in the printer', {}, roll, { dpi: 203, widthMeasure: 4, heightMeasure: 6 }],
  ['the roll in millimetres', { metric: true }, roll, { widthMeasure: 101.6, heightMeasure: 152.4 }],
  ['the roll for a turned label', { rotate: true }, roll, { widthMeasure: 6, heightMeasure: 4 }],
  [
    'continuous media',
    { roundPercent: 0.1 },
    { ...other, continuous: true },
    { userContinuous: true, roundPercent: 0 },
  ],
  ['the user where the printer cannot tell', { userContinuous: true }, other, { userContinuous: true }],
  [
    'an unprintable margin',
    { marginBottomMeasure: '0.05' },
    { ...other, unprintable: UnprintableAreaRecord({ bottom: 30 }) },
    { marginBottomMeasure: 0.1 },
  ],
  [
    'its own larger margin',
    { marginBottomMeasure: '0.2' },
    { ...other, unprintable: UnprintableAreaRecord({ bottom: 30 }) },
    { marginBottomMeasure: '0.2' },
  ],
  [
    'a printer without batches',
    { printerConfig: { [MOCK_MODE]: MOCK_MODE_BATCH_PDF } },
    other,
    { [MOCK_MODE]: MOCK_MODE_PRINT },
  ],
  [
    'a preview whose target is gone',
    { printerConfig: { [MOCK_MODE]: MOCK_MODE_BATCH_PDF, [MOCK_TARGET_PRINTER]: 'gone' } },
    preview,
    { [MOCK_TARGET_PRINTER]: null, [MOCK_MODE]: MOCK_MODE_BATCH_PDF },
  ],
] as const)('a label follows %s', (_, label, printer, expected) => {
  // `toMatchObject` compares just the settings that a row names; further changes in the list don't
  // matter.
  expect(values(fitToPrinter(design(label), printer).changes)).toMatchObject(expected);
});

test.each([
  ['is chosen', true, [CanvasObjectRecord()], 300],
  ['is chosen for an empty label', true, [], 203],
  ['selects itself', false, [CanvasObjectRecord()], 300],
  ['selects itself for an empty label', false, [], 203],
])(
  'objects keep their size, and an empty label takes the resolution of a printer that %s',
  (_, isChosen, objects, dpi) => {
    // 300 differs from the roll's 203, so the result shows whose resolution was taken.
    const state = design({ dpi: 300 });
    const filled = appStateWithCanvas(state, { ...state.canvasRecord.present, objects });
    const changed = values(fitToPrinter(filled, roll, isChosen).changes);
    // The width is 4 in every row, since the dots of the media are divided by the printer's 203
    // dpi even where the label stays at 300.
    expect(changed).toMatchObject({ dpi, widthMeasure: 4 });
  },
);

test('a design that is opened keeps a printer behind the preview printer that was not found yet', () => {
  // With `isChosen` false the target is returned before it is looked up among the offered
  // printers; with true it would become null here.
  const opened = design({ printerConfig: { [MOCK_TARGET_PRINTER]: 'Office' } });
  expect(values(fitToPrinter(opened, preview, false).changes)).toMatchObject({
    [MOCK_TARGET_PRINTER]: 'Office',
  });
});

test('leaving a label printer for the preview keeps its resolution', () => {
  const { changes, definesSize } = fitToPrinter(design({ dpi: 203 }), preview);
  expect(values(changes)).toMatchObject({ dpi: 203, [DPI_MODE]: 203 });
  // The preview has no media size of its own, so the label's width and height are not among the
  // changes.
  expect(definesSize).toBe(false);
});

test('a label that fits its printer already is not changed again', () => {
  const fitted = design({
    dpi: 203,
    widthMeasure: '4',
    heightMeasure: '6',
    printerConfig: { [COLOR_MODE]: COLOR_MODE_1C, [MOCK_MODE]: MOCK_MODE_PRINT },
  });
  // `fitToPrinter` also lists values that are the same as before, so `altersValue` has to sort
  // them out. It must take the number 4 from the fit and the design's '4' as equal.
  const altering = fitToPrinter(fitted, roll).changes.filter((change) => altersValue(fitted, change));
  expect(altering).toEqual([]);
});
