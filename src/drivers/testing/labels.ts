/*
 * Builds a print job from an unpacked picture, four bytes for each pixel, in which the given dots
 * are opaque black.
 */
import { PrintJobRecord } from '../../model/records';

/** A job whose picture is blank but for the given dots. */
export const jobWithDots = (
  [imageWidth, imageHeight]: readonly [number, number],
  dots: readonly (readonly [x: number, y: number])[],
  values: Partial<PrintJobRecord> = {},
): PrintJobRecord => {
  // On a little-endian machine the bytes lie as red, green, blue, alpha, so this is transparent
  // white.
  const pixels = new Uint32Array(imageWidth * imageHeight).fill(0x00ffffff);
  for (const [x, y] of dots) pixels[y * imageWidth + x] = 0xff000000;
  const picture = { image: new Uint8Array(pixels.buffer), imageWidth, imageHeight };
  return PrintJobRecord({ ...picture, labelSize: { width: 1, height: 1 }, ...values });
};
