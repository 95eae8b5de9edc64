/** Minutes stand beside hours or seconds. */
const MONTH = /(?<![hHk]\W*m*)m(?!m*\W*s)/g;

/**
 * A pattern in the tokens of the date library. Other programs write "mm/yyyy" and "yyMMdd", in which the library finds
 * minutes and weekdays: what was printed five past ten would be good until "05/2027".
 */
export const libraryPattern = (given: unknown): string => {
  const pattern = String(given ?? '');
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
