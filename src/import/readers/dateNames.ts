import lcid from 'lcid';
import { lazyModule } from '../../lib/lazyModule';
import { usableLocale, writtenAlike } from '../../lib/locale';

// Names of months and days, in the language that a cell's format asks for, or in that of the system.

/** Has the names that browsers lack. */
const library = lazyModule('names of months', () => import('../../variables/dateLibrary'));
let ownNames: string | undefined;

/** Needed once before a workbook is read on a computer with this language. */
export const loadNames = async (locale: string): Promise<void> => {
  if (writtenAlike(locale) === locale) return;
  await library.load();
  ownNames = locale;
};

interface FormatLanguage {
  readonly language: string | undefined;
  /** Years of the Buddhist calendar. */
  readonly isBuddhist: boolean;
}

/** Formats name their language as "de-DE", or as a number that begins with their calendar: "1070409". */
export const formatLanguage = (code = '', locale?: string): FormatLanguage => {
  const isName = /^[a-z]{2}-[a-z]{2}$/i.test(code);
  const isBuddhist = !isName && /07[\da-f]{4}$/i.test(code);
  const known = lcid.from(Number.parseInt(code.slice(-4), 16))?.replaceAll('_', '-');
  return { language: isName ? code : (usableLocale(known ?? '') ?? locale), isBuddhist };
};

/** Five letters ask for the first letter, four for the whole name. Alone it may differ: "marzec", but "5 marca". */
export const monthName = (
  month: number,
  letters: number,
  language: string | undefined,
  isAlone: boolean,
): string => {
  const date = new Date(2023, month - 1);
  if (letters === 4) return nameIn(date, language, { month: 'long', ...(!isAlone && { day: 'numeric' }) });
  if (letters === 5) return nameIn(date, language, { month: 'long' }).slice(0, 1);
  const short = nameIn(date, language, { month: 'short' });
  // The system has "Sept" and "mars" where spreadsheets keep to three letters.
  return /^(en|es|sv|da)\b/.test(language ?? '') ? short.slice(0, 3) : short;
};

/** The days of a week count from Sunday, which is 0. */
export const weekdayName = (day: number, isShort: boolean, language: string | undefined): string =>
  // January 2023 began on a Sunday.
  nameIn(new Date(2023, 0, day + 1), language, { weekday: isShort ? 'short' : 'long' });

const nameIn = (date: Date, language: string | undefined, options: Intl.DateTimeFormatOptions): string => {
  const type = options.weekday ? 'weekday' : 'month';
  if (language && language === ownNames) {
    const token = type === 'month' ? 'MMM' : 'ddd';
    const pattern = options[type] === 'long' ? token + token[0] : token;
    // Behind a day, a month may have another form.
    const written = library.get().formatDate(date, options.day ? `D ${pattern}` : pattern, language);
    return written.replace(/^\d+ |\.$/g, '');
  }
  const partIn = (locale: string | undefined) =>
    new Intl.DateTimeFormat(locale, { ...options, calendar: 'gregory', numberingSystem: 'latn' })
      .formatToParts(date)
      .find((part) => part.type === type)
      ?.value.replace(/\.$/, '') ?? '';
  const name = partIn(language);
  // Where months are numbers, spreadsheets keep the English names.
  return /\d/.test(name) ? partIn('en') : name;
};
