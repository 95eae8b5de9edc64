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

test('only the measures that the label has', () => {
  const shape = LabelShapeRecord({ barWidth: '1' });
  const label = { ...LabelConfigRecord({ shape }), marginBottomMeasure: null as never };
  expect(calculateLabelDimensions(label)).toEqual({ width: 787.5, height: 300, shape: { barWidth: 300 } });
});
