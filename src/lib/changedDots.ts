import { wordsOf } from './oneColour';

// Pictures of any colours, packed as what changes from row to row: most of a label is paper and upright edges. Dots that
// are like those above them are only counted, new ones follow as they are. Before each stretch stands a word with both
// counts: the new dots in its upper half, those before them in the lower.

const MOST = 0xffff;

export const packChangedDots = (pixels: Uint8Array, width: number): Uint8Array => {
  const dots = wordsOf(pixels);
  const packed = new Int32Array(dots.length + Math.ceil(dots.length / MOST) + 1);
  let length = 0;
  for (let at = 0; at < dots.length; ) {
    const first = at;
    const lastOld = Math.min(dots.length, first + MOST);
    while (at >= width && at < lastOld && dots[at] === dots[at - width]) at++;
    const firstNew = at;
    const lastNew = Math.min(dots.length, firstNew + MOST);
    const counts = length++;
    while (at < lastNew && (at < width || dots[at] !== dots[at - width])) packed[length++] = dots[at++]!;
    packed[counts] = ((at - firstNew) << 16) | (firstNew - first);
  }
  return new Uint8Array(packed.buffer, 0, length * 4);
};

/** Visits the dots that are not like those above them. */
export const eachNewDot = (packed: Uint8Array, visit: (at: number, dot: number) => void): void => {
  const words = wordsOf(packed);
  let at = 0;
  for (let next = 0; next < words.length; ) {
    const counts = words[next++]!;
    at += counts & MOST;
    for (const end = at + (counts >>> 16); at < end; at++) visit(at, words[next++]!);
  }
};

export const unpackChangedDots = (packed: Uint8Array, width: number, height: number): Uint8Array => {
  const words = wordsOf(packed);
  const dots = new Int32Array(width * height);
  let at = 0;
  for (let next = 0; next < words.length; ) {
    const counts = words[next++]!;
    for (const end = at + (counts & MOST); at < end; at++) dots[at] = dots[at - width]!;
    for (const end = at + (counts >>> 16); at < end; ) dots[at++] = words[next++]!;
  }
  return new Uint8Array(dots.buffer);
};
