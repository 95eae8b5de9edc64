/*
 * Converts one label from inches to millimetres and its width back again, with a measure that is
 * no number and a printer setting that is no measure.
 */
import { expect, test } from 'vitest';
import { SHEET_SIZE_WIDTH } from '../../model/constants';
import { LabelConfigRecord, LabelShapeRecord } from '../../model/records';
import { convertMeasures } from './labelMeasures';

test('measures go to the other unit and back', () => {
  const label = LabelConfigRecord({
    widthMeasure: '2.625',
    heightMeasure: 'tall',
    shape: LabelShapeRecord({ barWidth: '0.5' }),
    printerConfig: { [SHEET_SIZE_WIDTH]: 8.5, OTHER: '2' },
  });
  const metric = convertMeasures({ ...label, metric: true });
  expect(metric).toMatchObject({
    widthMeasure: '66.675',
    heightMeasure: null,
    shape: { barWidth: '12.7', tWidth: null },
    printerConfig: { [SHEET_SIZE_WIDTH]: '215.9', OTHER: '2' },
  });
  // 66.675 / 25.4 gives 2.625 again.
  expect(convertMeasures({ ...metric, metric: false })).toMatchObject({ widthMeasure: '2.625' });
});
