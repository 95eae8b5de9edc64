// Error diffusion: what a pixel loses by becoming black or white is shared among its neighbours to come.

/** The shares: two ahead in the row; five below, from two behind to two ahead; the five below those are mirrored. */
interface Kernel {
  readonly divisor: number;
  readonly ahead: readonly [number, number];
  readonly below: readonly [number, number, number, number, number];
  readonly second: readonly [outer: number, inner: number, middle: number];
}

const none = [0, 0, 0] as const;

const FLOYD_STEINBERG = 0;

/** By the subtype of the dither kinds. */
const kernels: Readonly<Record<number, Kernel>> = {
  // Jarvis, Judice and Ninke
  1: { divisor: 48, ahead: [7, 5], below: [3, 5, 7, 5, 3], second: [1, 3, 5] },
  // Stucki
  2: { divisor: 42, ahead: [8, 4], below: [2, 4, 8, 4, 2], second: [1, 2, 4] },
  // Burkes
  3: { divisor: 32, ahead: [8, 4], below: [2, 4, 8, 4, 2], second: none },
  // Sierra, three rows
  4: { divisor: 32, ahead: [5, 3], below: [2, 4, 5, 4, 2], second: [0, 2, 3] },
  // Sierra, two rows
  5: { divisor: 16, ahead: [4, 3], below: [1, 2, 3, 2, 1], second: none },
  // Sierra Lite
  6: { divisor: 4, ahead: [2, 0], below: [0, 1, 1, 0, 0], second: none },
  // Atkinson: a quarter of the error is dropped
  7: { divisor: 8, ahead: [1, 1], below: [0, 1, 1, 1, 0], second: [0, 0, 1] },
};

/** Room at both ends of a row of errors, so that the loop needs no checks at the edges. */
const MARGIN = 2;

/** Errors are whole numbers of 64ths of a level, shares of 65536ths of an error: both fit 32 bits together. */
const ERROR_BITS = 6;
const SHARE_BITS = 16;
const HALF = (255 << ERROR_BITS) >> 1;
const WHITE = 255 << ERROR_BITS;

/** Turns each level of the plane into 0 or 255. Rows run to and fro, which keeps worm patterns away. */
export const diffuse = (plane: Uint8Array, width: number, height: number, subtype: number): void => {
  if (subtype === FLOYD_STEINBERG) diffuseFloydSteinberg(plane, width, height);
  else diffuseByKernel(plane, width, height, kernels[subtype]!);
};

/** The kind that most pictures use, with a loop of its own that takes half the time. */
const diffuseFloydSteinberg = (plane: Uint8Array, width: number, height: number): void => {
  /** What the row above passes on, in 16ths of a level. */
  const errors = new Int32Array(width + 2);
  for (let row = 0; row < height; row++) {
    const step = row % 2 === 0 ? 1 : -1;
    const start = step > 0 ? 0 : width - 1;
    let at = row * width + start;
    let slot = 1 + start;
    let ahead = 0;
    let below = 0;
    let belowAhead = 0;
    for (let left = width; left > 0; left--) {
      const level = ((plane[at]! << 4) + ahead + errors[slot]!) | 0;
      // All bits set for white, none for black: a branch would be guessed wrongly half the time.
      const white = (2040 - level) >> 31;
      plane[at] = white;
      const error = (level - (white & 4080)) | 0;
      const behind = (error * 3) >> 4;
      const under = (error * 5) >> 4;
      ahead = (error * 7) >> 4;
      errors[slot - step] = (below + behind) | 0;
      below = (belowAhead + under) | 0;
      belowAhead = (error - ahead - behind - under) | 0;
      at = (at + step) | 0;
      slot = (slot + step) | 0;
    }
    errors[slot - step] = below;
  }
};

const diffuseByKernel = (plane: Uint8Array, width: number, height: number, kernel: Kernel): void => {
  const { divisor, ahead, below, second } = kernel;
  const share = (part: number): number => ((part << SHARE_BITS) / divisor) | 0;
  const [a1, a2] = ahead.map(share) as [number, number];
  const [b0, b1, b2, b3, b4] = below.map(share) as [number, number, number, number, number];
  const [outer, inner, middle] = second.map(share) as [number, number, number];
  let above = new Int32Array(width + 2 * MARGIN);
  let twoAbove = new Int32Array(width + 2 * MARGIN);
  let errors = new Int32Array(width + 2 * MARGIN);
  for (let row = 0; row < height; row++) {
    const step = row % 2 === 0 ? 1 : -1;
    const twoSteps = 2 * step;
    const start = step > 0 ? 0 : width - 1;
    let at = row * width + start;
    let slot = MARGIN + start;
    let last = 0;
    let beforeLast = 0;
    let u0 = 0;
    let u1 = 0;
    let u2 = above[slot]!;
    let u3 = above[slot + step]!;
    // `| 0` spares the sums their overflow checks, which would take longer than the sums. The last pixel's
    // error comes in last: everything else can be summed up while it is still being worked out.
    for (let left = width; left > 0; left--) {
      const u4 = above[slot + twoSteps]!;
      let shares = (Math.imul(u0, b0) + Math.imul(u1, b1)) | 0;
      shares = (shares + ((Math.imul(u2, b2) + Math.imul(u3, b3)) | 0)) | 0;
      shares = (shares + Math.imul(u4, b4)) | 0;
      u0 = u1;
      u1 = u2;
      u2 = u3;
      u3 = u4;
      if (middle !== 0) {
        shares = (shares + Math.imul(twoAbove[slot]!, middle)) | 0;
        shares = (shares + Math.imul((twoAbove[slot - 1]! + twoAbove[slot + 1]!) | 0, inner)) | 0;
        shares = (shares + Math.imul((twoAbove[slot - 2]! + twoAbove[slot + 2]!) | 0, outer)) | 0;
      }
      shares = (shares + Math.imul(beforeLast, a2)) | 0;
      shares = (shares + Math.imul(last, a1)) | 0;
      const level = ((plane[at]! << ERROR_BITS) + (shares >> SHARE_BITS)) | 0;
      const white = (HALF - level) >> 31;
      plane[at] = white;
      beforeLast = last;
      last = (level - (white & WHITE)) | 0;
      errors[slot] = last;
      at = (at + step) | 0;
      slot = (slot + step) | 0;
    }
    const free = twoAbove;
    twoAbove = above;
    above = errors;
    errors = free;
  }
};
