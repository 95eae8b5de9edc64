/*
 * Checks the colours, arrow and limit of drawSheet and the texts of fractionize. Each M in a path
 * begins one label's outline, so counting them counts labels.
 */
import { expect, test } from 'vitest';
import { DefaultLoadingSheetLabel } from '../../model/sheets';
import { fractionize } from './fractionize';
import { DisplayStyle, drawSheet } from './sheetDrawing';

const page = { ...DefaultLoadingSheetLabel, places: 30, skip: 3, copies: 2, direction: undefined };
const { labelColor, labelColorPrinted, labelColorSkipped } = DisplayStyle;

test('A page shows which places are skipped, which print, and where it goes on', () => {
  const { width, height, labels, arrow } = drawSheet(page);
  // The height decides the scale: 230 / 11 is about 20.9, less than 200 / 8.5. The page is then
  // 8.5 × 20.9 + 1, rounded 179, by 230 + 2.
  expect([width, height].map(Math.round)).toEqual([179, 232]);
  expect(labels.map(({ color, path }) => [color, path.match(/M/g)!.length])).toEqual([
    [labelColorSkipped, 3],
    [labelColorPrinted, 2],
    [labelColor, 25],
  ]);
  // On the first label of the second row.
  const scale = 230 / 11;
  expect(arrow!.text).toBe('→');
  expect(arrow!.x / scale).toBeCloseTo(0.167 + 2.625 / 2);
  expect(arrow!.y / scale).toBeCloseTo(0.512 + 1.5);
  // The smaller of 2.625 × 20.9 × 0.55, about 30.2, and 1 × 20.9 × 0.72, about 15.05.
  expect(arrow!.size).toBeCloseTo(15.05, 1);
  expect(drawSheet({ ...page, direction: 'COLS_BTT_RTL' }).arrow!.text).toBe('↑');
});

test('A page of dust is drawn in a moment', () => {
  const label = { width: 0.001, height: 0.001, roundness: 0 };
  // Nothing is skipped and the copies cover the whole page, so one path holds every drawn label.
  const [drawn] = drawSheet({ ...page, label, places: 1e8, skip: 0, copies: 1e8 }).labels;
  expect(drawn!.path.match(/M/g)).toHaveLength(10_000);
});

test.each([
  ['2.625', '2⅝'],
  ['0.25', '¼'],
  [10.5, '10½'],
  ['1.55', '1.55'],
  ['66.675', '66.675'],
  [null, ''],
])('%s inches are written %s', (measure, text) => expect(fractionize(measure)).toBe(text));
