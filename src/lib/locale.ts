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
