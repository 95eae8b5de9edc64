import { expect, test } from 'vitest';
import { LabelConfigRecord, LabelShapeRecord } from '../model/records';
import { calculateLabelDimensions } from './labelDimensions';

test.each([
  [
    { widthMeasure: '2.625', heightMeasure: '1' },
    { width: 787.5, height: 300 },
  ],
  [
    { widthMeasure: '30', heightMeasure: '0.1' },
    { width: 7200, height: 75 },
  ],
  [
    { widthMeasure: 'wide', heightMeasure: '2.5in' },
    { width: 75, height: 750 },
  ],
  [
    { widthMeasure: '50.8', heightMeasure: '5', metric: true },
    { width: 600, height: 75 },
  ],
  [{ marginBottomMeasure: '4' }, { marginBottom: 900 }],
])('%j', (measures, dots) => {
  expect(calculateLabelDimensions(LabelConfigRecord(measures))).toMatchObject(dots);
});

test.each([
  {
    metric: false,
    smallest: 250,
    largest: 24_000,
    dotsOf: (length: number, dpi: number) => (length * dpi) / 1000,
  },
  {
    metric: true,
    smallest: 64,
    largest: 6096,
    dotsOf: (length: number, dpi: number) => (length * dpi) / 254,
  },
])('no size has a dot too many (metric: $metric)', ({ metric, smallest, largest, dotsOf }) => {
  const wrong: string[] = [];
  for (const dpi of [203, 300, 600, 1200])
    for (let length = smallest; length <= largest; length++) {
      const widthMeasure = String(length / (metric ? 10 : 1000));
      const { width } = calculateLabelDimensions(LabelConfigRecord({ widthMeasure, metric, dpi }));
      if (Math.ceil(width) !== Math.ceil(dotsOf(length, dpi)))
        wrong.push(`${widthMeasure} at ${dpi}: ${width}`);
    }
  expect(wrong).toEqual([]);
});

test('only the measures that the label has', () => {
  const shape = LabelShapeRecord({ barWidth: '1' });
  const label = { ...LabelConfigRecord({ shape }), marginBottomMeasure: null as never };
  expect(calculateLabelDimensions(label)).toEqual({ width: 787.5, height: 300, shape: { barWidth: 300 } });
});
