/*
 * Holds the preset outlines with their corner values, and derives from a label's size, corners and
 * bar measures which outline settings apply. The result depends on nothing but the input.
 */
import { leadingNumber } from '../../lib/numbers';
import type { LabelConfigRecord } from '../../model/records';
import { BARBELL } from '../../render/label/outline';

export const outlines: readonly (readonly [name: string, roundPercent: number | null])[] = [
  ['Custom', null],
  ['Square', 0],
  ['Rounded', 0.05],
  ['Circle', 0.499],
  ['Barbell', BARBELL],
];

interface Outlined extends Pick<LabelConfigRecord, 'widthMeasure' | 'heightMeasure' | 'shape'> {
  readonly roundPercent: number | null;
}

/**
 * Missing measures and text without a number count as 0, which keeps NaN out of the comparisons in
 * outlineOf.
 */
const length = (measure: unknown): number => leadingNumber(String(measure ?? '')) || 0;

/** Which settings the label's outline on the screen has. */
export const outlineOf = ({ widthMeasure, heightMeasure, roundPercent, shape }: Outlined) => {
  const edges = [length(widthMeasure), length(heightMeasure)];
  // Holds for upright and lying labels alike: 4 by 2 is long, as 4 >= 2 * 2, but 3 by 2 is not.
  const isLong = Math.max(...edges) >= 2 * Math.min(...edges);
  const isCustom = roundPercent === null;
  const isBarbell = roundPercent === BARBELL;
  const [hasWidth, hasHeight] = [length(shape.barWidth) > 0, length(shape.barHeight) > 0];
  return {
    isCustom,
    isBarbell,
    isTooShort: isBarbell && !isLong,
    barWidth: !isBarbell && !isCustom,
    isSplit: !hasHeight,
    barHeight: (isBarbell && isLong) || hasWidth,
    sCurve: hasWidth && hasHeight && !isBarbell,
    insideCurve: (hasWidth && hasHeight && length(shape.tWidth) === 0) || (isBarbell && hasHeight && isLong),
  };
};
