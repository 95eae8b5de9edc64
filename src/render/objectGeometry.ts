import { type FabricObject, Point } from 'fabric';
import type { LabelConfigRecord } from '../model/records';
import { calculateLabelDimensions } from './labelDimensions';

/** Where an object lies, how large it is and how it is turned: in dots from the label's corner, and in degrees. */
export interface ObjectGeometry {
  /** Of the point by which it is held. */
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly angle: number;
}

/** Null for a label without size. */
export const geometryOf = (object: FabricObject, label: LabelConfigRecord): ObjectGeometry | null => {
  const { width, height } = calculateLabelDimensions(label);
  if (!width || !height) return null;
  const anchor = object.getXY();
  return {
    x: anchor.x + width / 2,
    y: anchor.y + height / 2,
    width: object.getScaledWidth(),
    height: object.getScaledHeight(),
    angle: object.angle,
  };
};

/** Changes parts of it on the canvas. The point by which the object is held stays unless it is moved itself. */
export const setGeometry = (
  object: FabricObject,
  { x, y, width, height, angle }: Partial<ObjectGeometry>,
  label: LabelConfigRecord,
  keepsProportions = false,
): void => {
  if (angle !== undefined) object.set({ angle });
  const scaleX = width && scaleFor(width, object.getScaledWidth(), object.width, object.scaleX);
  const scaleY = height && scaleFor(height, object.getScaledHeight(), object.height, object.scaleY);
  if (keepsProportions && (scaleX || scaleY)) object.scale(scaleX || scaleY!);
  else object.set({ scaleX: scaleX || object.scaleX, scaleY: scaleY || object.scaleY });
  if (x !== undefined || y !== undefined) {
    const { width: labelWidth, height: labelHeight } = calculateLabelDimensions(label);
    const now = object.getXY();
    const left = x === undefined ? now.x : x - labelWidth / 2;
    const top = y === undefined ? now.y : y - labelHeight / 2;
    object.set({ offsetX: 0, offsetY: 0 });
    object.setXY(new Point(left, top));
  }
  object.setCoords();
  // The frame around several selected objects follows.
  object.group?.triggerLayout();
};

/** The scale that gives one side its wanted length. Without a length of its own the side keeps its scale. */
const scaleFor = (wanted: number, shown: number, own: number, scale: number): number => {
  // An outline keeps its thickness.
  const outline = shown - own * scale;
  return own ? Math.max(wanted - outline, 1) / own : scale;
};
