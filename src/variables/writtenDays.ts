import { dateOrder } from '../lib/dateOrder';
import { foundOnce } from '../lib/foundOnce';
import { type Reading, refused } from '../lib/reading';
import { dateWords, folded } from './dateWords';
import { namesUnit } from './durations';
import { calendarOf, dayOfPersian } from './persianCalendar';

// Days on the calendar: 5/3/2027, 27.03.18, 2027年3月5日, "March 28", "18 marca 2027", 03/2028. Which number is the day
// depends on where they were typed.

export interface WrittenDay {
  /** Its beginning, or its noon where the month is a word. */
  readonly date: Date;
  readonly iso: string;
  /** The text with the day as 2027-03-05. */
  readonly text: string;
  /** What else stands there, perhaps a time of day. */
  readonly rest: string;
  readonly hasYear: boolean;
}

/** The first day of a text; null for a text without one. */
export const readDay = (text: string, locale: string, now: Date): Reading<WrittenDay> | null => {
  const found = inWords(text, locale) ?? inNumbers(text, locale);
  if (!found) return null;
  const { written, parts, isWord } = found;
  const rest = text.replace(written, ' ');
  const hasYear = parts.length === 3;
  if (!hasYear && namesUnit(rest)) return refused(`"${text.trim()}" is no clear date.`);
  // Without its whole year, a day of one calendar is another one of the other.
  const isOfTwo = calendarOf(locale) === 'persian' && (!hasYear || isWord) && !/\d{4}/.test(written);
  for (const orders of isOfTwo ? [] : found.orders) {
    // Of "5-7 March 2027", the month alone would be left.
    const likely = orders.filter((order) => order.includes('D') || !/\d/.test(rest));
    const days = new Map(
      likely.flatMap((order) => dayIn(order, parts, locale, now) ?? []).map((day) => [isoOf(day), day]),
    );
    if (days.size > 1)
      return refused(
        `"${written.trim()}" can be two days. Please write the year first, or the month as a word.`,
      );
    for (const [iso, date] of days) {
      if (isWord) date.setHours(12);
      return { value: { date, iso, text: text.replace(written, iso), rest, hasYear } };
    }
  }
  return refused(`"${written.trim()}" is no day of the calendar.`);
};

const isoOf = (date: Date): string =>
  [date.getFullYear(), date.getMonth() + 1, date.getDate()]
    .map((part) => String(part).padStart(2, '0'))
    .join('-');

interface Found {
  readonly written: string;
  readonly parts: readonly string[];
  /** What the parts may be, such as "DMY". The first list with a day that exists counts. */
  readonly orders: readonly (readonly string[])[];
  readonly isWord?: boolean;
}

const NUMBERS =
  /(?<![\d.,/:-])(\d{1,4})(?:([./-])\s?|\s?[年년月월]\s?)(\d{1,4})(?:(?:\2\s?|\s?[月월]\s?|\s(?=\d{4}))(\d{1,4}))?([月월日일.]?)(?!\d|[./:-]\d)/u;

const inNumbers = (text: string, locale: string): Found | null => {
  const [written, first = '', mark, second = '', third, end] = NUMBERS.exec(text) ?? [];
  if (!written) return null;
  const parts = third ? [first, second, third] : [first, second];
  const found = (...orders: string[][]) => ({ written, parts, orders });
  const { order, yearLast, isMixed } = dateOrder(locale);
  // "9月7日" has no year.
  if (/^\d+\s?[月월]/.test(written)) return end ? { ...found(['MD']), isWord: true } : null;
  if (!mark || first.length > 2) return found([third ? 'YMD' : 'YM']);
  if (!third) {
    if (Number(second) > 31) return found(['MY']);
    if (isMixed) return found(['DM', 'MD']);
    if (order === 'YMD' && (!yearLast || end)) return found(['MD'], ['YM']);
    // "03/28" is the 28th of March to an American, and a month to all who write the day first.
    return order === 'MDY' && mark !== '.' ? found(['MD'], ['DM']) : found(['DM'], ['MY']);
  }
  const isShort = third.length <= 2;
  if (isMixed && isShort) return found(['YMD', 'DMY', 'MDY']);
  const yearFirst = isShort && (order === 'YMD' || Number(first) > 31) ? [['YMD']] : [];
  if (mark === '.' || yearLast === 'DMY') return found(...yearFirst, ['DMY'], ['MDY']);
  return found(...yearFirst, ...(yearLast ? [['MDY'], ['DMY']] : [['DMY', 'MDY']]));
};

const patternOf = foundOnce((locale): RegExp => {
  const { month } = dateWords(locale);
  const mark = String.raw`[\s./,،°º»”"׳'-]`;
  const parts = [
    String.raw`(?<![\p{L}\d:.,/-])`,
    // "2027. gada 3. aprīlis"
    String.raw`(?:(?<first>\d{4})${mark}+(?:\p{L}{1,4}${mark}+)?)?`,
    // A day of the week may be called like a month: "mar 5 gen 2027".
    String.raw`(?:${month}[.,]*\s+)?`,
    // "3rd", "3:e", "3-го"
    String.raw`(?:(?<before>\d{1,2})(?:[:-]?(?![ap]m)\p{L}{1,2}(?!\p{L}))?${mark}*(?:(?:of|de)\s)?)?(?<!\p{L})(?<name>${month})`,
    String.raw`(?:(?<mark>${mark}*(?:(?:del?|năm)\s)?)(?<after>\d{4}|\d{1,2})(?:st|nd|rd|th)?`,
    // No time of day.
    String.raw`(?!\d|\p{L}|[:./-]\d|\s?[ap]m|\s(?:uhr|h)\b))?(?:${mark}+(?<last>\d{4})(?!\d))?`,
  ];
  return new RegExp(parts.join(''), 'iu');
});

const inWords = (text: string, locale: string): Found | null => {
  if (!/\p{L}/u.test(text)) return null;
  const { 0: written = '', groups = {}, index = 0 } = patternOf(locale).exec(text) ?? {};
  const { first, before, name, mark = '', after, last } = groups;
  if (!name || !(/\d/.test(written) || written.trim() === text.trim())) return null;
  const month = String(dateWords(locale).months.get(folded(name)));
  const behind = after && (after.length > 2 || before) ? 'Y' : 'D';
  const fields = [
    ['Y', first],
    ['D', before],
    ['M', month],
    [behind, after],
    ['Y', last],
  ].filter(([, part]) => part);
  const [order, parts] = [fields.map(([field]) => field!).join(''), fields.map(([, part]) => part!)];
  // The end of a month is another day.
  if (order === 'MY' && /\bend of\s+$/i.test(text.slice(0, index))) return null;
  // "Mar-28" is a month, as spreadsheets write it; "Mar 28" is a day.
  return {
    written,
    parts,
    orders: order === 'MD' && /[/-]/.test(mark) ? [['MY'], ['MD']] : [[order]],
    isWord: true,
  };
};

const dayIn = (order: string, parts: readonly string[], locale: string, now: Date): Date | null => {
  const part = (name: string) => parts[order.indexOf(name)];
  const [month, day] = [Number(part('M')), Number(part('D') ?? 1)];
  const written = part('Y');
  const year = written ? fullYear(written, locale) : yearFor(month, day, now);
  // Nobody's label tells of earlier months.
  if (year === null || (order === 'MY' && written!.length === 2 && year < now.getFullYear())) return null;
  if (calendarOf(locale) === 'persian' && year < 1600) return dayOfPersian(year, month, day);
  const date = new Date(year, month - 1, day);
  return date.getMonth() === month - 1 && date.getDate() === day ? date : null;
};

/** The year that comes to mind for a day without one: in January, "December 28" is the next one and not the last. */
const yearFor = (month: number, day: number, now: Date): number => {
  const distance = (year: number) => Math.abs(new Date(year, month - 1, day).getTime() - now.getTime());
  const year = now.getFullYear();
  return distance(year + 1) < distance(year) ? year + 1 : year;
};

/** How many years the Buddhist calendar is ahead. */
const BUDDHIST = 543;

/** Two digits are of this century. Both ways of counting years are seen in Thailand and in Iran. */
const fullYear = (text: string, locale: string): number | null => {
  const year = Number(text);
  const calendar = calendarOf(locale);
  if (text.length === 2) {
    if (calendar === 'persian') return year + (year < 50 ? 1400 : 1300);
    return calendar === 'buddhist' && year >= 60 ? 2500 + year - BUDDHIST : 2000 + year;
  }
  if (calendar === 'persian' && year > 1200 && year < 1600) return year;
  const counted = calendar === 'buddhist' && year > 2400 ? year - BUDDHIST : year;
  // Other calendars are not for guessing.
  return counted > 1582 && counted < 2400 ? counted : null;
};
