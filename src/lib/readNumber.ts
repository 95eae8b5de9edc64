import { westernDigits, withoutDirections } from './digits';
import { foundOnce } from './foundOnce';
import { knownLocale, writtenAlike } from './locale';
import { type Reading, refused } from './reading';

// Numbers as people write them: "1 234,50 €", "CHF 1'234.50", "1,23,456.50 ₹", "١٢٫٥". Most can be read in one way only.
// The locale, in which they were typed, decides what can be read in two: "1.234".

/** The locale of what programs and scales write: digits and a decimal point. */
export const PLAIN = 'en';

/** One of those that write 1.234,50. */
export const DECIMAL_COMMAS = 'de';

/** The first number of a text, whatever stands around it. */
export const readNumber = (text: string, locale: string): Reading<number> => {
  const plain = withPlainSigns(text).replace(SIGN_AS_MARK, '$1.$2');
  const found = NUMBER.exec(plain);
  if (!found) return refused(text.trim() ? `"${text.trim()}" is no number.` : 'The number is missing.');
  const [written] = found;
  const after = plain.slice(found.index + written.length);
  const [exponent = ''] = EXPONENT.exec(after) ?? [];
  const { decimal, whole } = meanings(written);
  if (GOES_ON.test(after) || (decimal ?? whole) === undefined)
    return refused(`"${text.trim()}" is no clear number.`);
  const digits = decimal && whole ? digitsIn(locale, written, decimal, whole) : (decimal ?? whole);
  if (!digits) return refused(`"${written}" is not clear. Please write ${whole} or ${decimal}0.`);
  const value = Number(digits + exponent);
  const before = plain.slice(0, found.index);
  const isNegative = MINUS.test(before) || MINUS_BEHIND.test(written + after) || isInBrackets(before, after);
  return { value: isNegative ? -value : value };
};

/**
 * What a number is to one reader or another: "1/2" begins with 1 and is a half, "35K" begins with 35. One that is clear has
 * one reading, a text without any has none.
 */
export const readingsOf = (text: string, locale: string): readonly number[] => {
  const { value } = readNumber(text, locale);
  if (value !== undefined) return [value];
  const [, written, divisor] = /(\d+(?:[.,]\d+)*)(?: ?\/ ?(\d+))?/.exec(withPlainSigns(text)) ?? [];
  if (!written) return [];
  const { decimal = Number.parseFloat(written), whole } = meanings(written);
  return [Number(decimal), whole ? Number(whole) : divisor ? Number(decimal) / Number(divisor) : Infinity];
};

/**
 * The number of labels that a value begins with: 12, "1.200 Stück", and 2 for "2.9". Null when it begins with none, as "yes"
 * and "-1" do. Refused where nobody knows whether thousands are meant.
 */
export const readCount = (value: unknown, locale: string): Reading<number | null> => {
  const text = withPlainSigns(String(value ?? '')).trim();
  if (!/^\d/.test(text)) return { value: null };
  const { value: number = Number.parseInt(text, 10) } = readNumber(text, locale);
  const isOfTwo = /^[1-9]\d{0,2}[.,]\d{3}(?![\d.,])/.test(text) && !(number >= 1000);
  if (isOfTwo && typeof value !== 'number') return refused(`"${text}" is no number of labels.`);
  return { value: Math.floor(Math.abs(number)) };
};

/** The same numbers of a program in a form that every locale reads so: "1.234 kg" is "1.2340 kg". */
export const clearNumbers = (text: string): string =>
  text.replace(/(?<![\d.,])[1-9]\d{0,2}\.\d{3}(?![\d.,])/g, '$&0');

/** Numbers of the locale in a form that every other one reads so, too: "1.234" is "1234" in German. */
export const clearNumbersOf = (text: string, locale: string): string =>
  text.replace(/(?<![\d.,])[1-9]\d{0,2}([.,])\d{3}(?![\d.,])/g, (number, mark: string) =>
    mark === marksOf(locale).decimal ? `${number}0` : number.replace(mark, ''),
  );

/** Every kind of blank, apostrophe and digit has one form from here on. */
export const withPlainSigns = (text: string): string =>
  withoutDirections(westernDigits(text))
    .replace(/\s/g, ' ')
    .replace(/[’‘ʼ´`＇٬]/g, "'")
    .replaceAll('，', ',')
    .replaceAll('．', '.');

/** Marks and blanks belong to it as long as digits follow. The point of "$.50" does, too, but not that of "No.5". */
const NUMBER = /(?:\d|(?<![\p{L}\d])[.,٫]\d)(?:\d|[.,٫'](?=\d)| (?=\d{3}(?!\d)))*/u;
/** "12€50", as the French and Portuguese write it. */
const SIGN_AS_MARK = /(\d)\p{Sc}(\d\d)(?!\d|[.,]\d)/u;
const EXPONENT = /^e[+-]?\d{1,3}(?!\d)/i;
/** Fractions, "3万", which is thirty thousand, and "12 руб. 50 коп.", which is more than 12. "14k" is gold, "50k" isn't. */
const GOES_ON =
  /^(?: ?(?:\/ ?\d|[½⅓¼¾百千万萬億亿兆]|(?:\p{Sc}|руб\.?|р\.|грн\.?|zł|Kč|kr\.?) ?\d\d(?!\d))|[kK](?!\p{L})| ?[kM]\p{Sc}| ?(?:tsd|mio|mrd|mln|bn|lakh|crore|thousand|[mb]illion(?:s|en)?|тыс|млн|млрд)(?!\p{L}))/iu;
const MINUS = /(?:^ *[-−] *|[ \p{Sc}][-−])(?:\p{Sc}|[A-Z]{3})? ?$/u;

/** "1.234,50-", as accounts write it. "5,-" has no cents. */
const MINUS_BEHIND = /^[\d.,' ]*[.,]\d\d[-−](?: ?\p{Sc}| [A-Z]{3})? *$/u;

/** "(5.00)" and "($5.00)" are minus five in every spreadsheet. "Box (5)" is five. */
const isInBrackets = (before: string, after: string): boolean =>
  /^ *(?:\p{Sc}|[A-Z]{3})? ?\( ?(?:\p{Sc}|[A-Z]{3})? ?$/u.test(before) &&
  /^ ?(?:\p{Sc}|[A-Z]{3})? ?\) ?(?:\p{Sc}|[A-Z]{3})? *$/u.test(after);

interface Meanings {
  /** Read with a decimal mark, or without any mark at all. */
  readonly decimal?: string;
  /** Read with marks between its thousands. */
  readonly whole?: string;
}

/** The digits in plain form. Only "1.234" and "1,234" have both meanings. */
const meanings = (written: string): Meanings => {
  const [, before, decimals = ''] = /^(\d*)(?:[.,٫](\d+))?$/.exec(written) ?? [];
  const [, thousands, , rest = ''] = GROUPED.exec(written) ?? INDIAN.exec(written) ?? [];
  return {
    ...(before !== undefined && { decimal: decimals ? `${before || 0}.${decimals}` : before }),
    ...(thousands && { whole: thousands.replace(/\D/g, '') + rest.replace(/\D/, '.') }),
  };
};

const GROUPED = /^([1-9]\d{0,2}([.,' ])\d{3}(?:\2\d{3})*)((?!\2)[.,٫]\d+)?$/;
const INDIAN = /^([1-9]\d?(,)(?:\d\d,)*\d{3})(\.\d+)?$/;

const digitsIn = (locale: string, written: string, decimal: string, whole: string): string | undefined => {
  const mark = written.replace(/\d/g, '');
  const marks = marksOf(locale);
  if (mark === marks.decimal) return decimal;
  return marks.thousands.includes(mark) ? whole : undefined;
};

interface Marks {
  readonly decimal: string;
  readonly thousands: string;
}

/** Where the system's tables tell another thing than what people type. */
const asTyped: readonly (readonly [locale: RegExp, Marks])[] = [
  [/^en-ZA\b/i, { decimal: '.', thousands: '' }],
  [/^(?:de-AT|pt-PT)\b/i, { decimal: ',', thousands: '.' }],
];

const marksOf = foundOnce((locale): Marks => {
  const typed = asTyped.find(([pattern]) => pattern.test(locale));
  if (typed) return typed[1];
  const parts = new Intl.NumberFormat(knownLocale(writtenAlike(locale)), {
    numberingSystem: 'latn',
  }).formatToParts(1234567.5);
  const part = (type: string) => parts.find((one) => one.type === type)?.value ?? '';
  return { decimal: part('decimal'), thousands: part('group') };
});
