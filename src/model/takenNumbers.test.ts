/*
 * Checks `takenNumbers` by a table: each row overrides a few defaults, and the first and next
 * number are compared as one text, which keeps long numbers exact.
 */
import { expect, test } from 'vitest';
import { takenNumbers, type WantedNumbers } from './takenNumbers';

// Label, wanted numbers, the number reached, result. Downwards, 7 is further than 9, so the print
// begins at 7 and two steps of -1 lead to 5.
test.each<[string, Partial<WantedNumbers>, bigint | undefined, string]>([
  ['the first ones of a counter', { next: '1', steps: 3 }, undefined, '1 to 4'],
  ['behind those of another computer', { next: '2' }, 22n, '22 to 23'],
  ['ahead of all others', { next: '30' }, 22n, '30 to 31'],
  [
    'an earlier one that was typed, and goes on from there',
    { next: '6', typed: '3', steps: 5 },
    6n,
    '3 to 8',
  ],
  ['a later one that was typed', { next: '6', typed: '100' }, 6n, '100 to 101'],
  ['downwards', { next: '9', step: '-1', steps: 2 }, 7n, '7 to 5'],
  ["a program's reprint", { next: '6', steps: 0, given: ['2'] }, 6n, '6 to 6'],
  ['new ones that a program counts itself', { next: '6', steps: 0, given: ['6', '7'] }, 6n, '8 to 8'],
  [
    'longer ones than floating-point numbers hold',
    { next: '3401234500000018' },
    3401234500000018001n,
    '3401234500000018001 to 3401234500000018002',
  ],
])('A print gets %s', (_, wanted, reached, expected) => {
  const all = { series: 'S', next: '1', typed: null, step: '1', steps: 1, given: [], ...wanted };
  const { first, next } = takenNumbers(all, reached);
  expect(`${first} to ${next}`).toBe(expected);
});
