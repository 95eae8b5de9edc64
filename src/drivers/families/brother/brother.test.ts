/*
 * Checks how status replies are read and how a picture becomes raster lines. Sparse replies of 32
 * bytes go through parseStatus, and the status it gives for a 62 mm roll is then what
 * BrotherCommon lays out the pages for. Lines are looked up from the end of a page.
 */
import { expect, test } from 'vitest';
import { BROTHER_COLOR_MODE, BROTHER_COLOR_RED, CUT_MODE, CUT_MODE_NONE } from '../../../model/constants';
import { jobWithDots } from '../../testing/jobs';
import { BrotherCommon } from './job';
import { parseStatus } from './status';

/**
 * Bytes that are not named are 0, so a reply without byte 11 also reports that no media is loaded.
 */
const replyWith = (bytes: Readonly<Record<number, number>>) =>
  Uint8Array.from({ length: 32 }, (_, at) => bytes[at] ?? 0);

test.each([
  [
    { 10: 62, 11: 0x0a, 25: 0x80 },
    { mediaWidth: 62, bytesPerLine: 90, mediaTwoColor: true, error: null },
  ],
  [
    { 4: 0x43, 8: 0x05, 9: 0x10, 11: 0x0b, 17: 90 },
    {
      mediaLength: 90,
      bytesPerLine: 162,
      mediaTwoColor: false,
      error: 'No media, Tape cutter jame, Cover open',
    },
  ],
  [{ 9: 0x80 }, { error: 'System error, No media loaded' }],
])('the status %j', (bytes, status) => {
  expect(parseStatus('QL', replyWith(bytes))).toMatchObject(status);
});

test('the last status counts, and one that is cut short is none', () => {
  // Only the first reply has the cover bit, so a null error shows that the second one was read.
  const replies = Buffer.concat([replyWith({ 9: 0x10, 11: 0x0a }), replyWith({ 11: 0x0a })]);
  expect(parseStatus('QL', replies)?.error).toBeNull();
  expect(parseStatus('QL', replies.subarray(0, 31))).toBeNull();
});

const roll = parseStatus('QL-800', replyWith({ 10: 62, 11: 0x0a }))!;

/** The bytes with ink in a line of the page, by their place in it. */
const inkIn = (page: Buffer, line: number, lineBytes: number) => {
  // One closing byte follows the raster, so line -1 is the last line and -542 the first of 542.
  const start = page.length - 1 + line * lineBytes;
  return Object.fromEntries(
    [...page.subarray(start, start + lineBytes).entries()].filter(([, byte]) => byte),
  );
};

test("a page begins with its media and leaves out what the printer can't reach", () => {
  const dots = [
    [0, 33],
    [0, 34],
    [694, 34],
    [695, 34],
    [0, 575],
    [0, 576],
  ] as const;
  const page = BrotherCommon(jobWithDots([696, 600], dots), roll);
  // Rows 34 to 575 remain, which are 542 or 0x021e lines; at 300 dpi they are 46 mm long, the 0x2e
  // in the header.
  expect(page.subarray(400, -1 - 542 * 93).toString('latin1')).toBe(
    '\x1b@\x1bia\x01\x1biz\x06\x0a\x3e\x2e\x1e\x02\0\0\0\0\x1biM\x40\x1biA\x01\x1biK\x08\x1bid\0\0M\0',
  );
  // The half turn and a shift of -1 send column x to dot 694 - x. Column 694 gets the first bit of
  // byte 4, column 695 falls off, and column 0 gets dot 694, which is 0x02 in byte 90.
  expect(inkIn(page, -542, 93)).toEqual({ 0: 0x67, 2: 90, 4: 0x80, 90: 0x02 });
  expect(inkIn(page, -1, 93)).toEqual({ 0: 0x67, 2: 90, 90: 0x02 });
});

test('red prints in the second line of each row', () => {
  const status = { ...roll, bytesPerLine: 162, mediaTwoColor: true };
  const config = { [BROTHER_COLOR_MODE]: BROTHER_COLOR_RED, [CUT_MODE]: CUT_MODE_NONE };
  // Of 59 rows only row 34 is within reach, so the page has just two lines, one for each colour.
  const page = BrotherCommon(jobWithDots([1164, 59], [[0, 34]], { config }), status);
  expect(page.includes('\x1biM\0\x1biA\0\x1biK\x01')).toBe(true);
  expect(inkIn(page, -2, 165)).toEqual({ 0: 0x77, 1: 1, 2: 162 });
  expect(inkIn(page, -1, 165)).toEqual({ 0: 0x77, 1: 2, 2: 162, 152: 0x01 });
});
