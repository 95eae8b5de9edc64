import type { Bounds } from '../../desktop/types';

/** The bounds drawn into the rectangle that covers all displays, made smaller where they are larger. */
export const boundsOnScreen = (bounds: Bounds, displays: readonly Bounds[]): Bounds => {
  if (displays.length === 0) return bounds;
  const left = Math.min(...displays.map((display) => display.x));
  const top = Math.min(...displays.map((display) => display.y));
  const right = Math.max(...displays.map((display) => display.x + display.width));
  const bottom = Math.max(...displays.map((display) => display.y + display.height));
  const width = Math.min(bounds.width, right - left);
  const height = Math.min(bounds.height, bottom - top);
  return {
    x: Math.max(left, Math.min(bounds.x, right - width)),
    y: Math.max(top, Math.min(bounds.y, bottom - height)),
    width,
    height,
  };
};
