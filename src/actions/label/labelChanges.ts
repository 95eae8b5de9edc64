import { isEqual, type Values } from '../../lib/values';
import { CUPS_DRIVER_OPTIONS, DPI_MODE } from '../../model/constants';
import type { AppStateRecord } from '../../model/records';

/** One change of the label's settings; `printerConfig` and `ditherConfig` take a pair of their own as value. */
export interface LabelChange {
  readonly name: string;
  // biome-ignore lint/suspicious/noExplicitAny: every setting has its own kind of value
  readonly value: any;
}

/** The changes that give the label these settings, in their order. */
export const changesTo = (settings: Values): readonly LabelChange[] =>
  Object.entries(settings).map(([name, value]) => ({ name, value }));

export const printerSetting = (name: string, value: unknown): LabelChange => ({
  name: 'printerConfig',
  value: { name, value },
});

/** Whether the change gives the label, its printer settings or the canvas another value than they have. */
export const altersValue = (state: AppStateRecord, { name, value }: LabelChange): boolean => {
  const { labelConfig, canvasRecord } = state;
  switch (name) {
    case 'fill':
    case 'ink':
      return canvasRecord.present[name] !== value;
    case 'shape':
      return differsIn(labelConfig.shape as unknown as Values, value);
    case 'ditherConfig':
      return !isSame(labelConfig.ditherConfig[value.name], value.value);
    case 'printerConfig':
      if (value.name === CUPS_DRIVER_OPTIONS)
        return differsIn(labelConfig.printerConfig[CUPS_DRIVER_OPTIONS] ?? {}, value.value);
      if (value.name === DPI_MODE && !isSame(labelConfig.dpi, value.value)) return true;
      return !isSame(labelConfig.printerConfig[value.name], value.value);
    default:
      return !isSame((labelConfig as unknown as Values)[name], value);
  }
};

const differsIn = (map: Values, changes: Values): boolean =>
  Object.keys(changes).some((key) => !isSame(map[key], changes[key]));

/** Measures are texts or numbers: "4" and 4 are the same. No value, null and the empty text say the same too. */
const isSame = (a: unknown, b: unknown): boolean => {
  const isEmpty = (value: unknown) => value === null || value === undefined || value === '';
  if (isEmpty(a) || isEmpty(b)) return isEmpty(a) && isEmpty(b);
  if (typeof a === 'number' || typeof b === 'number') return Number(a) === Number(b);
  return isEqual(a, b);
};
