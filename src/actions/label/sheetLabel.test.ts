/*
 * Checks the changes that `changesForSheet` makes of known page layouts, in inches and in
 * millimetres, and for a turned label. `values` flattens them, with printer settings under their
 * own names.
 */
import { expect, test } from 'vitest';
import { AllSheets, DefaultLoadingSheetLabel } from '../../model/sheets';
import { changesForSheet } from './sheetLabel';

const values = (changes: ReturnType<typeof changesForSheet>) =>
  Object.fromEntries(
    changes.map(({ name, value }) => (name === 'printerConfig' ? [value.name, value.value] : [name, value])),
  );

test('a page layout comes in the unit of the design', () => {
  expect(values(changesForSheet(DefaultLoadingSheetLabel, false))).toMatchObject({
    roundPercent: 0.035,
    widthMeasure: '2.625',
    heightMeasure: '1',
    SHEET_SIZE_WIDTH: '8.5',
    SHEET_MARGIN_TOP: '0.512',
    SHEET_SPACING_H: '0.15',
  });
  // 2.625 inches are 66.675 mm and come out as '66.7', with one decimal. The scale is no length,
  // so 0.985 keeps all three.
  expect(
    values(
      changesForSheet(
        { ...DefaultLoadingSheetLabel, sheet: { ...DefaultLoadingSheetLabel.sheet, scale: 0.985 } },
        true,
      ),
    ),
  ).toMatchObject({
    widthMeasure: '66.7',
    heightMeasure: '25.4',
    SHEET_SIZE_WIDTH: '215.9',
    SHEET_MARGIN_TOP: '13',
    SHEET_SPACING_H: '3.8',
    SHEET_SIZE_SCALE: '0.985',
  });
});

test('a turned label swaps its sides, and a maker gives the sheet its name', () => {
  // The first turned layout in the list is taken; another one put before it could change the
  // expected name.
  const tags = AllSheets.find(({ label }) => label.rotate)!;
  expect(values(changesForSheet(tags, false))).toMatchObject({
    rotate: true,
    widthMeasure: String(tags.label.height),
    heightMeasure: String(tags.label.width),
    SHEET_NAME: 'Generic Plant-Tags',
  });
});
