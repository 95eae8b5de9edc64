/*
 * Checks what the readers keep: the digit readers drop other characters before they cut, so
 * "1a2b3" gives 12, not 1.
 */
import { expect, test } from 'vitest';
import { oneCharacter, partNumber, twoDigits, upTo99 } from './settingTexts';

test.each([
  [upTo99, '1a2b3', 12],
  [upTo99, 'abc', null],
  [twoDigits, '1a2b3', '12'],
  [oneCharacter, 'xyz', 'x'],
  [partNumber, '1-2', '12'],
  [partNumber, '--5', '-5'],
  [partNumber, '-123', '-12'],
])('%o keeps of "%s" what its setting can hold', (read, typed, kept) => expect(read(typed)).toBe(kept));
