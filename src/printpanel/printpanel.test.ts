/*
 * Checks the rules behind the print panel as plain functions, with no component drawn: records are
 * built by hand and the results compared. The first tests go from a design's stored settings to
 * the values shown, and from changed fields to the places where they are stored. Later ones read
 * typed text, pick offered settings and printers, and turn printer and queue state into what the
 * button and the progress display show.
 */
import { expect, test } from 'vitest';
import {
  DITHER_CONFIG_THRESHOLD_VALUE,
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_SAVE,
  MOCK_MODE_SHEET,
  PRINTER_COPIES,
  SHEET_PRINT_SKIP,
  SHEET_SIZE_HEIGHT,
} from '../model/constants';
import {
  AppStateRecord,
  LabelConfigRecord,
  PrinterRecord,
  PrintQueueRecord,
  UIStateRecord,
  VariableRecord,
} from '../model/records';
import { labelChangesFor } from './options';
import {
  chosenPrinterText,
  commandNameOf,
  printerChoices,
  printerSelection,
} from './printers/printerChoices';
import { cleanMarkerName, hasLowInk, readSupplies } from './printers/supplies';
import { isPrintingDisabled, printButtonColor } from './printStatus';
import { printValuesOf } from './printValues';
import { jobProgress } from './progress/jobProgress';
import { constantInPlaceOf, copiesForPages, isQuantityActive, normalizeQuantity } from './quantity/quantity';
import { offeredSettings } from './settings/offeredSettings';
import { offsetFromText, steppedOffset } from './tuning/offeredOffsets';

/**
 * Printer settings go in the first argument, fields of the label itself in the second. The config
 * is spread last, so a label can't replace it.
 */
const design = (printerConfig = {}, label = {}) => LabelConfigRecord({ ...label, printerConfig });

test('Batches of sheets show a full page and no skip, whatever is stored', () => {
  const stored = { [PRINTER_COPIES]: 4, [SHEET_PRINT_SKIP]: 5 };
  const shown = printValuesOf(design({ ...stored, [MOCK_MODE]: MOCK_MODE_BATCH_PDF }));
  expect(shown.numberLabelsPerPage).toBe(33);
  expect(shown.fields).toMatchObject({ [PRINTER_COPIES]: 33, [SHEET_PRINT_SKIP]: 0 });
  // Without the batch mode the same stored 4 and 5 come through, so the mode overrides them only
  // while it is set.
  expect(printValuesOf(design(stored)).fields).toMatchObject(stored);
});

test('A page can not be skipped whole, and has a size in the design’s unit', () => {
  const sheet = { [MOCK_MODE]: MOCK_MODE_SHEET, [SHEET_PRINT_SKIP]: 50 };
  // One place has to stay free for a label: with 33 on the page, a stored skip of 50 becomes 33 -
  // 1 = 32.
  expect(printValuesOf(design(sheet)).fields[SHEET_PRINT_SKIP]).toBe(32);
  const metric = { metric: true, widthMeasure: '66.675', heightMeasure: '25.4' };
  const shown = printValuesOf(design(sheet, metric));
  // The height is 11 inches in millimetres, 11 × 25.4 = 279.4; the count stays 33, so page and
  // label are measured in the same unit.
  expect([shown.fields[SHEET_SIZE_HEIGHT], shown.numberLabelsPerPage]).toEqual([279.4, 33]);
});

test('Fields go where they are stored', () => {
  const changes = labelChangesFor({
    fullSVG: true,
    [DITHER_CONFIG_THRESHOLD_VALUE]: 1.2,
    [PRINTER_COPIES]: 3,
    tuneY: '-4',
    fullColor: true,
  });
  // `fullColor` leads to no change at all, and a threshold of 1.2 is stored as 1. Settings inside
  // a config are wrapped in a second name and value, while `fullSVG` is a field of the label.
  expect(changes).toEqual([
    { name: 'fullSVG', value: true },
    { name: 'ditherConfig', value: { name: DITHER_CONFIG_THRESHOLD_VALUE, value: 1 } },
    { name: 'printerConfig', value: { name: PRINTER_COPIES, value: 3 } },
    { name: 'printerConfig', value: { name: 'tuneY', value: '-4' } },
  ]);
});

const ready = PrinterRecord({ id: 'usb' });
const busy = { printQueue: PrintQueueRecord({ spoolingProgress: 0.5 }) };

// Disabled and colour are separate answers: a printer that doesn't respond and a running render
// both disable the button, yet leave it blue.
test.each([
  ['ready', {}, false, 'blue'],
  ['no printer', { selectedPrinter: null }, true, 'red'],
  ['an error', { selectedPrinter: { ...ready, error: 'Head open' } }, true, 'red'],
  ['not responding', { selectedPrinter: { ...ready, notResponding: true } }, true, 'blue'],
  ['printing', busy, true, 'gray'],
  ['rendering', { ui: UIStateRecord({ renderCount: 1 }) }, true, 'blue'],
  ['a batch without folder', { labelConfig: design({ [MOCK_MODE]: MOCK_MODE_SAVE }) }, true, 'red'],
])('The Print button: %s', (_, changes, isDisabled, color) => {
  // The row's changes are spread last, so they replace the ready printer or the idle UI state.
  const state = AppStateRecord({ selectedPrinter: ready, ui: UIStateRecord({ renderCount: 0 }), ...changes });
  expect([isPrintingDisabled(state), printButtonColor(state)]).toEqual([isDisabled, color]);
});

// `toBe` also checks the type: 2.9 is cut to the number 2, while "1.200" stays text as typed. One
// variable is kept, two in a row are not.
test.each([
  ['0', ''],
  ['-3', ''],
  ['abc', ''],
  ['2.9', 2],
  ['1.200', '1.200'],
  ['１２', 12],
  ['{QTY}', '{QTY}'],
  ['{A}{B}', ''],
])('Copies typed as "%s"', (text, value) => expect(normalizeQuantity(text, 'en')).toBe(value));

// Leading digits count and the rest is dropped. A lone minus gives undefined, which callers can
// tell from the empty result of "abc".
test.each([
  ['12abc', 12],
  ['-7', -7],
  ['3.9', 3],
  ['abc', ''],
  ['-', undefined],
])('An offset typed as "%s"', (text, dots) => expect(offsetFromText(text)).toBe(dots));

test('Offsets go on from what is stored, whatever it is written as', () => {
  // A stored "5" is added to as a number, giving 6 and not "51"; empty and null count as 0.
  expect(['5', -1, '', null].map((stored) => steppedOffset(stored, 1))).toEqual([6, 0, 1, 1]);
});

test('A printer shows the value that it will print with: the design’s, its own or the middle one', () => {
  const darkness = (design: object, capabilities: object) => {
    const defaultConfig = { DARKNESS: ['75%', '87.5%', '100%', '112.5%'], ...capabilities };
    return offeredSettings(PrinterRecord({ id: 'usb', defaultConfig }), design)[0]?.current;
  };
  // Of four values the middle one is the third, at index 2.
  expect(darkness({}, {})).toBe('100%');
  expect(darkness({}, { DARKNESS: [7] })).toBe(7);
  expect(darkness({}, { DEFAULT_DARKNESS: '75%' })).toBe('75%');
  expect(darkness({ DARKNESS: '87.5%' }, { DEFAULT_DARKNESS: '75%' })).toBe('87.5%');
  // "30" is not among the offered values, so the design's choice is passed over for the printer's
  // default.
  expect(darkness({ DARKNESS: '30' }, { DEFAULT_DARKNESS: '75%' })).toBe('75%');
  expect(darkness({}, { DARKNESS: [] })).toBeUndefined();
});

test('Quantities: number or variable, more than one, full pages', () => {
  const variables = [VariableRecord({ name: 'QTY' })];
  // A variable has no constant to fall back on and gives an empty value; an empty quantity gives
  // 1.
  expect(['{QTY}', '', 3].map((value) => constantInPlaceOf(value, variables))).toEqual(['', 1, 3]);
  expect(['{QTY}', 2, 1, '', null].map(isQuantityActive)).toEqual([true, true, false, false, false]);
  // The skipped places are missing from the first page only: 1 × 30 - 5 = 25 and 5 × 30 - 5 = 145.
  expect([1, 5].map((pages) => copiesForPages(pages, 30, 5))).toEqual([25, 145]);
});

const preview = PrinterRecord({
  id: 'MockImage',
  defaultConfig: {
    MOCK_TARGET_PRINTER: [
      { id: 'ipp://office', name: 'Office' },
      { id: 'hp', name: 'HP' },
    ],
  },
});

// A target missing from the list is still named: by its id, or by a general text if the id begins
// like a network address. With no printer selected the text is that of the preview, but the
// command name is empty.
test.each([
  ['the preview', preview, null, 'Print Preview', 'Preview'],
  ['a system printer', preview, 'hp', 'HP', 'System-hp'],
  ['a system printer that is gone', preview, 'old', 'old', 'System-old'],
  ['a network printer that is gone', preview, 'ipp://x', 'Unknown Network Printer', 'System-ipp://x'],
  ['no printer yet', null, 'hp', 'Print Preview', ''],
  ['a USB printer; the target is kept', PrinterRecord({ id: 'usb' }), 'hp', 'Bench', 'usb'],
])('The chosen printer: %s', (_, selectedPrinter, target, text, commandName) => {
  const choices = printerChoices([preview, PrinterRecord({ id: 'usb', name: 'ZD421', nickname: 'Bench' })]);
  // The choices are grouped by kind: the network printer comes last although the preview lists it
  // first.
  expect(choices.map(({ kind }) => kind)).toEqual(['preview', 'usb', 'system', 'network']);
  const selection = printerSelection({
    selectedPrinter,
    labelConfig: design({ MOCK_TARGET_PRINTER: target }),
  });
  expect([chosenPrinterText(choices, selection), commandNameOf(selection)]).toEqual([text, commandName]);
});

test('Supplies: only a list of them is read, and low ones are found', () => {
  // "[]" and "{" are too short to be parsed, and 7 is no string. "[null, 3]" is a list, but
  // neither entry passes the check for a name and a level.
  for (const text of ['null', '{"level":5}', '[null, 3]', '[]', '{', 7])
    expect(readSupplies(text)).toEqual([]);
  const supplies = (level: number) => readSupplies(JSON.stringify([{ name: 'Black', level }]));
  // The threshold of 10 is itself low, and so is 0; -1 means unknown and is not.
  expect([10, 11, 0, -1].map((level) => hasLowInk(supplies(level)))).toEqual([true, false, true, false]);
  const names = ['Matte Black Cartridge', 'Photo Cyan', 'Maintenance Kit', 'Yellow Cartridge Kit'];
  // "Cartridge" is removed before "Kit" and only at the end of the name, so "Yellow Cartridge Kit"
  // loses just its last word.
  expect(names.map(cleanMarkerName)).toEqual(['Black', 'Cyan', 'Maintenance', 'Yellow Cartridge']);
});

test('The progress display is open while anything renders, waits or prints', () => {
  const job = { id: '1' } as never;
  expect(jobProgress(PrintQueueRecord())).toMatchObject({ isOpen: false, waiting: 0 });
  // The label under way opens the display but isn't counted as waiting. With no spooling, progress
  // falls back to 100.
  expect(jobProgress(PrintQueueRecord({ job }))).toMatchObject({ isOpen: true, waiting: 0, progress: 100 });
  const both = PrintQueueRecord({ queue: [job, job], spoolingProgress: 0, spoolingRemaining: 8 });
  // 8 labels to render and 2 in the queue make 10; a job without `placed` counts as one. A
  // spooling progress of 0 is not null, so it counts as spooling and stays 0.
  expect(jobProgress(both)).toMatchObject({ isOpen: true, isSpooling: true, waiting: 10, progress: 0 });
});
