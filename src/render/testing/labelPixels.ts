import type { StaticCanvas } from 'fabric';
import { roundUp } from '../../lib/numbers';

/** The pixels that the canvas shows around the design's origin, which is the label's centre: the whole label at zoom 1. */
export const getCanvasImageData = (canvas: StaticCanvas, width: number, height: number): ImageData => {
  const [, , , , originX, originY] = canvas.viewportTransform;
  const corner = [Math.round(originX - width / 2), Math.round(originY - height / 2)] as const;
  return canvas.getContext().getImageData(...corner, roundUp(width), roundUp(height));
};
