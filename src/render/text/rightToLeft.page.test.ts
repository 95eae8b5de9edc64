/*
 * These tests draw texts with Hebrew and Arabic and compare the pictures dot by dot. Each one sets
 * a text that goes through the layout under test against a reference whose order is plain: the
 * same words without marks, the letters written turned around, or a value isolated by control
 * characters. A count of zero differing dots means that both stand in the same place. Both
 * pictures come from `drawn`, which uses one canvas size and one look, so only the text and the
 * given options can make a difference.
 */
import { IText, StaticCanvas } from 'fabric';
import { expect, test } from 'vitest';
import { ELEMENT_TEXT } from '../../model/constants';
import { CanvasObjectRecord, FontMapRecord } from '../../model/records';
import { substituteVariables } from '../substitution';
import { CurvedText } from './CurvedText';
import { showText } from './showText';
import { setStyledText } from './styledText';
import { TextBox } from './TextBox';

const look = {
  left: 10,
  top: 40,
  width: 560,
  fill: '#000',
  fontFamily: 'DejaVu Sans, sans-serif',
  fontSize: 30,
};

/** How dark each dot is on which a text stands. */
const drawn = (
  kind: typeof IText | typeof TextBox | typeof CurvedText,
  markup: string,
  more: object = {},
  show: (text: IText) => unknown = (text) => setStyledText(text, markup),
) => {
  const canvas = new StaticCanvas(document.createElement('canvas'), { width: 600, height: 200 });
  const text = new (kind as typeof IText)('', { ...look, ...more });
  show(text);
  canvas.add(text);
  canvas.renderAll();
  // The data holds four bytes for each dot, and the filter keeps the fourth, its opacity: 600 ×
  // 200 dots give 120,000 values. The canvas has no background, so a dot without ink is 0.
  return canvas
    .getContext()
    .getImageData(0, 0, 600, 200)
    .data.filter((_, at) => at % 4 === 3);
};

/** Letters that a hair's breadth moves differ at their edges alone. */
const differing = (a: Uint8ClampedArray, b: Uint8ClampedArray): number =>
  a.reduce((count, shade, at) => count + Number(Math.abs(shade - b[at]!) > 128), 0);

test.each([
  ['שלום <x>עולם</x> 123 (מבחן) abc סוף'],
  ['السلام <x>عليكم</x> 123 (قف) abc ١٢٣'],
  ['السلا<x>م</x> عل<x>يك</x>م'],
  ['Made in <x>ישראל</x>, 12.5 kg'],
])('marked parts of %s stand where they stand without marks', (text) => {
  // Black is the colour that the text has anyway, so the marks cut the line into styled parts
  // without changing its look.
  const marked = text.replaceAll('<x>', '<color black>').replaceAll('</x>', '</color>');
  const plain = text.replaceAll(/<.?x>/g, '');
  const expected = drawn(TextBox, plain);
  // Two empty pictures would be equal as well, so there must be some ink.
  expect(expected.some(Boolean)).toBe(true);
  for (const kind of [TextBox, IText]) expect(differing(drawn(kind, marked), expected)).toBe(0);
  const right = { textAlign: 'right' };
  expect(differing(drawn(TextBox, marked, right), drawn(TextBox, plain, right))).toBe(0);
});

test('spaced letters keep their order, and joined ones stay joined', () => {
  const spacing = { charSpacing: 300 };
  expect(differing(drawn(IText, 'السلام', spacing), drawn(IText, 'السلام'))).toBe(0);
  // The mark that turns the letters around stands at the paragraph's beginning, on the right.
  expect(differing(drawn(IText, 'אבג', spacing), drawn(IText, '\u202Dגבא', spacing))).toBe(0);
});

test('a curved text runs from right to left, too', () => {
  const arc = { left: 300, top: 190, arcWidth: 500, arcHeight: 120 };
  const [curved, reversed] = [drawn(CurvedText, 'אבג', arc), drawn(CurvedText, '\u202Dגבא', arc)];
  expect(differing(curved, reversed)).toBe(0);
});

test.each([
  ['מק״ט: {V}', '00123-A'],
  ['רכיב <b>{V}</b> חדש', '00123-A'],
  ['المقاس: {V} (جديد)', '10 x 20 mm'],
  ['Bin מדף {V}', '12-A'],
])('in "%s", %s keeps its own order', (template, value) => {
  const record = CanvasObjectRecord({ type: ELEMENT_TEXT, config: { text: template } });
  const substitution = substituteVariables(record, { V: value }, false);
  const shown = drawn(TextBox, '', {}, (text) => showText(text, record, substitution, FontMapRecord()));
  // U+2066 and U+2069 enclose the value as a run of its own from left to right. The last check
  // shows that the bare value is drawn differently, so the case really depends on the isolation.
  const isolated = template.replace('{V}', `\u2066${value}\u2069`);
  expect(differing(shown, drawn(TextBox, isolated))).toBe(0);
  expect(differing(shown, drawn(TextBox, template.replace('{V}', value)))).toBeGreaterThan(0);
});
