import { isEqual, type Values } from '../lib/values';
import type { AppStateRecord, CanvasRecord } from '../model/records';
import { isCounter, KIND_PREFIX_DATE, KIND_PREFIX_SYS } from '../model/variableKinds';

/**
 * The locale in which the design's values were typed: it decides what "05/03/2027" and "1.234" are, whoever opens the
 * design. The values of one that doesn't say were typed on this computer.
 */
export const valuesLocale = ({ labelConfig, settings }: AppStateRecord): string =>
  labelConfig.valuesLocale || settings.locale || 'en';

/**
 * What the design says of it once it is saved. An older one doesn't tell where its values come from: it says so when
 * somebody has typed another date or number. After another note, its dates are still those of their owner.
 */
export const localeToKeep = (state: AppStateRecord): string | undefined => {
  const { labelConfig, canvasRecord, saved } = state;
  const isUntouched =
    saved?.path && isEqual(readInLocale(saved.canvasRecord), readInLocale(canvasRecord.present));
  return labelConfig.valuesLocale ?? (isUntouched ? undefined : valuesLocale(state));
};

/** The typed values that are others in other locales. */
const readInLocale = ({ variables }: CanvasRecord): Values =>
  Object.fromEntries(
    variables
      .filter((variable) => !variable.dataBacked && !isCounter(variable) && variable.kind !== KIND_PREFIX_SYS)
      .filter(({ kind, value }) => kind === KIND_PREFIX_DATE || /\d[.,]\d{3}(?!\d)/.test(String(value ?? '')))
      .map(({ name, value }) => [name, value ?? '']),
  );
