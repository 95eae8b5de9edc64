/*
 * Joins the parts of each word with bars, so that a row shows every place where a line may end.
 */
import { expect, test } from 'vitest';
import { breakableParts } from './lineBreaks';

test.each([
  ['Kühlschrank-12', 'Kühlschrank-12'],
  ['小麦、卵を含む。', '小|麦、|卵|を|含|む。'],
  ['「牛乳」（10％）', '「牛|乳」|（10％）'],
  ['チョコレートABC味', 'チョ|コ|レー|ト|ABC|味'],
  ['价格￥12.50元', '价|格|￥12.50|元'],
  ['한국어', '한국어'],
  ['เก็บในที่เย็น', 'เก็บ|ใน|ที่|เย็น'],
])('lines may end in %s at %s', (word, parts) => {
  expect(breakableParts(word).join('|')).toBe(parts);
});
