const TEXT = /\[[^\]]*\]/g;

/** Minutes stand beside hours or seconds. */
const MONTH = /(?<![hHk]\W*m*)m(?!m*\W*s)/g;

/**
 * A pattern in the tokens of the date library. Other programs write "mm/yyyy" and "yyMMdd", in which the library finds
 * minutes and weekdays: what was printed five past ten would be good until "05/2027".
 */
export const libraryPattern = (given: unknown): string => withYearOfWeek(ownPattern(String(given ?? '')));

const ownPattern = (pattern: string): string => {
  // Texts in brackets stay as they are.
  const parts = pattern.split(/(\[[^\]]*\])/);
  const tokens = parts.filter((_, index) => index % 2 === 0).join(' ');
  const isForeign = tokens.includes('y') || (/[dDY]/.test(tokens) && tokens.search(MONTH) >= 0);
  if (!isForeign) return pattern;
  const translated = (part: string) => {
    const months = part.replace(MONTH, 'M').replaceAll('y', 'Y');
    return tokens.includes('D') ? months : months.replace(/(?<!d)d{1,2}(?!d)/g, (day) => day.toUpperCase());
  };
  return parts.map((part, index) => (index % 2 === 0 ? translated(part) : part)).join('');
};

/**
 * The first days of January may belong to the last week of December, and the other way round: the lot "YYWW" of 2 January
 * 2027 is 2653. Beside a day or month, the year is theirs.
 */
const withYearOfWeek = (pattern: string): string => {
  const tokens = pattern.replace(TEXT, '');
  const year = /W/.test(tokens) ? 'G' : 'g';
  if (!/W/i.test(tokens) || /[DMQl]|L(?!T)/.test(tokens)) return pattern;
  return pattern.replace(/\[[^\]]*\]|Y{2,}/g, (part) =>
    part.startsWith('[') ? part : year.repeat(part.length),
  );
};
