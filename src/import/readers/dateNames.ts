import { lazyModule } from '../../lib/lazyModule';
import { writtenAlike } from '../../lib/locale';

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

/** What spreadsheets call the languages of their formats. */
const languages: Readonly<Record<string, string>> = {
  '402': 'bg',
  '404': 'zh-TW',
  '405': 'cs',
  '406': 'da',
  '407': 'de',
  '408': 'el',
  '409': 'en',
  '40a': 'es',
  '40b': 'fi',
  '40c': 'fr',
  '40e': 'hu',
  '410': 'it',
  '411': 'ja',
  '412': 'ko',
  '413': 'nl',
  '414': 'nb',
  '415': 'pl',
  '416': 'pt-BR',
  '418': 'ro',
  '419': 'ru',
  '41a': 'hr',
  '41b': 'sk',
  '41d': 'sv',
  '41e': 'th',
  '41f': 'tr',
  '422': 'uk',
  '424': 'sl',
  '439': 'hi',
  '804': 'zh-CN',
  '807': 'de-CH',
  '809': 'en-GB',
  '816': 'pt',
  c07: 'de-AT',
  c0a: 'es',
};

export interface FormatLanguage {
  readonly language: string | undefined;
  /** Years of the Buddhist calendar. */
  readonly isBuddhist: boolean;
}

/** Formats name their language as "de-DE", or as a number that begins with their calendar: "1070409". */
export const formatLanguage = (code = '', locale?: string): FormatLanguage => {
  const isName = /^[a-z]{2}-[a-z]{2}$/i.test(code);
  const isBuddhist = !isName && /07[\da-f]{4}$/i.test(code);
  const known = languages[code.slice(-4).toLowerCase().replace(/^0+/, '')];
  return { language: isName ? code : (known ?? locale), isBuddhist };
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
