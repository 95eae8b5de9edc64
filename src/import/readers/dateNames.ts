// The library that formats cells knows English names of months and days only.

const months = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ');
const days = 'Sun Mon Tue Wed Thu Fri Sat'.split(' ');
const ENGLISH_NAMES = new RegExp(`\\b(?:${[...months, ...days].join('|')})[a-z]*`, 'g');

/** What spreadsheets call the languages of their formats. */
const languages: Readonly<Record<string, string>> = {
  '405': 'cs',
  '406': 'da',
  '407': 'de',
  '409': 'en',
  '40a': 'es',
  '40b': 'fi',
  '40c': 'fr',
  '40e': 'hu',
  '410': 'it',
  '413': 'nl',
  '414': 'nb',
  '415': 'pl',
  '416': 'pt-BR',
  '419': 'ru',
  '41d': 'sv',
  '41f': 'tr',
  '807': 'de-CH',
  '809': 'en-GB',
  '816': 'pt',
  c07: 'de-AT',
  c0a: 'es',
};

/** Puts the names of months and days into the language of the format, or of the system. */
export const localNames = (format: string | number, locale?: string): ((text: string) => string) => {
  const pattern = String(format);
  // The short dates of spreadsheets have these numbers.
  const isNamed = typeof format === 'number' ? format >= 15 && format <= 17 : /m{3}|d{3}/i.test(pattern);
  if (!isNamed) return (text) => text;
  const [, code = ''] = /\[\$[^\]-]*-([\w-]+)\]/.exec(pattern) ?? [];
  const language = /^[a-z]{2}-[a-z]{2}$/i.test(code) ? code : (languages[code.toLowerCase()] ?? locale);
  const known = new Map<string, string>();
  return (text) =>
    text.replace(ENGLISH_NAMES, (name) => {
      const local = known.get(name) ?? localName(name, pattern, language);
      known.set(name, local);
      return local;
    });
};

const localName = (name: string, pattern: string, language: string | undefined): string => {
  const start = name.slice(0, 3);
  const type = months.includes(start) ? 'month' : 'weekday';
  const letter = type === 'month' ? 'm' : 'd';
  const length = new RegExp(`${letter}{4}`, 'i').test(pattern) ? 'long' : 'short';
  // January 2023 began on a Sunday.
  const date =
    type === 'month' ? new Date(2023, months.indexOf(start)) : new Date(2023, 0, days.indexOf(start) + 1);
  const hasDay = type === 'month' && /d/i.test(pattern);
  const options: Intl.DateTimeFormatOptions = { [type]: length, ...(hasDay && { day: 'numeric' }) };
  const parts = new Intl.DateTimeFormat(language, options).formatToParts(date);
  const local = parts.find((part) => part.type === type)?.value.replace(/\.$/, '');
  // Where months are numbers, spreadsheets keep the English names.
  return local && !/\d/.test(local) ? local : name;
};
