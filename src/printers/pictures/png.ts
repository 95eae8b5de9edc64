import { promisify } from 'node:util';
import { constants, crc32, deflate } from 'node:zlib';

const compress = promisify(deflate);

const GREY = 0;
const INDEXED = 3;
const RGBA = 6;

interface PngOptions {
  readonly color: boolean;
  /** For whoever waits for the picture: it takes a third of the time, and a third more bytes. */
  readonly isQuick?: boolean;
}

/** The RGBA picture as PNG: in colour with its transparency, else grey on white paper. */
export const pngBufferFromImageData = async (
  pixels: Uint8Array,
  width: number,
  height: number,
  { color, isQuick = false }: PngOptions,
): Promise<Uint8Array> => {
  const level = isQuick ? constants.Z_BEST_SPEED : constants.Z_DEFAULT_COMPRESSION;
  const drawing = twoColored(pixels, width, height);
  if (drawing) {
    const [paper, ink] = drawing.colors.map((rgba) =>
      color ? onWhite(rgba) : new Uint8Array(4).fill(greyOnWhite(rgba)[0]!).fill(255, 3),
    ) as [Uint8Array, Uint8Array];
    const palette = Uint8Array.of(...paper.subarray(0, 3), ...ink.subarray(0, 3));
    const opacities = Uint8Array.of(paper[3]!, ink[3]!);
    const header = headerOf(width, height, 1, INDEXED);
    const rows = filteredRows(drawing.bits, Math.ceil(width / 8), height);
    return pngFile(header, rows, level, [chunk('PLTE', palette), chunk('tRNS', opacities)]);
  }
  const header = headerOf(width, height, 8, color ? RGBA : GREY);
  const samples = color ? onWhite(pixels) : greyOnWhite(pixels);
  return pngFile(header, filteredRows(samples, width * (color ? 4 : 1), height), level);
};

const headerOf = (width: number, height: number, depth: number, colorType: number): Buffer => {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header[8] = depth;
  header[9] = colorType;
  return header;
};

const pngFile = async (
  header: Buffer,
  rows: Uint8Array,
  level: number,
  palette: readonly Buffer[] = [],
): Promise<Uint8Array> =>
  Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    ...palette,
    chunk('IDAT', await compress(rows, { level })),
    chunk('IEND', Buffer.alloc(0)),
  ]);

/** Most labels are ink on paper: their picture needs a bit for each dot. Null where there is a third colour. */
const twoColored = (pixels: Uint8Array, width: number, height: number) => {
  // Numbers of four bytes may only begin at every fourth byte.
  const { buffer, byteOffset } = pixels.byteOffset % 4 === 0 ? pixels : pixels.slice();
  const dots = new Uint32Array(buffer, byteOffset, width * height);
  const paper = dots[0]!;
  let ink = paper;
  const rowLength = Math.ceil(width / 8);
  const bits = new Uint8Array(rowLength * height);
  for (let row = 0, dot = 0; row < height; row++)
    for (let column = 0; column < width; column++, dot++) {
      const color = dots[dot]!;
      if (color === paper) continue;
      if (ink === paper) ink = color;
      else if (color !== ink) return null;
      bits[row * rowLength + (column >> 3)]! |= 0x80 >> (column & 7);
    }
  return { colors: [paper, ink].map((color) => new Uint8Array(Uint32Array.of(color).buffer)), bits };
};

const bytes = (...values: number[]): number => new Uint32Array(Uint8Array.from(values).buffer)[0]!;
const ALPHA = bytes(0, 0, 0, 255);
const CLEAR_WHITE = bytes(255, 255, 255, 0);

/** Programs that drop the transparency would else turn the paper black. */
const onWhite = (pixels: Uint8Array): Uint8Array => {
  const whitened = new Uint8Array(pixels);
  const dots = new Uint32Array(whitened.buffer);
  for (let dot = 0; dot < dots.length; dot++) if ((dots[dot]! & ALPHA) === 0) dots[dot] = CLEAR_WHITE;
  return whitened;
};

const greyOnWhite = (pixels: Uint8Array): Uint8Array => {
  const greys = new Uint8Array(pixels.length / 4);
  for (let dot = 0, at = 0; dot < greys.length; dot++, at += 4) {
    const grey = pixels[at]! * 0.299 + pixels[at + 1]! * 0.587 + pixels[at + 2]! * 0.114;
    greys[dot] = Math.round(255 + ((grey - 255) * pixels[at + 3]!) / 255);
  }
  return greys;
};

/** Each row as its difference from the row above, which packs the upright edges of labels to almost nothing. */
const filteredRows = (samples: Uint8Array, rowLength: number, height: number): Uint8Array => {
  const changes = differences(samples, rowLength);
  const rows = new Uint8Array((rowLength + 1) * height);
  for (let row = 0; row < height; row++) {
    rows[row * (rowLength + 1)] = row === 0 ? 0 : 2;
    rows.set(changes.subarray(row * rowLength, (row + 1) * rowLength), row * (rowLength + 1) + 1);
  }
  return rows;
};

const HIGH_BITS = 0x80808080;

/** What each byte adds to the one that lies so far before it. */
const differences = (samples: Uint8Array, distance: number): Uint8Array => {
  const changes = new Uint8Array(samples);
  if (distance % 4 > 0) {
    for (let at = distance; at < samples.length; at++) changes[at]! -= samples[at - distance]!;
    return changes;
  }
  // Four at a time: the highest bits keep each from borrowing of the next.
  const fours = new Uint32Array(changes.buffer);
  const before = distance / 4;
  for (let at = fours.length - 1; at >= before; at--) {
    const one = fours[at]!;
    const other = fours[at - before]!;
    fours[at] = one === other ? 0 : ((one | HIGH_BITS) - (other & ~HIGH_BITS)) ^ ((one ^ ~other) & HIGH_BITS);
  }
  return changes;
};

const chunk = (type: string, data: Uint8Array): Buffer => {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const result = Buffer.alloc(body.length + 8);
  result.writeUInt32BE(data.length, 0);
  result.set(body, 4);
  result.writeUInt32BE(crc32(body), body.length + 4);
  return result;
};
