import type { Values } from '../lib/values';
import { THERMAL_MODE, THERMAL_MODE_DIRECT } from '../model/constants';

// What a design asks of the printer. Designs come from anywhere, so only numbers get into the printer's commands.

/** A setting in whole dots, such as `tuneX`; the fallback stands in for a missing or cleared one. */
export const dotSetting = (config: Values, key: string, fallback = 0): number => {
  const value = config[key] ?? '';
  const dots = Math.round(Number(value));
  return value === '' || !Number.isFinite(dots) ? fallback : dots;
};

/** A speed or darkness as its text; the first fallback that is a number stands in for a missing one. */
export const numberSetting = (config: Values, key: string, ...fallbacks: unknown[]): string => {
  const isNumber = (value: unknown) => /^-?\d+(\.\d+)?$/.test(String(value ?? ''));
  return String([config[key], ...fallbacks].find(isNumber) ?? '');
};

/** Whether the printer heats the label itself, as it does unless the design wants a ribbon. */
export const isThermalDirect = (config: Values): boolean =>
  (config[THERMAL_MODE] || THERMAL_MODE_DIRECT) === THERMAL_MODE_DIRECT;
