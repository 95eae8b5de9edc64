import { wordsOf } from '../lib/oneColour';
import { printJobPixels } from '../model/printJobPixels';
import type { PrintJobRecord } from '../model/records';

// Label pictures as printers take them: eight dots in a byte, the leftmost dot the highest bit, every row beginning
// a new byte. 1 is ink, and the bits behind the last dot of a row are 0.

export interface Raster {
  readonly bytes: Uint8Array;
  readonly rowBytes: number;
  readonly height: number;
}

// RGBA read as little-endian words, as on every processor that we run on.
const RED = 0x000000ff;
const ALPHA = 0xff000000;

/** The job's picture. A dot is ink when its red is 0; `turned` gives it a half turn. */
export const jobRaster = (job: PrintJobRecord, { turned = false } = {}): Raster => {
  const raster = packInk(job, RED, true);
  return turned ? turnRaster(raster, job.imageWidth) : raster;
};

/** The job's picture for printers that print whatever is not transparent. */
export const jobOpaqueRaster = (job: PrintJobRecord): Raster => packInk(job, ALPHA, false);

/** Moves all dots to the right, or to the left by less than 0, into rows of `rowBytes`. Dots that leave them are lost. */
export const shiftRaster = (raster: Raster, dots: number, rowBytes = raster.rowBytes): Raster => {
  if (dots === 0 && rowBytes === raster.rowBytes) return raster;
  const { height, rowBytes: from } = raster;
  const bytes = new Uint8Array(rowBytes * height);
  const bits = dots & 7;
  const shift = (dots - bits) / 8;
  for (let row = 0; row < height; row++) {
    const source = row * from - shift;
    const first = Math.max(0, shift);
    const last = Math.min(rowBytes, from + shift + (bits > 0 ? 1 : 0));
    for (let at = first; at < last; at++) {
      const column = at - shift;
      const here = column < from ? raster.bytes[source + at]! : 0;
      const before = column > 0 ? raster.bytes[source + at - 1]! : 0;
      bytes[row * rowBytes + at] = (here >> bits) | (before << (8 - bits));
    }
  }
  return { bytes, rowBytes, height };
};

/** Whether there is ink left of the column `from`, or in the column `to` and those behind it. */
export const hasInkOutside = ({ bytes, rowBytes, height }: Raster, from: number, to: number): boolean => {
  const width = rowBytes * 8;
  const hasInk = (first: number, end: number) => {
    for (let row = 0; row < height; row++)
      for (let column = first; column < end; column++)
        if (bytes[row * rowBytes + (column >> 3)]! & (0x80 >> (column & 7))) return true;
    return false;
  };
  return hasInk(0, Math.min(from, width)) || hasInk(Math.max(to, 0), width);
};

/** Ink becomes 0 and paper 1, also behind the last dot of each row: printers that want it so print every 0. */
export const invertRaster = ({ bytes, rowBytes, height }: Raster): Raster => {
  const inverted = new Uint8Array(bytes.length);
  for (let at = 0; at < bytes.length; at++) inverted[at] = ~bytes[at]!;
  return { bytes: inverted, rowBytes, height };
};

export const bytesToHex = (bytes: Uint8Array): string =>
  Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('hex');

/** One stretch of bytes; a text gives one byte for each character. */
export const joinBytes = (...parts: readonly (string | Uint8Array)[]): Buffer =>
  Buffer.concat(parts.map((part) => (typeof part === 'string' ? Buffer.from(part, 'latin1') : part)));

/** The picture that the job came with, which must be whole. */
const wholePicture = (picture: Uint8Array | null, size: number): Uint8Array => {
  if (!picture || size === 0 || picture.length !== size) throw new Error('The label has no picture to print');
  return picture;
};

/** Every byte with its bits the other way round. */
const mirrored = Uint8Array.from({ length: 256 }, (_, byte) =>
  Number.parseInt([...byte.toString(2).padStart(8, '0')].reverse().join(''), 2),
);

/** A half turn of rows that are `width` dots long. */
const turnRaster = ({ bytes, rowBytes, height }: Raster, width: number): Raster => {
  const turned = new Uint8Array(bytes.length);
  for (let from = 0, to = bytes.length - 1; to >= 0; from++, to--) turned[to] = mirrored[bytes[from]!]!;
  return shiftRaster({ bytes: turned, rowBytes, height }, width - rowBytes * 8);
};

/** Sets the bit of every pixel that is 0 under the mask, or of every one that isn't. */
const packInk = (job: PrintJobRecord, mask: number, inkIsZero: boolean): Raster => {
  const { dots, imageWidth: width, imageHeight: height } = job;
  const rowBytes = Math.ceil(width / 8);
  // A picture in one colour came packed.
  if (dots) return { bytes: wholePicture(dots, rowBytes * height), rowBytes, height };
  const pixels = wordsOf(wholePicture(printJobPixels(job), width * height * 4));
  const bytes = new Uint8Array(rowBytes * height);
  for (let row = 0, at = 0; row < height; row++) {
    const end = (row + 1) * width;
    for (let next = row * width; next < end; next += 8, at++) {
      // Most of a label is paper, which shows in eight pixels at once.
      const isPaper = inkIsZero ? (shared(pixels, next) & mask) !== 0 : (united(pixels, next) & mask) === 0;
      if (isPaper) continue;
      const last = Math.min(next + 8, end);
      let zeros = 0;
      for (let pixel = next, bit = 0x80; pixel < last; pixel++, bit >>= 1)
        if ((pixels[pixel]! & mask) === 0) zeros |= bit;
      bytes[at] = inkIsZero ? zeros : ~zeros & (0xff << (next + 8 - last));
    }
  }
  return { bytes, rowBytes, height };
};

/** The bits that all of eight pixels have. */
const shared = (pixels: Int32Array, at: number): number =>
  pixels[at]! &
  pixels[at + 1]! &
  pixels[at + 2]! &
  pixels[at + 3]! &
  pixels[at + 4]! &
  pixels[at + 5]! &
  pixels[at + 6]! &
  pixels[at + 7]!;

/** The bits that any of eight pixels has. */
const united = (pixels: Int32Array, at: number): number =>
  pixels[at]! |
  pixels[at + 1]! |
  pixels[at + 2]! |
  pixels[at + 3]! |
  pixels[at + 4]! |
  pixels[at + 5]! |
  pixels[at + 6]! |
  pixels[at + 7]!;
