const isDigit = (code: number): boolean => /\p{Nd}/u.test(String.fromCodePoint(code));

/** The same text with the digits 0 to 9 in place of Arabic, Indian and other ones. */
export const westernDigits = (text: string): string =>
  text.replace(/(?![0-9])\p{Nd}/gu, (digit) => {
    const code = digit.codePointAt(0)!;
    // The zero of a script lies at the beginning of a row of sixteen characters, or six behind it.
    const row = code & ~15;
    return String(code - (isDigit(row) ? row : row + 6));
  });

/** Arabic and Hebrew systems put invisible marks into numbers and dates: they say in which direction a part stands. */
export const withoutDirections = (text: string): string =>
  text.replace(/[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g, '');
