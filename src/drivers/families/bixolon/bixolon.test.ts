/*
 * Checks the head, first ink byte and length of a print, and the limit on its rows.
 */
import { expect, test } from 'vitest';
import { jobWithDots } from '../../testing/jobs';
import { BixolonCommon } from './job';

test.each([
  [{}, 28],
  [{ tuneX: 28 }, 0],
])('with %j rows begin with column %i of the picture', (config, column) => {
  // Without a tune the shift is 0 - 28, so column 28 lands on the first bit; tuneX 28 cancels that
  // and column 0 stays there.
  const bytes = BixolonCommon(jobWithDots([576, 300], [[column, 0]], { config }));
  const start = '\x1b@\x1dL\0\0\x1dv00\x80\0\x2c\x01';
  expect(bytes.subarray(0, start.length).toString('latin1')).toBe(start);
  expect(bytes[start.length]).toBe(0x80);
  expect(bytes).toHaveLength(start.length + 300 * 128 + 5);
});

test('a label with more rows than the printer can count is refused', () => {
  expect(() => BixolonCommon(jobWithDots([1, 65_536], []))).toThrow('too long');
});
