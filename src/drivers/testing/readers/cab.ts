/*
 * Reads a cab job back into a label: first the picture, sent as compressed hex text, then the
 * settings, its place in millimetres and the number of copies. Rows are unpacked piece by piece
 * and checked against the width that the picture's header gave.
 */
import { JobText } from './jobText';
import { blankPaper, type PrintedLabel, printRows } from './printedLabel';

const DOTS_PER_MM = 300 / 25.4;

export const readCab = (bytes: Uint8Array): PrintedLabel => {
  const job = new JobText(bytes);
  const [dots, height] = job
    .expect(/\r\rr\rd ASC;tvg\r([\da-f]{4}) ([\da-f]{4})\r/y)
    .map((digits) => Number.parseInt(digits, 16)) as [number, number];
  // A width that is no multiple of 8 fails here, as no row can have a fraction of a byte.
  const rows = Buffer.concat(Array.from({ length: height }, () => readRow(job, dots / 8)));
  job.expect(/mm\rJ\rO R,P\r/y);
  const [heat] = job.expect(/H([^\r]+)\r/y);
  const [size] = job.expect(/S ((?:l1|l2|e);0,0,[\d.-]+,[\d.-]+,\d+)\r/y);
  // At 300 dpi, 5.08 mm is 60 dots.
  const [x, y] = job
    .expect(/I ([\d.-]+),([\d.-]+),0,1,1;tvg\r/y)
    .map((mm) => Math.round(Number(mm) * DOTS_PER_MM)) as [number, number];
  const [cut] = job.expect(/(C 1)?\r/y);
  const [copies] = job.expect(/A (\d+)\r\r$/y);
  // The paper is made just large enough to hold the picture at its offset.
  const paper = printRows(blankPaper(x + dots, y + height), rows, dots / 8, { x, y });
  return { ...paper, copies: Number(copies), settings: { H: heat!, S: size!, C: cut ?? '' } };
};

const readRow = (job: JobText, rowBytes: number): Uint8Array => {
  const pieces: Uint8Array[] = [];
  while (!job.match(/\r/y)) pieces.push(readPiece(job));
  const row = Buffer.concat(pieces);
  return row.length === rowBytes
    ? row
    : job.fail(`follows a row of ${row.length} bytes in place of ${rowBytes}`);
};

/**
 * A first byte of 00 repeats a value, so "00 05 3c" is five bytes of 0x3c. Below 80 it counts
 * blank bytes, above 80 inked ones, so "85" is five bytes of 0xff. Exactly 80 announces plain
 * bytes: "80 02 a1b2" is 0xa1 0xb2.
 */
const readPiece = (job: JobText): Uint8Array => {
  const number = (pattern: RegExp) => Number.parseInt(job.expect(pattern)[0]!, 16);
  const kind = number(/([\da-f]{2})/y);
  if (kind === 0) return new Uint8Array(number(/ ([\da-f]{2})/y)).fill(number(/ ([\da-f]{2})/y));
  if (kind < 0x80) return new Uint8Array(kind);
  if (kind > 0x80) return new Uint8Array(kind - 0x80).fill(0xff);
  const count = number(/ ([\da-f]{2}) /y);
  return Uint8Array.from({ length: count }, () => number(/([\da-f]{2})/y));
};
