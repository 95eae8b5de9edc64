/*
 * Pins down the texts that the picture forms store and show, from lists of colours to cleaned
 * names.
 */
import { expect, test } from 'vitest';
import { sanitizeName, shortScale, toggledColor, toggledSide } from './pictureTexts';

test('Colours are hidden and shown again', () => {
  expect(toggledColor([], '#aabbcc')).toBe('#aabbcc');
  // A newly hidden colour goes to the front.
  expect(toggledColor(['#111111'], '#aabbcc')).toBe('#aabbcc,#111111');
  expect(toggledColor(['#aabbcc'], '#aabbcc')).toBe('');
});

test('The sides that pictures are fitted to are locked one by one', () => {
  // A side is added at the end, hence the other order than in "heightwidth".
  expect(toggledSide(toggledSide('', 'width'), 'height')).toBe('widthheight');
  expect(toggledSide(toggledSide('heightwidth', 'width'), 'height')).toBe('');
});

test.each([
  [0.25, '0.3'],
  [1, '1'],
  [1.33, '1.3'],
  [10, '10'],
])('A loaded picture’s scale of %s shows as %s', (scale, text) => {
  expect(shortScale(scale)).toBe(text);
});

test('Names of pictures lose what means something in texts', () => {
  // Dots, hyphens, underscores and inner spaces stay.
  expect(sanitizeName('logo (2) {A}: 50%.final_v-1')).toBe('logo 2 A 50.final_v-1');
});
