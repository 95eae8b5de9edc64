/** Keeps ASCII letters, digits, "_" and spaces, which don't begin the text. */
export const onlyLettersNumbersSpaces = (text: string | null | undefined): string =>
  (text ?? '').replace(/[^A-Za-z0-9_ ]/g, '').trimStart();

/** The text as a part of a regular expression that matches just it. */
export const escapedForPattern = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

export const MOST_LISTED = 8;

/** A line for each text, as many as a message has room for. */
export const listOf = (texts: readonly string[]): string => {
  const more = texts.length - MOST_LISTED;
  return [...texts.slice(0, MOST_LISTED), ...(more > 0 ? [`and ${more} more`] : [])].join('\n');
};

const segments = new Intl.Segmenter('en', { granularity: 'grapheme' });

/** The characters as people see them: "नि" and "👩‍🔬" are one. */
export const charactersOf = (text: string): readonly string[] =>
  /^[\x20-\x7e]*$/.test(text) ? [...text] : Array.from(segments.segment(text), ({ segment }) => segment);

/** The text's first characters, and a sign that there were more. */
export const ellipsisLength = (text: string, length: number): string => {
  if (text.length <= length) return text;
  const begun = text.slice(0, length);
  // A part with its own direction ends with the text, not with the sentence around it.
  return `${begun}…${begun.lastIndexOf('\u2068') > begun.lastIndexOf('\u2069') ? '\u2069' : ''}`;
};
