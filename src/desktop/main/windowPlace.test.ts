/*
 * Checks the arithmetic of window places with plain numbers and no real window. The expected
 * heights are those of Linux, where the title stands above the bounds and room is kept for it.
 */
import { expect, test } from 'vitest';
import type { Bounds } from '../types';
import { newWindowPlace, placeInSight, sizeAtLeast } from './windowPlace';

const size = { width: 1110, height: 768 };

test.each([
  ['1280 × 800', { x: 0, y: 0, width: 1280, height: 800 }],
  ['1366 × 728 beside a taskbar', { x: 60, y: 40, width: 1306, height: 728 }],
  ['1920 × 1080, left of the main display', { x: -1920, y: 0, width: 1920, height: 1080 }],
])('Many windows on %s stay in sight, each at a place of its own', (_, area) => {
  const places: Bounds[] = [];
  // Each window gets the one before as its last, as when a user opens one after another. On 1280 ×
  // 800 x runs 85, 113, 141, 169, then starts again at 0 and goes on to 28.
  for (let count = 0; count < 6; count++) places.push(newWindowPlace(size, area, places, places.at(-1)));
  for (const { x, y, width, height } of places) {
    expect(x).toBeGreaterThanOrEqual(area.x);
    // The title above the bounds, 32 pixels high, has to be on the screen too.
    expect(y - 32).toBeGreaterThanOrEqual(area.y);
    expect(x + width).toBeLessThanOrEqual(area.x + area.width);
    expect(y + height).toBeLessThanOrEqual(area.y + area.height);
  }
  expect(new Set(places.map(({ x, y }) => `${x} ${y}`)).size).toBe(6);
});

// The window leaves no room in either direction, so each step falls back to the same corner until
// the tries run out.
test('A full screen takes further windows all the same', () => {
  const area = { x: 0, y: 0, width: 1110, height: 800 };
  const first = newWindowPlace(size, area, []);
  expect(newWindowPlace(size, area, [first], first)).toEqual(first);
});

test('No window is larger than a screen of few and large pixels, and none has to grow beyond it', () => {
  const area = { x: 0, y: 0, width: 960, height: 540 };
  const fitting = { width: 960, height: 520 };
  // Of the 540 pixels of height 20 go to the title: 520 remain, beginning at y 20.
  expect(placeInSight({ x: 40, y: 60, width: 1400, height: 900 }, area)).toEqual({ x: 0, y: 20, ...fitting });
  expect(sizeAtLeast(fitting, { width: 800, height: 600 }, area)).toEqual(fitting);
  expect(sizeAtLeast({ width: 300, height: 200 }, { width: 800, height: 600 }, area)).toEqual({
    width: 800,
    height: 520,
  });
});

// For the first case x becomes 1280 − 1110 = 170 and y becomes 20 + 780 − 768 = 32. The last one
// shows 280 pixels of its width, more than the 100 needed, and stays.
test.each([
  ['on a display that is gone', { x: 3000, y: 100 }, { x: 170, y: 32 }],
  ['above the screen', { x: 20, y: -300 }, { x: 20, y: 20 }],
  ['with the title above the screen', { x: 20, y: 0 }, { x: 20, y: 20 }],
  ['partly to the right, title in sight', { x: 1000, y: 30 }, { x: 1000, y: 30 }],
])('A stored place %s', (_, stored, expected) => {
  const area = { x: 0, y: 0, width: 1280, height: 800 };
  expect(placeInSight({ ...stored, ...size }, area)).toEqual({ ...expected, ...size });
});
