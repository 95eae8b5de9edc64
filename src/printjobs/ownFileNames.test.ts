import { expect, test } from 'vitest';
import { MOCK_SAVE_FILENAME } from '../model/constants';
import { PrintJobRecord } from '../model/records';
import { OwnFileNames } from './ownFileNames';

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
  const own = new OwnFileNames();
  const given = labels.map(([name, totalCopies]) =>
    own.give(PrintJobRecord({ config: { [MOCK_SAVE_FILENAME]: name }, totalCopies })),
  );
  expect(given.map(({ config }) => config[MOCK_SAVE_FILENAME])).toEqual(names);
});
