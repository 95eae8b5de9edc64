/*
 * Reads a Brother raster job back into a label with one or two inks. The header gives the settings
 * and the number of lines, then lines follow until the closing byte, and the collected rows are
 * printed black first, red second. Any departure from the expected order of commands stops the
 * reading.
 */
import { JobText } from './jobText';
import { blankPaper, type PrintedLabel, printRows } from './printedLabel';

/** One page of a Brother QL. A line begins at the right edge of the paper. */
export const readBrother = (bytes: Uint8Array): PrintedLabel => {
  const job = new JobText(bytes);
  job.expect(/\0{400}\x1b@\x1bia\x01\x1biz/y);
  const [flags, mediaType, mediaWidth, mediaLength] = job.take(4) as unknown as [
    number,
    number,
    number,
    number,
  ];
  const height = Buffer.from(job.take(4)).readUInt32LE();
  job.expect(/\0\0\x1biM/y);
  const autoCut = job.byte();
  job.expect(/\x1biA/y);
  const cutEach = job.byte();
  job.expect(/\x1biK/y);
  const expanded = job.byte();
  job.expect(/\x1bid\0\0M\0/y);

  const twoColour = (expanded & 1) === 1;
  const black: Uint8Array[] = [];
  const red: Uint8Array[] = [];
  while (!job.match(/\x1a$/y)) {
    job.expect(twoColour ? /w\x01/y : /g\0/y);
    // Reversing the bytes and mirroring each one flips the whole line: 0x80 0x00 becomes 0x00
    // 0x01, so the first dot sent ends up rightmost.
    black.push(job.take(job.byte()).toReversed().map(mirrored));
    if (!twoColour) continue;
    job.expect(/w\x02/y);
    red.push(job.take(job.byte()).toReversed().map(mirrored));
  }
  const rowBytes = black[0]!.length;
  // A black and a red line together count as one line of height.
  if (black.length !== height) job.fail(`ends ${black.length} lines, ${height} were announced`);
  if ([...black, ...red].some((row) => row.length !== rowBytes)) job.fail('follows rows of several lengths');
  const paper = blankPaper(rowBytes * 8, height);
  printRows(paper, Buffer.concat(black), rowBytes);
  // Printed after black, so a dot set in both colours ends up as 2.
  printRows(paper, Buffer.concat(red), rowBytes, { ink: 2 });
  const settings = { flags, mediaType, mediaWidth, mediaLength, autoCut, cutEach, expanded };
  return { ...paper, copies: 1, settings: texts(settings) };
};

/**
 * Bit 0 goes to 0x80 and bit 7 to 0x01, so 0x50 becomes 0x0a.
 */
const mirrored = (byte: number): number => {
  let turned = 0;
  for (let bit = 0; bit < 8; bit++) if (byte & (1 << bit)) turned |= 0x80 >> bit;
  return turned;
};

const texts = (values: Readonly<Record<string, number>>): Record<string, string> =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [name, String(value)]));
