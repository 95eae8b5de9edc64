import { INK as DOT, PAPER } from './dots';

// Pictures of black ink on white or transparent paper, packed into one bit a dot: 1 is ink, the leftmost
// dot is the highest bit, and every row begins a new byte.

// RGBA read as little-endian words, as on every processor that we run on. Signed ones are quicker to compare.
const INK = DOT | 0;
const WHITE = -1;

/** The packed picture, or null when it holds anything but ink and paper. */
export const packOneColour = (pixels: Uint8Array, width: number, height: number): Uint8Array | null => {
  const dots = wordsOf(pixels);
  if (dots.length !== width * height) return null;
  const bits = new Uint8Array(Math.ceil(width / 8) * height);
  let next = -1;
  for (let start = 0; start < dots.length; start += width) {
    const end = start + width;
    for (let first = start; first < end; first += 8) {
      next++;
      if (first + 8 <= end && areEqual(dots, first, PAPER)) continue;
      const last = Math.min(first + 8, end);
      let byte = 0;
      for (let dot = first, bit = 0x80; dot < last; dot++, bit >>= 1) {
        const colour = dots[dot]!;
        if (colour === INK) byte |= bit;
        else if (colour !== PAPER && colour !== WHITE) return null;
      }
      bits[next] = byte;
    }
  }
  return bits;
};

/** Whether eight dots are all `dot`, as most of a label is paper: in one step, which is three times faster. */
export const areEqual = (dots: Int32Array, at: number, dot: number): boolean =>
  ((dots[at]! ^ dot) |
    (dots[at + 1]! ^ dot) |
    (dots[at + 2]! ^ dot) |
    (dots[at + 3]! ^ dot) |
    (dots[at + 4]! ^ dot) |
    (dots[at + 5]! ^ dot) |
    (dots[at + 6]! ^ dot) |
    (dots[at + 7]! ^ dot)) ===
  0;

/** The RGBA picture of packed dots; its paper is transparent white. */
export const unpackOneColour = (bits: Uint8Array, width: number, height: number): Uint8Array => {
  const dots = new Int32Array(width * height).fill(PAPER);
  const rowBytes = Math.ceil(width / 8);
  for (let at = 0; at < rowBytes * height; at++) {
    // Most of a label is paper.
    if (bits[at] === 0) continue;
    const column = (at % rowBytes) * 8;
    const first = Math.floor(at / rowBytes) * width + column;
    for (let dot = 0; dot < Math.min(8, width - column); dot++)
      if (bits[at]! & (0x80 >> dot)) dots[first + dot] = INK;
  }
  return new Uint8Array(dots.buffer);
};

/** The pixels of an RGBA picture as little-endian words, shared with it where its place in memory allows. */
export const wordsOf = (pixels: Uint8Array): Int32Array => {
  const aligned = pixels.byteOffset % 4 === 0 ? pixels : pixels.slice();
  return new Int32Array(aligned.buffer, aligned.byteOffset, aligned.byteLength >> 2);
};
