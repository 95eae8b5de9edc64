/*
 * Follows labels from raw printer settings to the x and y of one place on the page. The fill-order
 * cases run on the default address sheet, while the centring and tolerance cases build small pages
 * whose numbers can be followed by hand. Lengths are inches from the top-left corner, and null
 * stands for settings or an offset that give no place.
 */
import { expect, test, vi } from 'vitest';
import { composeFillOrderFromCorner, Direction, parseStartCorner } from './fillOrder';
import {
  labelsPerSheet,
  numberColumns,
  numberRows,
  positionFor,
  type SheetGeometry,
  sheetFromPrinterConfig,
} from './geometry';
import { DefaultSheetLetter, measureForDefaultSheet } from './pageSizes';
import { AllSheets, DefaultLoadingSheetLabel } from './templates';

vi.spyOn(console, 'warn').mockImplementation(() => {});

const { sheet: addressSheet, label: addressLabel } = DefaultLoadingSheetLabel;

const rounded = (value: number): number => Number(value.toFixed(4));
/**
 * An order left out stays undefined, so `positionFor` uses its own default, "L_TO_R". A null place
 * passes through unchanged.
 */
const placeOf = (offset: number, order?: string, label = addressLabel, sheet = addressSheet) => {
  const place = positionFor(label, sheet, offset, order);
  return place && [place.column, place.row, rounded(place.x), rounded(place.y)];
};

// The text "0" is truthy, so it is read as a width of 0 and refused, while a width left out takes
// the default in inches, undivided even when `metric` is true.
test.each([
  ['left out, inches', { metric: false }, [8.5, 11, 1]],
  ['left out, metric', { metric: true }, [8.5, 11, 1]],
  ['metric texts', { metric: true, SHEET_SIZE_WIDTH: '215.9', SHEET_SIZE_HEIGHT: '279.4' }, [8.5, 11, 1]],
  ['scale text', { metric: false, SHEET_SIZE_SCALE: '1.5' }, [8.5, 11, 1.5]],
  ['scale without a number', { metric: false, SHEET_SIZE_SCALE: 'x' }, [8.5, 11, 1]],
  ['negative margin', { metric: false, SHEET_MARGIN_LEFT: '-0.1' }, null],
  ['negative gap', { metric: false, SHEET_SPACING_V: -1 }, null],
  ['width "0"', { metric: false, SHEET_SIZE_WIDTH: '0' }, null],
  ['width no number', { metric: false, SHEET_SIZE_WIDTH: 'wide' }, null],
  ['unit unknown', {}, null],
])('page of printer settings: %s', (_, config, expected) => {
  const sheet = sheetFromPrinterConfig(config);
  expect(sheet && [rounded(sheet.width), rounded(sheet.height), sheet.scale]).toEqual(expected);
});

test('every fill order begins in its corner and follows its axis', () => {
  // The sheet holds 3 columns and 10 rows, so by rows offset 4 is column 1 of the second row
  // filled: x = 0.167 + 2.625 + 0.1496 = 2.9416. By columns it is still in column 0, four places
  // from the start.
  const places = Object.values(Direction).map((order) => [order, placeOf(0, order), placeOf(4, order)]);
  expect(places).toEqual([
    ['L_TO_R', [0, 0, 0.167, 0.512], [1, 1, 2.9416, 1.512]],
    ['R_TO_L', [0, 0, 5.875, 0.512], [1, 1, 3.1004, 1.512]],
    ['ROWS_LTR_BTT', [0, 9, 0.167, 9.512], [1, 8, 2.9416, 8.512]],
    ['ROWS_RTL_BTT', [0, 9, 5.875, 9.512], [1, 8, 3.1004, 8.512]],
    ['T_TO_B', [0, 0, 0.167, 0.512], [0, 4, 0.167, 4.512]],
    ['B_TO_T', [0, 9, 0.167, 9.512], [0, 5, 0.167, 5.512]],
    ['COLS_TTB_RTL', [0, 0, 5.875, 0.512], [0, 4, 5.875, 4.512]],
    ['COLS_BTT_RTL', [0, 9, 5.875, 9.512], [0, 5, 5.875, 5.512]],
  ]);
  expect(placeOf(29)).not.toBeNull();
  expect(placeOf(30)).toBeNull();
  expect(placeOf(4, 'SIDEWAYS')).toEqual(placeOf(4, 'L_TO_R'));
});

test('a page without gaps centres its labels', () => {
  const margin = 0.5;
  const sheet: SheetGeometry = {
    ...DefaultSheetLetter,
    ...{ marginTop: margin, marginRight: margin, marginBottom: margin, marginLeft: margin },
    ...{ colSpacing: null, rowSpacing: null },
  };
  const label = { width: 2, height: 3, roundness: 0 };
  // Usable are 7.5 by 10 inches, which gives 3 cells of 2.5 across. The first cell's middle is 0.5
  // + 1.25 = 1.75, less half a label is x = 0.75; from the right, cell 2 gives 6.75 - 1 = 5.75.
  expect([numberColumns(label, sheet), numberRows(label, sheet)]).toEqual([3, 3]);
  expect(placeOf(0, 'L_TO_R', label, sheet)).toEqual([0, 0, 0.75, 0.6667]);
  expect(placeOf(0, 'R_TO_L', label, sheet)).toEqual([0, 0, 5.75, 0.6667]);
});

test.each([
  ['within the tolerance', 2, 3.97, 0, 2],
  ['beyond the tolerance', 2, 3.96, 0, 1],
  ['too small for one', 5, 2, 0, 1],
  ['a label without width', 0, 8.5, 0, 1],
  ['a huge page', 1, 1e9, 0, 1e9],
])('columns: %s', (_, width, pageWidth, colSpacing, expected) => {
  // Without margins the tolerance is 0.035: 3.97 + 0.035 holds two labels of 2 inches, 3.96 +
  // 0.035 falls just short.
  const sheet = { ...DefaultSheetLetter, width: pageWidth, colSpacing };
  expect(numberColumns({ width, height: 1 }, sheet)).toBe(expected);
});

test('every template holds the labels that its maker counts', () => {
  // Guards the table of templates: a mistyped margin or gap that changes how many labels fit shows
  // up here.
  const counts = AllSheets.map(({ label, sheet }) => labelsPerSheet(label, sheet));
  expect(counts).toEqual(AllSheets.map(({ count }) => count));
});

test('start corners and page sizes', () => {
  expect(composeFillOrderFromCorner('bottom-right', 'columns')).toBe('COLS_BTT_RTL');
  expect(parseStartCorner('ROWS_LTR_BTT')).toBe('bottom-left');
  expect(measureForDefaultSheet('DEFAULT_SHEET_A4', false)).toEqual({ width: 8.27, height: 11.69 });
  expect(measureForDefaultSheet('DEFAULT_SHEET_SHIPPING', true)).toEqual({ width: 101.6, height: 152.4 });
});
