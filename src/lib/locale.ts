/** A locale that dates can be written in; undefined, which is the system's, for a text that is none. */
export const usableLocale = (text: string): string | undefined => {
  try {
    return Intl.getCanonicalLocales(text)[0];
  } catch {
    return undefined;
  }
};

/** The same locale where the system has tables for it; it would take those of whoever runs the program for others. */
export const knownLocale = (text: string): string => {
  const locale = usableLocale(text);
  return locale && Intl.DateTimeFormat.supportedLocalesOf(locale).length > 0 ? locale : 'en';
};

/** Languages that browsers know by name at most, behind one that writes numbers and short dates as they do. */
const alike: Readonly<Record<string, string>> = {
  da: 'az eu fo is ku lb mk',
  'de-CH': 'rm',
  'en-AU': 'ga ha haw km my pa qu to yo',
  'en-CA': 'mg mn ne ps si sn st ug',
  'en-GB': 'bh cy gd la mt om or so ti tw xh yi zu',
  fi: 'sq',
  fr: 'br co ky oc tg uz',
  it: 'gl gn',
  nl: 'fy ia jv jw',
  ru: 'be hy ka kk nn tk tt',
  sr: 'bs',
  sv: 'eo se',
  vi: 'ast ln lo su',
};

/** A locale with tables of numbers and short dates as this one has them, on every computer and in every window. */
export const writtenAlike = (text: string): string => {
  const [language = ''] = text.toLowerCase().split(/[-_]/, 1);
  const found = Object.entries(alike).find(([, languages]) => languages.split(' ').includes(language));
  return found?.[0] ?? text;
};
