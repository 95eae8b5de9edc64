// Thresholds that vary from pixel to pixel, by a repeated pattern or by chance.

const SIDE = 8;

/** Turns each level of the plane into 0 or 255 by a pattern; subtype 1 is the halftone. */
export const applyPattern = (plane: Uint8Array, width: number, height: number, subtype: number): void => {
  const pattern = subtype === 1 ? halftone : ordered;
  let at = 0;
  for (let row = 0; row < height; row++) {
    const first = (row % SIDE) * SIDE;
    for (let column = 0; column < width; column++, at++) {
      plane[at] = whiteAbove(pattern[first + (column % SIDE)]!, plane[at]!);
    }
  }
};

/** Turns each level of the plane into 0 or 255 by chance, the same way every time. */
export const applyNoise = (plane: Uint8Array): void => {
  let state = 0x9e3779b9;
  for (let at = 0; at < plane.length; at++) {
    state ^= state << 13;
    state ^= state >>> 17;
    state ^= state << 5;
    // 0 to 254: white stays white, and black stays black.
    plane[at] = whiteAbove(((state >>> 16) * 255) >>> 16, plane[at]!);
  }
};

/** All bits set when the level is above the threshold, else none: a branch would be guessed wrongly half the time. */
export const whiteAbove = (threshold: number, level: number): number => (threshold - level) >> 31;

/** Levels at which the cells turn white, spread evenly over 0 to 254 in the order of their rank. */
const thresholds = (rank: (x: number, y: number) => number): Uint8Array => {
  const cells = Array.from({ length: SIDE * SIDE }, (_, cell) => ({
    cell,
    rank: rank(cell % SIDE, Math.floor(cell / SIDE)),
  })).sort((a, b) => a.rank - b.rank || a.cell - b.cell);
  const levels = new Uint8Array(cells.length);
  cells.forEach(({ cell }, place) => {
    levels[cell] = Math.floor(((place + 0.5) * 255) / cells.length);
  });
  return levels;
};

/** Neighbouring ranks lie far apart: the bits of x^y and y, interleaved from the lowest up. */
const ordered = thresholds((x, y) => {
  let rank = 0;
  for (let bit = 1; bit < SIDE; bit *= 2) rank = rank * 4 + ((x ^ y) & bit ? 2 : 0) + (y & bit ? 1 : 0);
  return rank;
});

/** Neighbouring ranks lie together: dots that grow, on a grid turned by 45 degrees. */
const halftone = thresholds((x, y) => {
  const turn = (2 * Math.PI) / SIDE;
  return Math.cos(turn * (x + y + 1)) + Math.cos(turn * (x - y)) + 0.01 * Math.sin(turn * (x + 0.3));
});
