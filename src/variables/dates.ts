import { lazyModule } from '../lib/lazyModule';
import type { Values } from '../lib/values';
import { DATE_FORMAT_KEY, DATE_FORMATS, DEFAULT_DATE_FORMAT } from '../model/variableKinds';
import { libraryPattern } from './datePattern';

export const INVALID_DATE = 'Invalid Date';

const library = lazyModule('dates', () => import('./dateLibrary'));

/** Needed once before any other function of this file that reads or writes a date. */
export const loadDates = library.load;

let currentLocale = 'en';

/** The locale in which dates are read and written from now on. */
export const setDateLocale = (locale: string): void => {
  currentLocale = locale || 'en';
};

export const formatDate = (date: Date, pattern?: string): string =>
  library.get().formatDate(date, pattern, currentLocale);

/** How long ago a date is, in words. */
export const relativeDate = (date: Date): string => library.get().relativeDate(date, currentLocale);

export const calendarDate = (date: Date): string => library.get().calendarDate(date, currentLocale);

/** Reads "13.1.2024", "next monday at 9:41am" or "today + 2 weeks"; null when the text holds no date. */
export const parseToDate = (text: string | null, now = new Date()): Date | null =>
  library.get().parseToDate(text, now, currentLocale);

export const variableValueForDateFormat = (text: string | null, pattern: string): string | null => {
  const date = parseToDate(text);
  return date && formatDate(date, libraryPattern(pattern));
};

/** The date in each of the offered formats; none when the text holds no date. */
export const variableFormatsForDate = (text: string | null): { key: string; value: string }[] => {
  const date = parseToDate(text);
  return date ? DATE_FORMATS.map((key) => ({ key, value: formatDate(date, key) })) : [];
};

/** What a date variable prints. */
export const printedDate = (raw: string | null, config: Values): string => {
  if (!raw) return '';
  const date = parseToDate(raw);
  if (!date) return INVALID_DATE;
  if (!config[DATE_FORMAT_KEY]) console.warn('variableValueForMeta missing format, using default');
  return formatDate(date, libraryPattern(config[DATE_FORMAT_KEY] || DEFAULT_DATE_FORMAT));
};
