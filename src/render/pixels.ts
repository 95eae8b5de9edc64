import type { StaticCanvas } from 'fabric';
import { roundUp } from '../lib/numbers';
import { rotateImageBuffer180 } from './rotateImageBuffer180';

export interface ReadOptions {
  readonly rotate180?: boolean;
  /** Pixels read beyond the label on every side. */
  readonly margin?: number;
}

/**
 * The pixels that the canvas shows around the design's origin, which is the label's centre: the whole label
 * at zoom 1. Null without a drawing context.
 */
export const getCanvasImageData = (
  canvas: StaticCanvas,
  width: number,
  height: number,
  { rotate180 = false, margin = 0 }: ReadOptions = {},
): ImageData | null => {
  const context = canvas.getContext();
  if (!context) return null;
  // The origin is always on a whole pixel, so the same label is read to the same pixels in any view.
  const [, , , , originX, originY] = canvas.viewportTransform;
  const picture = context.getImageData(
    Math.round(originX - width / 2) - margin,
    Math.round(originY - height / 2) - margin,
    roundUp(width) + 2 * margin,
    roundUp(height) + 2 * margin,
  );
  if (rotate180)
    picture.data.set(
      rotateImageBuffer180(new Uint8Array(picture.data.buffer), picture.width, picture.height),
    );
  return picture;
};
