import { dateOrder } from '../lib/dateOrder';
import type { AppStateRecord } from '../model/records';
import { dateInColumn } from './columnDates';
import { valuesLocale } from './valuesLocale';

/** A date as its column tells it, but for "27/12/31", which begins with its year where dates do. */
export const dateOfRow = (text: string | null, variable: string, state: AppStateRecord): string | null => {
  const hasShortYear = /^\s*\d\d?([/-])\d\d?\1\d\d(?!\d)/.test(text ?? '');
  const isYearFirst = hasShortYear && dateOrder(valuesLocale(state)).order === 'YMD';
  return isYearFirst ? text : dateInColumn(text, variable, state);
};
