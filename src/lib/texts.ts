/** Keeps ASCII letters, digits, "_" and spaces, which don't begin the text. */
export const onlyLettersNumbersSpaces = (text: string | null | undefined): string =>
  (text ?? '').replace(/[^A-Za-z0-9_ ]/g, '').trimStart();
