import type { Values } from '../lib/values';
import {
  CUT_MODE,
  CUT_MODE_DEFAULT,
  DARKNESS,
  DEFAULT_DARKNESS,
  DEFAULT_SPEED,
  SPEED,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
} from '../model/constants';
import type { PrintJobRecord } from '../model/records';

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

const usersDefaults = [
  [SPEED, DEFAULT_SPEED],
  [DARKNESS, DEFAULT_DARKNESS],
  [CUT_MODE, CUT_MODE_DEFAULT],
] as const;

/** What the design leaves open is printed as the user has set the printer. 0 is a setting, too. */
export const withPrinterDefaults = (job: PrintJobRecord): PrintJobRecord => {
  const { config, printer } = job;
  const open = usersDefaults.filter(([setting]) => (config[setting] ?? '') === '');
  const defaults = open.map(([setting, usersDefault]) => [setting, printer.defaultConfig[usersDefault]]);
  return { ...job, config: { ...config, ...Object.fromEntries(defaults) } };
};
