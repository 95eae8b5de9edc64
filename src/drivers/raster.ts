import type { PrintJobRecord } from '../model/records';

// Label pictures as printers take them: eight dots in a byte, the leftmost dot the highest bit, every row beginning
// a new byte. 1 is ink, and the bits behind the last dot of a row are 0.

export interface Raster {
  readonly bytes: Uint8Array;
  readonly rowBytes: number;
  readonly height: number;
}

/** The job's picture; `turned` gives it a half turn. */
export const jobRaster = (job: PrintJobRecord, { turned = false } = {}): Raster => {
  const { dots: bytes, imageWidth, imageHeight: height } = job;
  const rowBytes = Math.ceil(imageWidth / 8);
  if (!bytes?.length || bytes.length !== rowBytes * height)
    throw new Error('The label has no picture to print');
  const raster = { bytes, rowBytes, height };
  return turned ? turnRaster(raster, imageWidth) : raster;
};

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

/** The first column with ink, and those behind the last column and row with some. */
export const inkedPart = ({ bytes, rowBytes }: Raster) => {
  let [left, right, bottom] = [Number.POSITIVE_INFINITY, 0, 0];
  for (let at = 0; at < bytes.length; at++) {
    const dots = bytes[at]!;
    if (dots === 0) continue;
    const column = (at % rowBytes) * 8;
    left = Math.min(left, column + Math.clz32(dots) - 24);
    right = Math.max(right, column + Math.clz32(dots & -dots) - 23);
    bottom = Math.floor(at / rowBytes) + 1;
  }
  return { left, right, bottom };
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
