import { Point } from 'fabric';
import type { LabelConfigRecord } from '../../model/records';
import { calculateGrid } from '../../render/label/units';
import { calculateLabelDimensions } from '../../render/labelDimensions';

/** Gives the nearest place where a moved object may stand. */
export type Snap = (place: Point) => Point;

export const toWholeDots: Snap = ({ x, y }) => new Point(Math.round(x), Math.round(y));

export const toGrid = (label: LabelConfigRecord): Snap => {
  const { snapToGrid } = label;
  if (snapToGrid === 0) return toWholeDots;
  if (snapToGrid !== -1) return onGrid(snapToGrid, new Point());
  // The lines that show begin in the label's corner.
  const { width, height } = calculateLabelDimensions(label);
  return onGrid(calculateGrid(label), new Point(-width / 2, -height / 2));
};

const onGrid =
  (step: number, start: Point): Snap =>
  (place) => {
    const { x, y } = place.subtract(start).scalarDivide(step);
    return new Point(Math.round(x), Math.round(y)).scalarMultiply(step).add(start);
  };
