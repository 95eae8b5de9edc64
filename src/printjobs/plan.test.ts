/*
 * Checks the order and number of planned labels, written as short texts. `planRows` plans rows of
 * a list, `planValues` a count of labels from given values, and `labelsAfter` what remains once
 * some have printed. Equal copies are one entry with a higher `jobCopies`; copies that are
 * rendered one by one are an entry each.
 */
import { expect, test } from 'vitest';
import { labelsAfter, type PlannedLabel, planRows, planValues } from './plan';

/** Each label as "source copy/copies set xJobCopies". */
const texts = (labels: readonly PlannedLabel[]): string =>
  labels
    .map(({ source, copy, copies, set, jobCopies }) => `${source} ${copy}/${copies} s${set} x${jobCopies}`)
    .join(', ');

// Unless a case says otherwise, rows 0 and 1 print two copies in two sets, which makes eight
// labels. In the last case row 0 has 0 * 3 copies and drops out.
test.each([
  ['the printer repeats equal copies', {}, '0 1/2 s1 x2, 1 1/2 s1 x2, 0 1/2 s2 x2, 1 1/2 s2 x2'],
  [
    'copies with a counter are rendered one by one',
    { rendersEachCopy: true },
    '0 1/2 s1 x1, 0 2/2 s1 x1, 1 1/2 s1 x1, 1 2/2 s1 x1, 0 1/2 s2 x1, 0 2/2 s2 x1, 1 1/2 s2 x1, 1 2/2 s2 x1',
  ],
  [
    'collated, all rows come once for each copy',
    { isCollated: true, sets: 1, rendersEachCopy: true },
    '0 1/2 s1 x1, 1 1/2 s1 x1, 0 2/2 s1 x1, 1 2/2 s1 x1',
  ],
  ['rows with no copies are left out', { copiesOf: (row: number) => row * 3, sets: 1 }, '1 1/3 s1 x3'],
])('%s', (_, how, expected) => {
  const common = { rows: [0, 1], sets: 2, copiesOf: () => 2, isCollated: false, rendersEachCopy: false };
  expect(texts(planRows({ ...common, ...how }))).toBe(expected);
});

test('a barcode scanned into "Copies" prints nothing', () => {
  const scanned = { sets: 1, isCollated: false, rendersEachCopy: true };
  // One row in one set: the copies alone make the total, and the plan throws instead of returning
  // a list.
  expect(() => planRows({ ...scanned, rows: [0], copiesOf: () => 95212340 })).toThrow(
    'This would print 95,212,340 labels. At most 1,000,000 print at once.',
  );
  expect(() => planValues({ ...scanned, count: 1, copiesOf: () => 1, sets: 4006381333931 })).toThrow(
    'At most',
  );
});

test('given values print all their copies of a set before the next set', () => {
  const values = { count: 1, copiesOf: () => 2, sets: 3 };
  expect(texts(planValues({ ...values, rendersEachCopy: true }))).toBe(
    '0 1/2 s1 x1, 0 2/2 s1 x1, 0 1/2 s2 x1, 0 2/2 s2 x1, 0 1/2 s3 x1, 0 2/2 s3 x1',
  );
  expect(texts(planValues({ ...values, rendersEachCopy: false }))).toBe(
    '0 1/2 s1 x2, 0 1/2 s2 x2, 0 1/2 s3 x2',
  );
});

test('what is left of a print begins in the middle of equal copies', () => {
  const how = { sets: 1, copiesOf: () => 3, isCollated: false, rendersEachCopy: false };
  const plan = planRows({ rows: [0, 1, 2], ...how });
  // Four labels are row 0's three and one of row 1. Row 1 keeps its "1/3", and only `jobCopies`
  // falls from 3 to 2.
  expect(texts(labelsAfter(4, plan))).toBe('1 1/3 s1 x2, 2 1/3 s1 x3');
  // Nine is all of 3 rows with 3 copies, so nothing is left.
  expect(labelsAfter(9, plan)).toEqual([]);
});
