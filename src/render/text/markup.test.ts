/*
 * Parses markup and compares the text and styles that come out with what is expected. A helper
 * puts brackets around each styled range, so one string shows which tags are gone and where styles
 * begin and end. Malformed markup must come back unchanged and without ranges.
 */
import { expect, test } from 'vitest';
import { workOf } from '../../lib/testing/main/workOf';
import { type InlineStyle, parseTavrelMarkup } from './markup';

/** The text with each styled part between brackets. */
const read = (markup: string): { shown: string; styles: InlineStyle[] } => {
  const { text, ranges } = parseTavrelMarkup(markup);
  let shown = '';
  let at = 0;
  // Relies on ranges in order: each turn copies the plain text since the last range, then the
  // range itself.
  for (const { start, end } of ranges) {
    shown += `${text.slice(at, start)}[${text.slice(start, end)}]`;
    at = end;
  }
  return { shown: shown + text.slice(at), styles: ranges.map(({ style }) => style) };
};

// Neighbouring letters share a range only when they share one style object, so a bold tag inside a
// bold one still splits b, c and d.
test.each<[string, string, InlineStyle[]]>([
  ['<b>Sale</b> 50%', '[Sale] 50%', [{ bold: true }]],
  ['<B>x</B>', '[x]', [{ bold: true }]],
  ['<b><i>x</i></b>', '[x]', [{ bold: true, italic: true }]],
  ['a<b>b<b>c</b>d</b>e', 'a[b][c][d]e', [{ bold: true }, { bold: true }, { bold: true }]],
  ['<b>a &amp; b</b>', '[a & b]', [{ bold: true }]],
  ['<color red>a<color blue>b</color></color>', '[a][b]', [{ fill: '#ff0000' }, { fill: '#0000ff' }]],
  ["<COLOR 'blue'>x</color>", '[x]', [{ fill: '#0000ff' }]],
  ['<2x>a<3x>b</3x></2x>', '[a][b]', [{ fontSizeMultiplier: 2 }, { fontSizeMultiplier: 3 }]],
  ['<2ex>x</2ex>', '[x]', [{ fontSizeMultiplier: 2 }]],
  ['<^0.2y>x</^0.2y>', '[x]', [{ fontSizeMultiplier: 0.5, baselineShift: 0.2 }]],
  ['m<+>2</+>', 'm[2]', [{ fontSizeMultiplier: 0.5, baselineShift: -0.35 }]],
  // The outer tag never closes, so only the inner one counts.
  ['<b>x<b>y</b>', '<b>x[y]', [{ bold: true }]],
  // The inner tag's end lies outside the outer one.
  ['<b><i>x</b></i>', '[<i>x]</i>', [{ bold: true }]],
  ['<b></b>', '', []],
])('%s shows %s', (markup, shown, styles) => {
  expect(read(markup)).toEqual({ shown, styles });
});

// Opening and closing names must match in case, a colour may hold no blanks, and sizes must lie
// above 0 and below 99.
test.each([
  '<B>x</b>',
  '</b>',
  '<b>',
  '<b >x</b >',
  '<>',
  '<foo>x</foo>',
  'a < b > c',
  'a<b',
  '<COLOR red>R</COLOR>',
  '<color rgb(0, 0, 0)>x</color>',
  '<color nosuch>x</color>',
  '<0x>a</0x>',
  '<99x>a</99x>',
  '<-1x>a</-1x>',
  '<^-99y>x</^-99y>',
  'a & b',
])('%s stays as typed', (text) => {
  expect(parseTavrelMarkup(text)).toEqual({ text, ranges: [] });
});

test('escaped tags are plain text, and so is what they spell', () => {
  // Escapes are replaced during the one pass over the source, so the tags they spell are not read
  // again. Their case counts.
  expect(parseTavrelMarkup('&lt;b&gt;x&lt;/b&gt; AT&amp;T &AMP;').text).toBe('<b>x</b> AT&T &AMP;');
});

test('thousands of tags, open or nested, are read in no time', () => {
  const work = workOf(() => {
    expect(parseTavrelMarkup('<b>'.repeat(16_000)).text).toHaveLength(48_000);
    // With 49,001 characters this is still parsed, as are the 50,000 brackets below; only the last
    // input exceeds the limit.
    expect(parseTavrelMarkup(`${'<i>'.repeat(7000)}x${'</i>'.repeat(7000)}`).text).toBe('x');
    expect(parseTavrelMarkup('<'.repeat(50_000)).text).toHaveLength(50_000);
    expect(parseTavrelMarkup('x'.repeat(6e7)).text).toBe('This text is longer than 50,000 characters.');
  });
  expect(work).toBeLessThan(1000);
});
