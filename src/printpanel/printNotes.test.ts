/*
 * Checks which notes `printNotes` gives before a print. `design` builds a whole app state from a
 * few departures, so a table row shows only what matters for its outcome. Many causes of a note
 * stand beside a near miss that must stay silent.
 */
import { expect, test } from 'vitest';
import { dataSourceRecordForFilename } from '../import/dataSource';
import { MOCK_TARGET_PRINTER, MockPrinterId, PRINTER_COPIES, PRINTER_ROWS } from '../model/constants';
import { appStateWithCanvas } from '../model/designFile';
import {
  AppStateRecord,
  CanvasRecord,
  ImportRecord,
  LabelConfigRecord,
  PrinterRecord,
  VariableRecord,
} from '../model/records';
import { CALC_NEXT_KEY, KIND_PREFIX_CALC } from '../model/variableKinds';
import { printNotes } from './printNotes';

const preview = PrinterRecord({ id: MockPrinterId });
/**
 * The same preview printer, now with one real printer behind it. A target 'Office' can be found
 * there, a target 'Lab' can't.
 */
const office = { ...preview, defaultConfig: { [MOCK_TARGET_PRINTER]: [{ id: 'Office', name: 'Office' }] } };
/**
 * The design below remembers this printer by id. Leaving it out of `printers` is what makes it
 * "not connected".
 */
const zebra = PrinterRecord({ id: 'Zebra-1', name: 'ZD421' });

interface Design {
  /**
   * The text in the NAME variable. The row that shows holds 'Bo', so any other text counts as
   * typed over it.
   */
  readonly typed?: string;
  readonly rows?: string;
  readonly copies?: string;
  /**
   * Columns that the data had before and has no longer.
   */
  readonly lost?: readonly string[];
  readonly isEmpty?: boolean;
  readonly printers?: readonly PrinterRecord[];
  /** Behind the preview printer. */
  readonly target?: string;
  /** Of a counter whose next new number is 0007. */
  readonly serial?: string;
}

/** A list of Ann and Bo, whose second row shows. */
const design = ({
  typed = 'Bo',
  rows,
  copies,
  lost = [],
  isEmpty = false,
  printers = [preview, zebra],
  target,
  serial = '0007',
}: Design) => {
  // Which variables are in use matters: SIZE is, so its loss is reported, while no variable is
  // called COLOR. QTY is in use only when copies are given, because the copies refer to it.
  const variables = [
    VariableRecord({ name: 'NAME', value: typed, inUse: true, dataBacked: true }),
    VariableRecord({ name: 'SIZE', value: '', inUse: true }),
    VariableRecord({ name: 'QTY', value: '', inUse: Boolean(copies) }),
    VariableRecord({
      name: 'NO',
      kind: KIND_PREFIX_CALC,
      value: serial,
      inUse: true,
      config: { [CALC_NEXT_KEY]: '0007' },
    }),
  ];
  // The last printer of the list is the selected one: Zebra by default, the preview printer when
  // it stands alone. `selectedRow` counts from zero, so 1 is the row that the notes call Row 2.
  const state = AppStateRecord({
    printers,
    selectedPrinter: printers.at(-1),
    designPrinter: target ? { ...preview, nickname: null } : { id: zebra.id, nickname: null, name: 'ZD421' },
    labelConfig: LabelConfigRecord({
      printerConfig: { [PRINTER_ROWS]: rows, [PRINTER_COPIES]: copies, [MOCK_TARGET_PRINTER]: target },
    }),
    dataImport: ImportRecord({
      header: ['NAME'],
      data: [{ NAME: 'Ann' }, { NAME: 'Bo' }],
      selectedRow: 1,
      lostColumns: lost,
      dataSource: dataSourceRecordForFilename('/lists/orders.csv'),
      isEmpty,
    }),
  });
  // The variables belong to the canvas and not to the state record, so they are joined to it last.
  return appStateWithCanvas(state, CanvasRecord({ variables }));
};

/**
 * Matches a part of the note only, so the text around it may change without failing the rows.
 */
const typedOver = [expect.stringContaining('Row 2 prints as it is in the list: "Bo", not "Bob".')];

// Typed text matters only if Row 2 prints from the list: 'ALL' and 'NAME=Bo' include it, '1'
// leaves it out, and '1-x' can't be read. With no rows given there is no note either. For the
// counter, 0003 lies below the next number 0007 and may have been used, 0100 lies above it, and
// 'B-0001' belongs to another series and isn't compared.
test.each<[string, Design, unknown]>([
  ['a plain print', { rows: 'ALL' }, []],
  ['a text typed over the row that shows', { typed: 'Bob' }, []],
  ['one that prints among others', { typed: 'Bob', rows: 'ALL' }, typedOver],
  ['one that a condition chooses', { typed: 'Bob', rows: 'NAME=Bo' }, typedOver],
  ['one that does not print', { typed: 'Bob', rows: '1' }, []],
  ['rows that nobody can read', { typed: 'Bob', rows: '1-x' }, []],
  [
    'a lost column',
    { lost: ['SIZE'] },
    ['The data has no column SIZE any more. The labels print without it.'],
  ],
  ['one that the label shows no longer', { lost: ['COLOR'] }, []],
  ['the lost column of the copies', { lost: ['QTY'], copies: '{QTY}' }, ['Copies: QTY is missing']],
  ['an empty list', { isEmpty: true }, ['orders.csv is empty. The label shows a row that it had before.']],
  [
    'a printer that is off',
    { printers: [preview] },
    ['ZD421 is not connected. Print Preview prints in its place.'],
  ],
  ['a printer of the system', { printers: [office], target: 'Office' }, []],
  [
    'one that this computer does not have',
    { printers: [office], target: 'Lab' },
    ['Lab is not connected. Please choose another printer.'],
  ],
  [
    'a number that was sent back',
    { serial: '0003' },
    ['NO 0003 may have printed before. The Data tab returns to the highest number.'],
  ],
  ['a number that is skipped to', { serial: '0100' }, []],
  ['a number of another series', { serial: 'B-0001' }, []],
])('before %s a person reads what he should know', (_, of, notes) => {
  // The whole list is compared, so a surplus note fails a row just as a missing one does.
  expect(printNotes(design(of))).toEqual(notes);
});
