/*
 * Checks how parseStatus finds the four status bytes in a reply and words their errors.
 */
import { expect, test, vi } from 'vitest';
import { parseStatus } from './status';

vi.spyOn(console, 'warn').mockImplementation(() => {});

test.each([
  ['\x02@@@@\x03\r\n', null],
  ['\0\0\x02`@@b\x03', 'Paused, Printer open'],
  ['xyz\x02EHHH\x03', 'Error, Receive buffer full, Cutter jammed, Ribbon jam'],
  ['\x02@@@?\x03\r\n', null],
  ['\x02`@@b\x03', null],
  ['', null],
])('the status %j', (reply, error) => {
  // Unknown bytes count as no error. So does a reply under 8 bytes, even one that holds a readable
  // status.
  expect(parseStatus('X', Buffer.from(reply, 'latin1'))).toEqual({ model: 'X', dpi: 300, error });
});

test('a reply without a status is no status', () => {
  expect(() => parseStatus('X', Buffer.from('\x02@@@@@@@@'))).toThrow('malformed status');
});
