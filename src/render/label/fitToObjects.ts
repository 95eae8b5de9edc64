import type { FabricObject } from 'fabric';
import type { LabelConfigRecord } from '../../model/records';
import { calculateLabelDimensions } from '../labelDimensions';
import { measurementToPixels, pixelsToMeasurementString } from './units';

/**
 * The settings of a continuous label cut behind the last of its objects, which lie around its centre; nothing when it
 * fits already. What is hidden on print doesn't count. By whatever side the user has them held, objects keep to the
 * label's beginning then: a label cut at its end would lose them otherwise.
 */
export const fitToObjects = (
  label: LabelConfigRecord,
  objects: readonly FabricObject[],
): LabelConfigRecord | undefined => {
  const boxes = objects
    .filter(({ opacity, isLeftOut }) => opacity === 1 && !isLeftOut)
    .map((object) => object.getBoundingRect());
  if (!label.userContinuous || boxes.length === 0) return;
  const { width, height } = calculateLabelDimensions(label);
  const margin = measurementToPixels(label, Number(label.marginBottomMeasure) || 0);
  const ends = boxes.map((box) => (label.rotate ? box.left + box.width : box.top + box.height));
  const length = label.rotate ? width : height;
  const fitted = Math.max(...ends) + length / 2 + margin;
  if (Math.abs(fitted - length) <= 1) return;
  const measure = pixelsToMeasurementString(label, fitted);
  return label.rotate
    ? { ...label, widthMeasure: measure, originX: 'left' }
    : { ...label, heightMeasure: measure, originY: 'top' };
};
