import { expect, test } from 'vitest';
import { LabelConfigRecord } from '../../model/records';
import { computeAdaptiveRulerStyle, computeRulerThickness, hashes, rulerNumbers } from './rulerLayout';

const inches = LabelConfigRecord({ dpi: 300 });

test.each([
  ['eighths of an inch', inches, 787.5, 37.5, [300, 600]],
  ['sixteenths when the grid is fine', { ...inches, snapToGrid: -1 }, 787.5, 18.75, [300, 600]],
  [
    'millimetres, whose last centimetre has no room',
    { ...inches, metric: true },
    (50 / 25.4) * 300,
    11.81,
    [1, 2, 3, 4].map((cm) => cm * 118.11),
  ],
])('a ruler counts in %s', (_, labelConfig, length, step, major) => {
  const ticks = hashes(labelConfig, length);
  expect(ticks[0].position).toBeCloseTo(step, 2);
  expect(ticks.at(-1)!.position).toBeLessThan(length - 5.5);
  const positions = ticks.filter(({ kind }) => kind === 'major').map(({ position }) => position);
  expect(positions.map((position) => Math.round(position))).toEqual(major.map(Math.round));
});

test('the strip is thicker for larger labels, with its text and ticks beside each other', () => {
  expect([100, 406, 787.5, 1015, 5000].map(computeRulerThickness)).toEqual([36, 41, 46, 50, 50]);
  expect(computeAdaptiveRulerStyle(35)).toEqual({
    fontSize: 12,
    textInset: 10,
    tickLength: { major: 16, medium: 12, minor: 7 },
  });
  expect(computeAdaptiveRulerStyle(50)).toMatchObject({ fontSize: 18, textInset: 15 });
});

test('numbers without room beside the last one are left out', () => {
  const ticks = Array.from({ length: 12 }, (_, i) => ({ position: (i + 1) * 21, kind: 'major' as const }));
  expect(rulerNumbers(ticks, 12).map(({ text }) => text)).toEqual([
    '1',
    '2',
    '3',
    '4',
    '5',
    '6',
    '7',
    '8',
    '9',
    '10',
    '12',
  ]);
});
