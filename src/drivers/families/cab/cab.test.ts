/*
 * Checks how rows are packed and which commands surround the picture. Jobs are split at carriage
 * returns, so each command or packed row is one entry.
 */
import { expect, test } from 'vitest';
import { CUT_MODE, CUT_MODE_CUT_EACH, SENSOR_MODE, SENSOR_MODE_REFLECTIVE } from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { jobWithDots } from '../../testing/jobs';
import { compressHexRows } from './compressHexRows';
import { processBuffer } from './job';

// 300 equal bytes make runs of 127, 127 and 46: 7f7f2e for zeros, and ffffae for 0xff, where 0x80
// is added. The last row has 256 bytes without a run, one more than a literal holds.
test.each([
  ['00'.repeat(300), '7f7f2e'],
  ['ff'.repeat(300), 'ffffae'],
  ['5a', '80 01 5a'],
  ['abab', '00 02 ab'],
  ['01020102', '80 04 01020102'],
  ['000000ffff123434', '038280 01 1200 02 34'],
  ['5aabab'.repeat(50), '80 01 5a00 02 ab'.repeat(50)],
  ['0102'.repeat(128), `80 ff ${'0102'.repeat(127)}0180 01 02`],
])('the row %s', (row, text) => {
  const bytes = Buffer.from(row, 'hex');
  expect(compressHexRows({ bytes, rowBytes: bytes.length, height: 1 }).toString()).toBe(`${text}\r`);
});

const linesOf = (values: Partial<PrintJobRecord>) =>
  processBuffer(jobWithDots([812, 450], [], values))
    .toString()
    .split('\r');

test('a job defines the picture, then places it', () => {
  // 812 dots fill 102 bytes, hence 66 for a blank row and 0330 for the width of 816. 450 rows are
  // 38 mm, with the tune 40, and with the gap 43.
  const lines = linesOf({ config: { tuneY: 2 }, copies: 3 });
  expect(lines.slice(0, 7)).toEqual(['', '', 'r', 'd ASC;tvg', '0330 01c2', '66', '66']);
  expect(lines.slice(5 + 450)).toEqual([
    'mm',
    'J',
    'O R,P',
    'H75,0,D',
    'S l1;0,0,40,43,69',
    'I 0,3.5,0,1,1;tvg',
    '',
    'A 3',
    '',
    '',
  ]);
});

test('sensor, endless media and cutter', () => {
  expect(linesOf({ config: { [SENSOR_MODE]: SENSOR_MODE_REFLECTIVE } })).toContain('S l2;0,0,38,41,69');
  const lines = linesOf({ continuous: true, config: { [CUT_MODE]: CUT_MODE_CUT_EACH } });
  expect(lines).toContain('S e;0,0,38,41,69');
  expect(lines).toContain('C 1');
});
