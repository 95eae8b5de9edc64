/*
 * Checks the names that `OwnFileNames` gives to the jobs of one print, first by themselves and
 * then with the row numbers of `numberInList`. Upper and lower case count as the same name
 * throughout.
 */
import { expect, test } from 'vitest';
import { MOCK_SAVE_FILENAME } from '../model/constants';
import { AppStateRecord, ImportRecord, LabelConfigRecord, PrintJobRecord } from '../model/records';
import { numberInList, OwnFileNames } from './ownFileNames';

test.each([
  [
    [
      ['Ann Lee', 1],
      ['ann lee', 1],
    ],
    ['Ann Lee', 'ann lee (2)'],
  ],
  // Two copies of "B" are the files "B-1" and "B-2".
  [
    [
      ['B', 2],
      ['B-1', 1],
      ['B-2', 1],
    ],
    ['B', 'B-1 (2)', 'B-2 (2)'],
  ],
  [
    [
      ['B-2', 1],
      ['B', 2],
      ['B', 3],
    ],
    ['B-2', 'B (2)', 'B (3)'],
  ],
] as const)('labels and copies %j are saved as %j', (labels, names) => {
  // In the last case "B-2" is taken, which "B" with two copies would write too, so it becomes "B
  // (2)". The next "B" goes on counting from there and gets 3.
  const own = new OwnFileNames();
  const given = labels.map(([name, totalCopies]) =>
    own.give(PrintJobRecord({ config: { [MOCK_SAVE_FILENAME]: name }, totalCopies })),
  );
  expect(given.map(({ config }) => config[MOCK_SAVE_FILENAME])).toEqual(names);
});

test('rows with the same name keep their files, whichever of them are printed', () => {
  const data = ['Ann', 'Bo', 'ann', 'Ann'].map((NAME) => ({ NAME }));
  const labelConfig = LabelConfigRecord({ printerConfig: { [MOCK_SAVE_FILENAME]: 'Test {NAME}' } });
  const design = AppStateRecord({ labelConfig, dataImport: ImportRecord({ header: ['NAME'], data }) });
  const printed = (...rows: number[]) => {
    // Each call is a print of its own with no names taken yet, so equal results can only come from
    // the place in the data.
    const own = new OwnFileNames(numberInList({ design, wanted: { copies: 1, sets: 1, rows } }));
    return rows.map((row) => {
      const config = { [MOCK_SAVE_FILENAME]: `Test ${data[row]!.NAME}` };
      return own.give(PrintJobRecord({ config, variables: { 'TV:$ROW': row + 1 } })).config[
        MOCK_SAVE_FILENAME
      ];
    });
  };
  expect(printed(0, 1, 2, 3)).toEqual(['Test Ann', 'Test Bo', 'Test ann (2)', 'Test Ann (3)']);
  // Row 4 is the third "ann" of the list, so it is 3 even when printed first.
  expect(printed(3, 0)).toEqual(['Test Ann (3)', 'Test Ann']);
  expect(printed(2)).toEqual(['Test ann (2)']);
});
