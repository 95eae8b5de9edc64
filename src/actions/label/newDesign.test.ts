/*
 * Calls `firstPage` on states built in memory and compares the changes it returns, by their names
 * for an untouched label and as an empty list for one that differs from its defaults.
 */
import { expect, test } from 'vitest';
import { SHEET_SIZE_HEIGHT } from '../../model/constants';
import { AppStateRecord, LabelConfigRecord } from '../../model/records';
import { firstPage } from './newDesign';

const design = (label: Partial<LabelConfigRecord>, isOpened = false): AppStateRecord => {
  const state = AppStateRecord();
  // `firstPage` only asks whether `saved` is null, and a spread gives an object even from null.
  return { ...state, labelConfig: LabelConfigRecord(label), ...(isOpened && { saved: { ...state.saved! } }) };
};

test('a new label takes all of the first page, and one that is opened its paper only', () => {
  // Many changes share the name `printerConfig`; the set folds them into one.
  const names = (state: AppStateRecord) => [...new Set(firstPage(state).map(({ name }) => name))];
  expect(names(design({}))).toEqual(expect.arrayContaining(['printerConfig', 'roundPercent']));
  expect(names(design({}, true))).toEqual(['printerConfig']);
});

test.each([
  { widthMeasure: '4' },
  { heightMeasure: '2' },
  { metric: true },
  { printerConfig: { [SHEET_SIZE_HEIGHT]: '11' } },
])('a label that somebody has given %j keeps its page', (label) => {
  expect(firstPage(design(label))).toEqual([]);
});
