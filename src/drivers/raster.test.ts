import { expect, test } from 'vitest';
import { packOneColour } from '../lib/oneColour';
import { PrintJobRecord } from '../model/records';
import { invertRaster, jobOpaqueRaster, jobRaster, type Raster, shiftRaster } from './raster';

/** One line of text for each row: # is ink, _ transparent ink. */
const jobOf = (...rows: string[]) => {
  const colours: Record<string, number> = { '#': 0xff000000, _: 0x00000000, '.': 0x00ffffff };
  const image = new Uint8Array(Uint32Array.from(rows.join(''), (dot) => colours[dot]!).buffer);
  return PrintJobRecord({ image, imageWidth: rows[0]!.length, imageHeight: rows.length });
};

const dots = ({ bytes, rowBytes, height }: Raster) =>
  Array.from({ length: height }, (_, row) =>
    Array.from(bytes.subarray(row * rowBytes, (row + 1) * rowBytes), (byte) =>
      byte.toString(2).padStart(8, '0').replaceAll('0', '.').replaceAll('1', '#'),
    ).join(''),
  );

test('dots are packed by their red, in rows that begin a new byte', () => {
  const job = jobOf('#........#', '..########', '_.........');
  expect(dots(jobRaster(job))).toEqual(['#........#......', '..########......', '#...............']);
  expect(dots(jobRaster(job, { turned: true }))).toEqual([
    '.........#......',
    '########........',
    '#........#......',
  ]);
  expect(dots(jobOpaqueRaster(job))).toEqual(['#........#......', '..########......', '................']);
});

test.each([
  [0, 2, '#........##.....'],
  [3, 2, '...#........##..'],
  [11, 2, '...........#....'],
  [-1, 2, '........##......'],
  [-9, 2, '##..............'],
  [2, 1, '..#.....'],
  [7, 3, '.......#........##......'],
])('dots moved by %i into %i bytes', (by, rowBytes, row) => {
  const raster = jobRaster(jobOf('#........##', '...........'));
  expect(dots(shiftRaster(raster, by, rowBytes))).toEqual([row, '.'.repeat(rowBytes * 8)]);
});

test('where 0 prints, nothing prints behind the last dot', () => {
  const raster = jobRaster(jobOf('#........#', '##########'));
  expect(dots(invertRaster(raster))).toEqual(['.########.######', '..........######']);
});

test('a picture that came in one colour prints like its pixels', () => {
  const job = jobOf('#........#', '..########');
  const packed = { ...job, image: null, dots: packOneColour(job.image!, 10, 2)! };
  expect(dots(jobRaster(packed, { turned: true }))).toEqual(dots(jobRaster(job, { turned: true })));
  expect(dots(jobOpaqueRaster(packed))).toEqual(dots(jobOpaqueRaster(job)));
});

test('a job without a whole picture fails', () => {
  expect(() => jobRaster(PrintJobRecord({ imageWidth: 8, imageHeight: 1 }))).toThrow('no picture');
  expect(() => jobRaster({ ...jobOf('##'), imageHeight: 2 })).toThrow('no picture');
  expect(() => jobRaster({ ...jobOf('##'), dots: new Uint8Array(2) })).toThrow('no picture');
});
