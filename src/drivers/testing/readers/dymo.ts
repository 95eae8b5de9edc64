/*
 * Reads a DYMO job back into a label by one of two paths, chosen by its first command. Numbered
 * labels carry their own height and width, while the older tape and label jobs are cut into rows
 * by the length the caller gives. Both paths return plain rows and fill the same settings object.
 */
import { JobText } from './jobText';
import { blankPaper, type PrintedLabel, printRows } from './printedLabel';

/** One label in any of DYMO's three protocols. Only the newest tells how long its rows are in all cases. */
export const readDymo = (bytes: Uint8Array, rowBytes: number): PrintedLabel => {
  const job = new JobText(bytes);
  const settings: Record<string, string> = {};
  // The lookahead does not move the position, so numberedLabel still finds the command it begins
  // with.
  const { rows, length } = job.match(/(?=\x1b[sn])/y)
    ? numberedLabel(job, settings)
    : label(job, settings, rowBytes);
  const paper = blankPaper(length * 8, rows.length / length);
  return { ...printRows(paper, rows, length), copies: 1, settings };
};

/**
 * The length is that of one row in bytes, not the number of rows.
 */
interface Rows {
  readonly rows: Uint8Array;
  readonly length: number;
}

const label = (job: JobText, settings: Record<string, string>, length: number): Rows => {
  const tape = job.match(/\x1bC\0/y) !== null;
  if (!tape) job.expect(/\x1b@/y);
  if (!tape && job.match(/\x1by/y)) settings.resolution = '300';
  if (!tape && job.match(/\x1bh/y)) settings.speed = 'label';
  settings.density = job.expect(/\x1b([cdeg])/y)[0]!;
  if (tape) {
    job.expect(/\x1bD/y);
    // Tape jobs state their row length, so a wrong length from the caller is noticed here. Label
    // jobs state none.
    const told = job.byte();
    if (told !== length) job.fail(`follows a row length of ${told}, the printer has ${length}`);
  } else settings.roll = job.match(/\x1bq([12])/y)?.[0] ?? '0';
  const rows: Uint8Array[] = [];
  // Tested between rows alone, and rows are taken by count, so the same two bytes inside a row
  // don't end the label.
  while (!job.match(/\x1bE$/y)) {
    job.expect(/\x16/y);
    rows.push(job.take(length));
  }
  return { rows: Buffer.concat(rows), length };
};

const numberedLabel = (job: JobText, settings: Record<string, string>): Rows => {
  const number = (count: 2 | 4) => Buffer.from(job.take(count)).readUIntLE(0, count);
  if (job.match(/\x1bs/y)) {
    settings.job = Buffer.from(job.take(4)).toString('hex');
    job.expect(/\x1be\x1bh/y);
    job.expect(/\x1bT\x10/y);
  }
  job.expect(/\x1bn/y);
  settings.label = String(number(2));
  job.expect(/\x1bD\x01\x02/y);
  const height = number(4);
  const width = number(4);
  // The width is in dots: 672 dots make rows of 84 bytes.
  const rows = job.take((height * width) / 8);
  // A job may stop right after its rows, and then has no end setting.
  if (!job.ended) {
    job.expect(/\x1bG/y);
    settings.end = job.match(/\x1bp0/y) ? 'cut' : 'feed';
    job.expect(/\x1bQ$/y);
  }
  return { rows, length: width / 8 };
};
