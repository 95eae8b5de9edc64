import { lazyModule } from '../lib/lazyModule';
import type { Reading } from '../lib/reading';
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

/**
 * Reads "13.1.2024", "next monday at 9:41am" or "today + 2 weeks". The locale is the one in which the text was typed,
 * which needn't be the one in which dates are written now.
 */
export const readDate = (text: string, locale: string, now = new Date()): Reading<Date> =>
  library.get().readDate(text, locale, now);

/** The same for a text that was typed here; null when it holds no date for certain. */
export const parseToDate = (text: string | null, locale = currentLocale, now = new Date()): Date | null =>
  (text && readDate(text, locale, now).value) || null;

export const variableValueForDateFormat = (
  text: string | null,
  pattern: string,
  locale = currentLocale,
): string | null => {
  const date = parseToDate(text, locale);
  return date && formatDate(date, libraryPattern(pattern));
};

/** The date in each of the offered formats; none when the text holds no date. */
export const variableFormatsForDate = (
  text: string | null,
  locale = currentLocale,
): { key: string; value: string }[] => {
  const date = parseToDate(text, locale);
  return date ? DATE_FORMATS.map((key) => ({ key, value: formatDate(date, key) })) : [];
};

/** What a date variable prints; the locale is the one in which its text was typed. */
export const printedDate = (raw: string | null, config: Values, locale: string): string => {
  if (!raw) return '';
  const date = parseToDate(raw, locale);
  if (!date) return INVALID_DATE;
  if (!config[DATE_FORMAT_KEY]) console.warn('variableValueForMeta missing format, using default');
  return formatDate(date, libraryPattern(config[DATE_FORMAT_KEY] || DEFAULT_DATE_FORMAT));
};
