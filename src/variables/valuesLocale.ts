import type { AppStateRecord } from '../model/records';

/**
 * The locale in which the design's values were typed: it decides what "05/03/2027" and "1.234" are, whoever opens the
 * design. The values of one that doesn't say were typed on this computer.
 */
export const valuesLocale = ({ labelConfig, settings }: AppStateRecord): string =>
  labelConfig.valuesLocale || settings.locale || 'en';
