import { promisify } from 'node:util';
import { constants, crc32, deflate } from 'node:zlib';
import { eachNewDot } from '../../lib/changedDots';
import { COLOR_MODE, COLOR_MODE_FULL, DPI_300, DPI_MODE } from '../../model/constants';
import { isPreviewPrinter } from '../../model/labelForPrinter';
import type { PrintJobRecord } from '../../model/records';

const compress = promisify(deflate);
/** What is compressed comes in parts of so many bytes, each of which takes its time to be handed over. */
const PART_BYTES = 256 * 1024;

const INDEXED = 3;
const RGBA = 6;

interface PngOptions {
  /** For whoever waits for the picture: it takes a third of the time, and a third more bytes. */
  readonly isQuick?: boolean;
}

/** The label's picture as PNG: in full colour with its transparency, else on white paper. */
export const pngOfLabel = async (
  job: PrintJobRecord,
  { isQuick = false }: PngOptions = {},
): Promise<Uint8Array> => {
  const { dots, changes, imageWidth: width, imageHeight: height } = job;
  const isColored = job.config[COLOR_MODE] === COLOR_MODE_FULL;
  const level = isQuick ? constants.Z_BEST_SPEED : constants.Z_DEFAULT_COMPRESSION;
  const fileOf = async (
    depth: number,
    colorType: number,
    rows: Uint8Array,
    palette: readonly Buffer[] = [],
  ) =>
    Buffer.concat([
      Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
      chunk('IHDR', headerOf(width, height, depth, colorType)),
      chunk('pHYs', densityOf(job)),
      ...palette,
      chunk('IDAT', await compress(rows, { level, chunkSize: PART_BYTES })),
      chunk('IEND', Buffer.alloc(0)),
    ]);
  if (dots) return fileOf(1, INDEXED, rowsOfDots(dots, height), inkOnPaper(isColored ? 0 : 255));
  if (!changes) throw new Error('The label has no picture');
  return fileOf(8, RGBA, rowsOfColors(changes, width, height));
};

const headerOf = (width: number, height: number, depth: number, colorType: number): Buffer => {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header[8] = depth;
  header[9] = colorType;
  return header;
};

const METRES_IN_INCH = 0.0254;
const DOTS_A_METRE = 1;

/** Programs that place the picture take it for as large as the label. */
const densityOf = ({ printer, config }: PrintJobRecord): Buffer => {
  const dpi = (isPreviewPrinter(printer.id) && Number(config[DPI_MODE])) || printer.dpi || DPI_300;
  const density = Buffer.alloc(9, DOTS_A_METRE);
  for (const at of [0, 4]) density.writeUInt32BE(Math.round(dpi / METRES_IN_INCH), at);
  return density;
};

/** The colours of a label in one: 0 is paper, 1 is ink. */
const inkOnPaper = (paperOpacity: number): Buffer[] => [
  chunk('PLTE', Uint8Array.of(255, 255, 255, 0, 0, 0)),
  chunk('tRNS', Uint8Array.of(paperOpacity, 255)),
];

/** Begins each row that holds only its difference from the row above: upright edges pack to almost nothing. */
const UP = 2;

const rowsOfDots = (dots: Uint8Array, height: number): Uint8Array => {
  const rowLength = dots.length / height;
  const rows = new Uint8Array(dots.length + height);
  for (let row = 0, at = 0, to = 0; row < height; row++) {
    rows[to++] = UP;
    for (const end = at + rowLength; at < end; at++)
      rows[to++] = dots[at]! - (row > 0 ? dots[at - rowLength]! : 0);
  }
  return rows;
};

const rowsOfColors = (changes: Uint8Array, width: number, height: number): Uint8Array => {
  const rowLength = width * 4 + 1;
  const rows = new Uint8Array(rowLength * height);
  for (let at = 0; at < rows.length; at += rowLength) rows[at] = UP;
  const view = new DataView(rows.buffer);
  const above = new Int32Array(width);
  eachNewDot(changes, (at, dot) => {
    const color = onWhite(dot);
    view.setInt32(at * 4 + Math.floor(at / width) + 1, difference(color, above[at % width]!), true);
    above[at % width] = color;
  });
  return rows;
};

// Colours are RGBA read as little-endian words.
const ALPHA = 0xff000000;
const CLEAR_WHITE = 0x00ffffff;

/** Programs that drop the transparency would else turn the paper black. */
const onWhite = (color: number): number => ((color & ALPHA) === 0 ? CLEAR_WHITE : color);

const HIGH_BITS = 0x80808080;

/** Of each of the four bytes: the highest bits keep each from borrowing of the next. */
const difference = (color: number, other: number): number =>
  ((color | HIGH_BITS) - (other & ~HIGH_BITS)) ^ ((color ^ ~other) & HIGH_BITS);

const chunk = (type: string, data: Uint8Array): Buffer => {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const result = Buffer.alloc(body.length + 8);
  result.writeUInt32BE(data.length, 0);
  result.set(body, 4);
  result.writeUInt32BE(crc32(body), body.length + 4);
  return result;
};
