/*
 * Checks align with hand-made boxes: a table compares the place where the moved box ends up, and a
 * second test compares the guides. Zoom is 1 in both, so the margin is 4 dots. Stacks are given
 * top first, so the order of their entries is part of each case.
 */
import { expect, test } from 'vitest';
import { align, type Box } from './alignment';

const box = (x: number, y: number, width = 40, height = 20): Box => ({
  x,
  y,
  halfWidth: width / 2,
  halfHeight: height / 2,
});
/**
 * Keeps the moved box's place in the stack. The centre line is matched at this entry too, so the
 * label wins over boxes listed before it.
 */
const itself = null;

test.each<[string, Box, (Box | null)[], [x: number, y: number]]>([
  ['4 dots left of the centre line', box(-4, 60), [itself], [0, 60]],
  ['4 dots right of it', box(4, 60), [itself], [0, 60]],
  ['5 dots off', box(5, 60), [itself], [5, 60]],
  ['the middle of the label', box(-3, 3), [itself], [0, 0]],
  ['left edge beside left edge', box(103, 60), [itself, box(110, 200, 60)], [100, 60]],
  ['top edge beside top edge', box(60, 103), [itself, box(200, 110, 40, 40)], [60, 100]],
  ['left edge beside right edge', box(142, 60), [itself, box(100, 200)], [142, 60]],
  // Centres and both edges agree within the margin: the right edges decide.
  ['another one a little wider', box(101, 60), [itself, box(100, 200, 42)], [101, 60]],
  ['two others: the lower one decides', box(101, 60), [box(98, 200), itself, box(103, 300)], [103, 60]],
  ['the label over a higher one', box(1, 60), [box(3, 200), itself], [0, 60]],
  ['a lower one over the label', box(1, 60), [itself, box(3, 200)], [3, 60]],
])('lines up: %s', (_, moved, stack, [x, y]) => {
  expect(align(moved, stack, 1)).toMatchObject({ x, y });
});

test('guides join what is lined up, and only that', () => {
  const { guides } = align(box(101, 60), [itself, box(100, 200), box(104, 300)], 1);
  // Both are near, but the object can only stand at one place.
  const spans = guides.map(({ isUpright, at, from, to }) => [isUpright, at, from, to]);
  // The last match puts the middle at 104, which drops the guide at 100. The ends are 60 - 10 - 5
  // = 45 and 300 + 10 + 5 = 315.
  expect(spans).toEqual([
    [true, 104, 45, 315],
    [true, 84, 45, 315],
    [true, 124, 45, 315],
  ]);
});
