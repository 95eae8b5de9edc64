/** A locale that dates can be written in; undefined, which is the system's, for a text that is none. */
export const usableLocale = (text: string): string | undefined => {
  try {
    return Intl.getCanonicalLocales(text)[0];
  } catch {
    return undefined;
  }
};
