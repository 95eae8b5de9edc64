/*
 * Checks how a status reply becomes model, resolution and error, and the exact bytes sent for a
 * label with a single dot.
 */
import { expect, test } from 'vitest';
import { THERMAL_MODE, THERMAL_MODE_TRANSFER } from '../../../model/constants';
import { jobWithDots } from '../../testing/jobs';
import { ArgoxProcessJobToBuffer } from './job';
import { argoxStatus } from './status';

// Only a two-byte refusal carries a reason: code 2 is not in the table and gives "Unknown", while
// a lone 0x15 counts as ready.
test.each([
  ['X-300', '\x06', { model: 'X-300', dpi: 300, error: null }],
  ['', '\x15\x07', { model: 'Unknown', dpi: 203, error: 'Media out' }],
  ['OS-214', '\x15\x02', { model: 'OS-214', dpi: 203, error: 'Unknown' }],
  ['OS-214', '\x15', { model: 'OS-214', dpi: 203, error: null }],
])('a printer named "%s" that answers %j', (name, reply, status) => {
  expect(argoxStatus(name, Buffer.from(reply, 'latin1'))).toEqual(status);
});

// The dot at 0 of 10 columns is turned to column 9, the cleared bit in ff bf. A tuneX of 4 moves
// it to 13 (ff fb); 8 would make it 17, past the two bytes, so nothing is printed.
test.each([
  [{}, 'R0,25\r\nq10\r\nZT\r\nN\r\nOD\r\nGW0,0,2,1,\xff\xbf\r\nJF\r\nP1\r\n'],
  [
    { tuneX: 4, tuneY: -30, [THERMAL_MODE]: THERMAL_MODE_TRANSFER },
    'R0,-5\r\nq10\r\nZT\r\nN\r\nO\r\nGW0,0,2,1,\xff\xfb\r\nJF\r\nP1\r\n',
  ],
  [{ tuneX: 8 }, 'R0,25\r\nq10\r\nZT\r\nN\r\nOD\r\nGW0,0,2,1,\xff\xff\r\nJF\r\nP1\r\n'],
])('a label of one dot with %j', (config, bytes) => {
  const job = jobWithDots([10, 1], [[0, 0]], { config });
  expect(ArgoxProcessJobToBuffer(job).toString('latin1')).toBe(bytes);
});
