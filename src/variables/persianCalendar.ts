import { foundOnce } from '../lib/foundOnce';
import { knownLocale } from '../lib/locale';

// The calendar of Iran and Afghanistan: 1405/10/12 is the 2nd of January 2027.

/** The calendar that a locale's dates are written in, such as "persian". A language alone is that of most who speak it. */
export const calendarOf = foundOnce((locale): string => {
  const { language, region } = new Intl.Locale(knownLocale(locale)).maximize();
  return new Intl.DateTimeFormat(`${language}-${region}`).resolvedOptions().calendar;
});

const persian = new Intl.DateTimeFormat('en-u-ca-persian-nu-latn', {
  year: 'numeric',
  month: 'numeric',
  day: 'numeric',
  timeZone: 'UTC',
});

/** The day in the calendar of all countries; null for one that doesn't exist. */
export const dayOfPersian = (year: number, month: number, day: number): Date | null => {
  // Six months of 31 days begin the year, on one of the first days of spring.
  const before = (month - 1) * 30 + Math.min(month - 1, 6) + day - 1;
  const written = `${month}/${day}/${year} `;
  const newYear = [19, 20, 21, 22].find((first) =>
    persian.format(Date.UTC(year + 621, 2, first + before)).startsWith(written),
  );
  return newYear ? new Date(year + 621, 2, newYear + before) : null;
};
