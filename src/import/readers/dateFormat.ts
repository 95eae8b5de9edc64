import { SSF } from '@e965/xlsx';
import { writtenAlike } from '../../lib/locale';
import { formatLanguage, monthName, weekdayName } from './dateNames';
import { quoted, withQuotedTexts, withShownTexts } from './numberFormat';

/** How the system writes dates. */
export interface DateSigns {
  /** Between day, month and year. */
  readonly separator: string;
  /** Before parts of a second. */
  readonly decimal: string;
  readonly locale: string | undefined;
}

/** How many years the Buddhist calendar is ahead. */
const BUDDHIST = 543;

type CellDate = NonNullable<ReturnType<typeof SSF.parse_date_code>>;

/** What the library writes in English only, or not at all: "mmmm" is a month, "ge" the year of an emperor. */
const NAMES = /"[^"]*"|m{3,5}|d{3,4}|a{3,4}|g+|e+|b{2,4}|y+/gi;

/** Writes dates, times and durations as a spreadsheet does; as a number what lies before its first day. */
export const dateWriter = (
  code: string,
  { separator, decimal, locale }: DateSigns,
  isFrom1904: boolean,
): ((value: number) => string) => {
  const [, languageCode] = /\[\$[^\]-]*-([^\]]*)\]/.exec(code) ?? [];
  const { language, isBuddhist } = formatLanguage(languageCode, locale);
  const plain = withQuotedTexts(code).replace(/"[^"]*"|am\/pm|a\/p|上午\/下午|\/|\.(?!0)/gi, (part) =>
    part.length > 1 ? part : quoted(part === '/' ? separator : part),
  );
  const hasDay = /(?<!d)d{1,2}(?!d)/i.test(plain.replace(/"[^"]*"/g, ' '));
  const nameIn = (part: string, date: CellDate): string => {
    const { length } = part;
    const year = (years: number) => String(date.y + years).slice(length > 2 ? 0 : -2);
    switch (part[0]!.toLowerCase()) {
      case 'm':
        return monthName(date.m, length, language, !hasDay);
      case 'g':
        return eraOf(date, language).names[Math.min(length, 3) - 1]!;
      case 'e':
        return String(eraOf(date, language).year).padStart(Math.min(length, 2), '0');
      case 'b':
        return year(BUDDHIST);
      case 'y':
        return year(isBuddhist ? BUDDHIST : 0);
      default:
        return weekdayName(date.q, length === 3, language);
    }
  };
  const systemFormat = systemFormatOf(languageCode, locale);
  const codes = new Map<number, string>();
  const options = { date1904: isFrom1904 };
  // A part of a second short of noon is noon.
  const steps = /\.0/.test(plain) ? 86_400_000 : 86_400;
  return (held) => {
    const value = Math.round(held * steps) / steps;
    const date = SSF.parse_date_code(value, options);
    if (!date) return String(held);
    if (systemFormat)
      return systemFormat.format(new Date(date.y, date.m - 1, date.d, date.H, date.M, date.S));
    const named =
      codes.get(date.D) ??
      plain.replace(NAMES, (part) => (part[0] === '"' ? part : quoted(nameIn(part, date))));
    codes.set(date.D, named);
    return withShownTexts(SSF.format(named, value, options).replace('.', decimal));
  };
};

/** Of the formats that leave a long date, or the time, to the system. Where the browser lacks its names, they say it, too. */
const systemFormatOf = (code = '', locale?: string): Intl.DateTimeFormat | null => {
  const tables = locale && writtenAlike(locale);
  const isTime = /^(F400|x-systime)$/i.test(code);
  if (!isTime && !(/^(F800|x-sysdate)$/i.test(code) && tables === locale)) return null;
  const style = isTime ? ({ timeStyle: 'medium' } as const) : ({ dateStyle: 'full' } as const);
  return new Intl.DateTimeFormat(tables, { ...style, calendar: 'gregory', numberingSystem: 'latn' });
};

interface Era {
  readonly year: number;
  /** From the letter to the whole name: R, 令, 令和. */
  readonly names: readonly string[];
}

/** Japan counts the years of its emperors, Taiwan those of the republic. */
const eraOf = ({ y, m, d }: CellDate, language = ''): Era => {
  const calendar = /^ja\b/i.test(language) ? 'japanese' : /^zh-tw/i.test(language) && 'roc';
  if (!calendar) return { year: y, names: ['', '', ''] };
  const part = (era: 'short' | 'narrow', type: string) =>
    new Intl.DateTimeFormat(`${language}-u-ca-${calendar}-nu-latn`, { era, year: 'numeric' })
      .formatToParts(new Date(y, m - 1, d))
      .find((found) => found.type === type)?.value ?? '';
  const name = part('short', 'era');
  // The first year of an era has a sign in place of its number.
  return { year: Number(part('short', 'year')) || 1, names: [part('narrow', 'era'), name.slice(0, 1), name] };
};
