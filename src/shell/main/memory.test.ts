/*
 * Checks the floor, the cap and between: 1 GB gives (1024 - 450) / 130, so 4.
 */
import { expect, test } from 'vitest';
import { designsThatFit } from './memory';

test.each([
  [0.5, 1],
  [1, 4],
  [16, 5],
])('in %s GB, programs keep %s designs open', (gigabytes, designs) => {
  expect(designsThatFit(gigabytes * 2 ** 30)).toBe(designs);
});
