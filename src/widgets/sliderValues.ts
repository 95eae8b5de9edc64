import { leadingNumber, roundToPrecision } from '../lib/numbers';

// The numbers of a slider: how they are shown, typed and stepped.

export interface SliderRange {
  readonly min: number;
  readonly max: number;
  readonly step: number;
}

/** The value to show: a number or a numeric text, else the default. */
export const resolveValue = (value: unknown, defaultValue = 0): number => {
  const number = typeof value === 'string' ? leadingNumber(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : defaultValue;
};

export const clamp = (value: number, { min, max }: SliderRange): number =>
  Math.max(Math.min(value, max), min);

const decimalsOf = (step: number): number => Math.min(Math.max(Math.ceil(-Math.log10(step)), 0), 4);

export const computeChipText = (value: number, step: number): string =>
  step >= 1 ? String(Math.round(value)) : value.toFixed(decimalsOf(step));

/** The nearest multiple of the step; halves go up. */
export const snap = (value: number, step: number): number =>
  roundToPrecision(Math.round(roundToPrecision(value / step, 9)) * step, 9);

export const stepped = (value: number, direction: 1 | -1, step: number): number =>
  roundToPrecision(snap(value, step) + direction * step, 9);
