/** Keeps ASCII letters, digits, "_" and spaces, which don't begin the text. */
export const onlyLettersNumbersSpaces = (text: string | null | undefined): string =>
  (text ?? '').replace(/[^A-Za-z0-9_ ]/g, '').trimStart();

/** The text as a part of a regular expression that matches just it. */
export const escapedForPattern = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
