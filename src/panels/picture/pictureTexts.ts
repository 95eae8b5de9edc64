import { roundToPrecision } from '../../lib/numbers';

// What the fields of pictures write and show.

/** The hidden colours with one more or one less. */
export const toggledColor = (hidden: readonly string[], color: string): string =>
  (hidden.includes(color) ? hidden.filter((other) => other !== color) : [color, ...hidden]).join(',');

/** A side that later pictures are fitted to, added to those that are or taken away. */
export const toggledSide = (sides: string, side: 'width' | 'height'): string =>
  sides.includes(side) ? sides.replace(side, '') : sides + side;

/** With one decimal at most: the size of a loaded picture changes with each one. */
export const shortScale = (scale: number): string => String(roundToPrecision(roundToPrecision(scale, 2), 1));

/** Names choose pictures in data and texts, where these characters have a meaning of their own. */
export const sanitizeName = (name: string): string => name.replace(/[,/#!$%^&*;:{}=`~()]/g, '');
