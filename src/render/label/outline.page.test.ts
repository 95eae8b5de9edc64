/*
 * Checks label outlines by asking the browser whether points lie inside the path, so the path data
 * may be written differently as long as the shape stays the same. Each case gives points close to
 * either side of an edge, which pins the edge down to a few dots. Every case runs lying and
 * upright, and every point is tried in all four quarters.
 */
import { expect, test } from 'vitest';
import { LabelConfigRecord, LabelShapeRecord } from '../../model/records';
import { labelOutlinePath } from './outline';

type Point = readonly [number, number];

/**
 * At 100 dots per inch, a point's coordinates are hundredths of an inch: a bar 0.4 high in a label
 * 1 high starts at 30, between the points at 29 and 31.
 */
const label = (widthMeasure: string, heightMeasure: string, roundPercent: number, shape = {}) =>
  LabelConfigRecord({ widthMeasure, heightMeasure, roundPercent, shape: LabelShapeRecord(shape), dpi: 100 });

/**
 * Never drawn on; it only answers the questions about points, and without a transform these are in
 * the path's own coordinates.
 */
const context = document.createElement('canvas').getContext('2d')!;

/** Each outline with points just inside and just outside of it, all given for the top left quarter. */
test.each<[string, LabelConfigRecord, readonly Point[], readonly Point[]]>([
  [
    'rounded',
    label('4', '2', 0.05),
    [
      [7, 7],
      [1, 21],
    ],
    [
      [5, 5],
      [1, 12],
    ],
  ],
  ['square', label('4', '2', 0), [[1, 1]], []],
  [
    'stadium',
    label('4', '2', 0.499),
    [
      [31, 31],
      [1, 99],
    ],
    [
      [28, 28],
      [1, 80],
    ],
  ],
  ['stadium of a short barbell', label('3', '2', 0.5), [[31, 31]], [[28, 28]]],
  [
    'barbell',
    label('4', '1', 0.5, { barHeight: '0.4' }),
    [
      [200, 31],
      [16, 16],
      [95, 31],
    ],
    [
      [200, 29],
      [13, 13],
      [102, 29],
    ],
  ],
  [
    'barbell with rounded corners',
    label('4', '1', 0.5, { barHeight: '0.4', inRadiusPercent: 0.5 }),
    [[98, 29]],
    [[106, 26]],
  ],
  [
    'barbell of two circles',
    label('4', '1', 0.5),
    [
      [50, 1],
      [99, 49],
    ],
    [
      [102, 49],
      [200, 48],
    ],
  ],
  [
    'steps',
    label('4', '1', 0, { barWidth: '2', barHeight: '0.4' }),
    [
      [99, 1],
      [101, 31],
    ],
    [[101, 29]],
  ],
  [
    'shoulders flatter than 45 degrees',
    label('4', '1', 0, { barWidth: '2', barHeight: '0.4', tWidth: '0.6' }),
    [
      [69, 16],
      [41, 1],
      [90, 29],
    ],
    [
      [71, 14],
      [60, 1],
      [98, 28],
    ],
  ],
  [
    'shoulders steeper than 45 degrees',
    label('4', '1', 0, { barWidth: '2', barHeight: '0.4', tWidth: '0.1' }),
    [
      [94, 15],
      [89, 1],
    ],
    [
      [96, 15],
      [99, 28],
    ],
  ],
  ['a bar larger than the label', label('2', '1', 0, { barWidth: '9', barHeight: '9' }), [[0.8, 0.8]], []],
])('%s', (_name, config, inside, outside) => {
  for (const upright of [false, true]) {
    // Only the label's measures are swapped. The bar's stay, so they have to be taken along and
    // across the label, not as horizontal and vertical.
    const turned = upright
      ? { ...config, widthMeasure: config.heightMeasure, heightMeasure: config.widthMeasure }
      : config;
    const path = new Path2D(labelOutlinePath(turned));
    const [width, height] = [Number(turned.widthMeasure) * 100, Number(turned.heightMeasure) * 100] as const;
    const contains = ([along, across]: Point): boolean => {
      const [x, y] = upright ? [across, along] : [along, across];
      const corners: Point[] = [
        [x, y],
        [width - x, y],
        [x, height - y],
        [width - x, height - y],
      ];
      // The same fill rule as the one that the label's shape and the grid's clipping use.
      const found = corners.map((corner) => context.isPointInPath(path, ...corner, 'evenodd'));
      // With all four answers alike, the first can stand for them. In a label of 400 by 200, the
      // point 7, 7 is also tried at 393, 7 and 7, 193 and 393, 193.
      expect(new Set(found).size, `${along}, ${across} alike in all quarters`).toBe(1);
      return found[0]!;
    };
    for (const point of inside) expect(contains(point), `${point} inside`).toBe(true);
    for (const point of outside) expect(contains(point), `${point} outside`).toBe(false);
  }
});
