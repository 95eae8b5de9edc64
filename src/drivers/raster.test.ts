/*
 * Pictures are written as rows of # and dots, packed into a job, passed through the raster
 * functions and unpacked again for comparison. Results are compared in whole bytes, so a row of 10
 * dots comes back as 16 characters and stray bits behind its last dot show up.
 */
import { expect, test } from 'vitest';
import { PrintJobRecord } from '../model/records';
import { invertRaster, jobRaster, type Raster, shiftRaster } from './raster';
import { jobWithInk } from './testing/jobs';

/** One line of text for each row: # is ink. */
const jobOf = (...rows: string[]) =>
  jobWithInk([rows[0]!.length, rows.length], (x, y) => rows[y]![x] === '#');

const dots = ({ bytes, rowBytes, height }: Raster) =>
  Array.from({ length: height }, (_, row) =>
    Array.from(bytes.subarray(row * rowBytes, (row + 1) * rowBytes), (byte) =>
      byte.toString(2).padStart(8, '0').replaceAll('0', '.').replaceAll('1', '#'),
    ).join(''),
  );

test('a picture is turned within its rows', () => {
  const job = jobOf('#........#', '..########', '#.........');
  expect(dots(jobRaster(job))).toEqual(['#........#......', '..########......', '#...............']);
  // The rows change places too, and the 6 filler bits that the turn brings to the front of each
  // 10-dot row must be shifted out again.
  expect(dots(jobRaster(job, { turned: true }))).toEqual([
    '.........#......',
    '########........',
    '#........#......',
  ]);
});

// By -9 the dot in column 0 is lost on the left, and columns 9 and 10 land in 0 and 1. By 11 those
// two would reach 20 and 21, beyond the 16 dots of the row.
test.each([
  [0, 2, '#........##.....'],
  [3, 2, '...#........##..'],
  [11, 2, '...........#....'],
  [-1, 2, '........##......'],
  [-9, 2, '##..............'],
  [2, 1, '..#.....'],
  [7, 3, '.......#........##......'],
])('dots moved by %i into %i bytes', (by, rowBytes, row) => {
  // The blank second row catches dots that spill over from the first.
  const raster = jobRaster(jobOf('#........##', '...........'));
  expect(dots(shiftRaster(raster, by, rowBytes))).toEqual([row, '.'.repeat(rowBytes * 8)]);
});

test('where 0 prints, nothing prints behind the last dot', () => {
  const raster = jobRaster(jobOf('#........#', '##########'));
  expect(dots(invertRaster(raster))).toEqual(['.########.######', '..........######']);
});

test('a job without a whole picture fails', () => {
  expect(() => jobRaster(PrintJobRecord({ imageWidth: 8, imageHeight: 1 }))).toThrow('no picture');
  // Two dots pack into one byte, so a height of 2 lacks a byte, and the next case has one too
  // many.
  expect(() => jobRaster({ ...jobOf('##'), imageHeight: 2 })).toThrow('no picture');
  expect(() => jobRaster({ ...jobOf('##'), dots: new Uint8Array(2) })).toThrow('no picture');
});
