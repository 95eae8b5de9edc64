/*
 * Checks two parts of the label panel with tables of cases: the settle functions, which turn typed
 * text into the measure to keep, and outlineOf, which tells what settings an outline has.
 */
import { expect, test } from 'vitest';
import { LabelShapeRecord } from '../../model/records';
import { settleEdge, settleMargin, settleOutline } from './measures';
import { outlineOf } from './outline';

// Edges stay within 0.25 and 24 inches, or 6.35 and 609.6 in metric, so '700' ends as '609.6'.
// Empty text differs by function: an edge returns to '4', the value from before, a margin becomes
// the number 0, and an outline measure null.
test.each([
  [settleEdge, '0.1', false, '0.25'],
  [settleEdge, '2.50', false, '2.5'],
  [settleEdge, '30', false, '24'],
  [settleEdge, '', false, '4'],
  [settleEdge, '700', true, '609.6'],
  [settleEdge, '3', true, '6.35'],
  [settleMargin, '', false, 0],
  [settleMargin, '0.1', false, '0.1'],
  [settleOutline, '', false, null],
  [settleOutline, '.', false, '0'],
])('A measure that is left: %# %s', (settle, text, isMetric, settled) => {
  expect(settle(text, { isMetric, before: '4' })).toBe(settled);
});

/**
 * Joins the names of the flags that are true, in the order of the keys in outlineOf's result.
 * Reordering those keys changes the strings expected below.
 */
const settingsOf = (width: string, height: string, roundPercent: number | null, shape = {}) =>
  Object.entries(
    outlineOf({
      widthMeasure: width,
      heightMeasure: height,
      roundPercent,
      shape: LabelShapeRecord(shape),
    }),
  )
    .filter(([, isOn]) => isOn)
    .map(([name]) => name)
    .join(' ');

test.each([
  ['4', '2', 0.05, {}, 'barWidth isSplit'],
  ['4', '2', 0.5, {}, 'isBarbell isSplit barHeight'],
  ['3', '2', 0.5, {}, 'isBarbell isTooShort isSplit'],
  ['4', '2', 0.5, { barHeight: '1' }, 'isBarbell barHeight insideCurve'],
  ['4', '2', 0, { barWidth: '1', barHeight: '1' }, 'barWidth barHeight sCurve insideCurve'],
  ['4', '2', 0, { barWidth: '1', barHeight: '1', tWidth: '0.5' }, 'barWidth barHeight sCurve'],
  ['4', '2', null, {}, 'isCustom isSplit'],
] as const)('A label of %s x %s with corners %s and %o has %s', (width, height, round, shape, settings) => {
  expect(settingsOf(width, height, round, shape)).toBe(settings);
});
