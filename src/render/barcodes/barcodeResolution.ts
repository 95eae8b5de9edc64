import type { Values } from '../../lib/values';
import { FREE_ROTATION } from './barcodeOptions';
import { HALF_SIZE, isHalfSize } from './halfSize';

/** How much larger than its place a barcode may become: 203 dots an inch are nearly two thirds of 300. */
const TOLERANCE = 1.02;

/** The renderer draws a module of these with twice as many dots as its scale says. */
const DRAWN_DOUBLE = /azteccode|datamatrix|qrcode/;

/**
 * A barcode's settings for a label with `ratio` times as many dots an inch. Its modules are whole dots, as many as
 * fit into the place that the barcode has on the label; none when not even one does.
 */
export const barcodeAtResolution = (config: Values, ratio: number): Values | null => {
  const isFree = config.rotate === FREE_ROTATION;
  const isDouble = DRAWN_DOUBLE.test(config.bcid);
  const scale = isFree ? Number(config.scale) || 1 : Math.max(1, Math.floor(Number(config.scale) || 1));
  const dotsOfScale = isDouble && (isFree || !isHalfSize(config)) ? 2 : 1;
  const module = scale * dotsOfScale * ratio;
  const dots = Math.floor(module * TOLERANCE);
  if (dots < 1) return null;
  return {
    ...config,
    ...(isFree ? { scale: dots / dotsOfScale } : { scale: dots, [HALF_SIZE]: isDouble }),
    // The bars are as high as before, which the renderer counts in modules.
    ...(config.height && { height: (Number(config.height) * module) / dots }),
  };
};
