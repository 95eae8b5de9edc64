import { foundOnce } from './foundOnce';
import { knownLocale, writtenAlike } from './locale';

export interface DateOrder {
  /** Of a short date. */
  readonly order: 'DMY' | 'MDY' | 'YMD';
  /** Of a date that ends with its year; null where nobody writes it so. */
  readonly yearLast: 'DMY' | 'MDY' | null;
  /** Every order is seen there: without a word or a year of four digits, nobody knows which one was meant. */
  readonly isMixed?: boolean;
}

const dayFirst: DateOrder = { order: 'DMY', yearLast: 'DMY' };
const monthFirst: DateOrder = { order: 'MDY', yearLast: 'MDY' };

/** Where the system's tables tell another thing than what people write, or not enough. */
const asWritten: readonly (readonly [locale: RegExp, DateOrder])[] = [
  [/^(?:af|en-ZA|oc)\b/i, dayFirst],
  [/^es-US\b/i, monthFirst],
  [/^\w+-CA\b/i, { order: 'MDY', yearLast: null, isMixed: true }],
  // The year stands first or last there, and never the day in between.
  [/^(?:eu|fa|hu|lt|ne|ps|sd|se|sv)\b/i, { order: 'YMD', yearLast: 'DMY' }],
];

/** In which order a locale's dates are written. */
export const dateOrder = foundOnce((locale): DateOrder => {
  const written = asWritten.find(([pattern]) => pattern.test(locale));
  if (written) return written[1];
  const tables = knownLocale(writtenAlike(locale));
  const parts = new Intl.DateTimeFormat(tables, { dateStyle: 'short' }).formatToParts();
  const [first] = parts.filter(({ type }) => ['day', 'month', 'year'].includes(type));
  if (first?.type === 'day') return dayFirst;
  return first?.type === 'month' ? monthFirst : { order: 'YMD', yearLast: null };
});
