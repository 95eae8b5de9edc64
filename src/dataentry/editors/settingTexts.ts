// What is kept of a text typed for a setting.

const digitsOf = (text: string): string => text.replace(/\D/g, '').slice(0, 2);

/** A whole number up to 99; null when there is no digit. */
export const upTo99 = (text: string): number | null => {
  const digits = digitsOf(text);
  return digits === '' ? null : Number(digits);
};

export const twoDigits = (text: string): string => digitsOf(text);

export const oneCharacter = (text: string): string => [...text][0] ?? '';

/** A place in a row of parts, such as "2" or "-1" for the last. */
export const partNumber = (text: string): string =>
  text
    .replace(/[^\d-]/g, '')
    .replace(/(?!^)-/g, '')
    .slice(0, 3);
