/*
 * Checks which spans of an SVG get another font, and that untouched ones stay identical.
 */
import { expect, test, vi } from 'vitest';
import { remapCjkTspans } from './cjkText';

vi.spyOn(console, 'info').mockImplementation(() => {});

// In the last case "Tea " keeps place and font, while the runs after it lose x and y, which would
// else throw them back to the line's start.
test.each([
  [
    'other texts stay',
    '<tspan x="1" font-family="A">Käse</tspan>',
    '<tspan x="1" font-family="A">Käse</tspan>',
  ],
  [
    'one script: its font replaces the own one',
    `<tspan x="1" font-family="A" style="font-family: 'B'; fill: red; ">漢字</tspan>`,
    '<tspan x="1" style="fill: red; " font-family="Noto Sans Sc">漢字</tspan>',
  ],
  [
    'several scripts: later ones continue the line',
    '<tspan x="1" y="2" font-family="A">Tea お차</tspan>',
    '<tspan x="1" y="2" font-family="A">Tea </tspan>' +
      '<tspan font-family="Noto Sans Jp">お</tspan><tspan font-family="Noto Sans Kr">차</tspan>',
  ],
])('%s', (_, svg, expected) => {
  expect(remapCjkTspans(svg)).toBe(expected);
});
