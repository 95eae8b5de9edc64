import { foundOnce } from '../lib/foundOnce';
import { knownLocale } from '../lib/locale';
import { isEqual } from '../lib/values';

// The calendar of Iran and Afghanistan: 1405/10/12 is the 2nd of January 2027.

interface Day {
  readonly year: number;
  readonly month: number;
  readonly day: number;
}

/** The calendar that a locale's dates are written in, such as "persian". A language alone is that of most who speak it. */
export const calendarOf = foundOnce((locale): string => {
  const { language, region } = new Intl.Locale(knownLocale(locale)).maximize();
  return new Intl.DateTimeFormat(`${language}-${region}`).resolvedOptions().calendar;
});

const numbers = new Intl.DateTimeFormat('en-u-ca-persian-nu-latn', {
  year: 'numeric',
  month: 'numeric',
  day: 'numeric',
  timeZone: 'UTC',
});

export const persianDay = (date: Date): Day => {
  const time = Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  const parts = numbers.formatToParts(time);
  const field = (name: string) => Number(parts.find(({ type }) => type === name)?.value);
  return { year: field('year'), month: field('month'), day: field('day') };
};

/** The day in the calendar of all countries; null for one that doesn't exist. */
export const dayOfPersian = ({ year, month, day }: Day): Date | null => {
  // Six months of 31 days begin the year, on one of the first days of spring.
  const before = (month - 1) * 30 + Math.min(month - 1, 6) + day - 1;
  const days = [19, 20, 21, 22].map((newYear) => new Date(year + 621, 2, newYear + before));
  return days.find((date) => isEqual(persianDay(date), { year, month, day })) ?? null;
};

const monthFormat = foundOnce(
  (locale) =>
    new Intl.DateTimeFormat(knownLocale(locale), { calendar: 'persian', day: 'numeric', month: 'long' }),
);

export const persianMonth = (date: Date, locale: string): string =>
  monthFormat(locale)
    .formatToParts(date)
    .find(({ type }) => type === 'month')?.value ?? '';
