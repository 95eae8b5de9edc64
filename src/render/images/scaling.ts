import type { FabricObject } from 'fabric';

/** The scale, raised where needed so that the picture keeps at least one pixel on each side. */
export const safeScaleForMinimumPixel = (scale: number, width: number, height: number): number =>
  Math.max(scale, 1 / (width || 1), 1 / (height || 1));

/** The nearest scale that makes the measure a whole number of pixels. */
export const safeScaleForWholeMeasure = (scale: number, measure: number): number =>
  Math.round(measure * scale) / measure;

/** The object's size on the canvas before any rotation. */
export const getUnrotatedDimensions = (object: FabricObject): { width: number; height: number } => ({
  width: object.width * (object.scaleX || 1),
  height: object.height * (object.scaleY || 1),
});

/** Scales an object that has the scale 1 to a width; its height follows. */
export const scaleToUnrotatedWidth = (object: FabricObject, width: number): void => {
  object.scale(width / getUnrotatedDimensions(object).width);
};

export const scaleToUnrotatedHeight = (object: FabricObject, height: number): void => {
  object.scale(height / getUnrotatedDimensions(object).height);
};
