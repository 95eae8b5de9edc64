/*
 * Checks the margin, the row length and the blank top strip of Seiko labels at both resolutions.
 */
import { expect, test } from 'vitest';
import { jobWithDots } from '../../testing/jobs';
import { SeikoProcessJobToBuffer } from './job';

test.each([
  ['as wide as the head', 203, 384, 32, { margin: 0, rowBytes: 45 }],
  ['narrower than the head', 203, 300, 32, { margin: 6, rowBytes: 38 }],
  ['wider than the head', 203, 500, 32, { margin: 0, rowBytes: 51 }],
  ['narrower than a finer head', 300, 300, 48, { margin: 11, rowBytes: 38 }],
])('a label %s', (_, dpi, width, firstRow, { margin, rowBytes }) => {
  // The dot stands in the first byte that is left of a row, or of all.
  const left = margin > 0 ? 0 : 24;
  // The first dot lies in the last blank row and must vanish; the second must come out as 0x80.
  // Dot 24 opens the fourth byte, since three are cut from wide labels.
  const dots = [
    [left, firstRow - 1],
    [left, firstRow],
  ] as const;
  const bytes = SeikoProcessJobToBuffer(jobWithDots([width, firstRow + 1], dots), dpi);
  expect([...bytes]).toEqual([
    0x0d,
    0,
    6,
    margin,
    4,
    rowBytes,
    0x80,
    ...new Array(rowBytes - 1).fill(0),
    0x0c,
  ]);
});
