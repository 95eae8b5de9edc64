/*
 * Compares the end points and lengths of arcs with values known from geometry.
 */
import { expect, test } from 'vitest';
import { arcLength, arcPath, curvePlacement } from './arc';

const ends = (path: string): number[][] => {
  const numbers = path.match(/-?[\d.]+/g)!.map(Number);
  return [numbers.slice(0, 2), numbers.slice(-2)];
};

// The path begins at the placement's end angle. For left top, 270 to 360 degrees, that is 100 0;
// it stops at 270 degrees, where a sine of -1 becomes y = 50, since y points down.
test.each([
  ['center', 'bottom', [-100, 0], [100, 0]],
  ['center', 'top', [100, 0], [-100, 0]],
  ['left', 'top', [100, 0], [0, 50]],
  ['right', 'center', [0, -50], [0, 50]],
  ['center', 'center', [100, 0], [100, 0]],
])('anchored %s %s, the arc runs clockwise on the screen', (originX, originY, start, end) => {
  expect(ends(arcPath(curvePlacement(originX, originY), 200, 50))).toEqual([start, end]);
});

test('arcs are as long as they should be', () => {
  const half = curvePlacement('center', 'bottom');
  expect(arcLength(half, 200, 100)).toBeCloseTo(100 * Math.PI, 5);
  // Half an ellipse with the half axes 100 and 50.
  expect(arcLength(half, 200, 50)).toBeCloseTo(242.211, 3);
  expect(arcLength(half, 0, 0)).toBe(0);
});
