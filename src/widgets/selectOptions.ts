import type { ReactNode } from 'react';
import { westernDigits } from '../lib/digits';

export interface SelectOption {
  readonly label: ReactNode;
  readonly value: unknown;
  /** What a search compares; without it the label. */
  readonly searchText?: string;
  /** The option's place in the list, where its value is no whole number that says it. */
  readonly index?: number;
  /** Of which a search may find one whole; without them the text. */
  readonly parts?: readonly string[];
}

interface SearchRules {
  readonly matchFromStart?: boolean;
  readonly caseSensitive?: boolean;
}

/** Asks for the label only where it is needed: long lists make theirs when they are looked at. */
export const textOf = (option: SelectOption): string => option.searchText ?? String(option.label);

const ASCII = /^[\0-\x7f]*$/;

/** Greek and Latin letters come before all digits that aren't 0 to 9. */
const HAS_OTHER_DIGITS = /[\u0660-\uffff]/;

/**
 * Accents count, but not how a computer keeps them. Turkish has two letters "i": "izmir" finds "İzmir", and "IĞDIR" "Iğdır".
 * A barcode says 1001 for "۱۰۰۱".
 */
const withoutCase = (text: string): string => {
  // Lists are long, and most of their texts have nothing of that.
  if (ASCII.test(text)) return text.toLowerCase();
  const plain = text.normalize('NFC').replace(/[ıİ]/g, 'i').toLowerCase().replaceAll('ς', 'σ');
  return HAS_OTHER_DIGITS.test(plain) ? westernDigits(plain) : plain;
};

/** The options that a typed text lets through, in their order. */
export const matchingOptions = (
  options: readonly SelectOption[],
  search: string,
  { matchFromStart = false, caseSensitive = false }: SearchRules,
): readonly SelectOption[] => {
  const normal = (text: string) => (caseSensitive ? text.normalize('NFC') : withoutCase(text));
  const wanted = normal(search);
  return options.filter((option) => {
    const text = normal(textOf(option));
    return matchFromStart ? text.startsWith(wanted) : text.includes(wanted);
  });
};

/** Whether an option is called so, or has a part that is: a scanned "1001" isn't the "11001" that contains it. */
const isCalled = (search: string): ((option: SelectOption) => boolean) => {
  const wanted = withoutCase(search.trim());
  const isWanted = (part: string) => {
    const text = part.trim();
    return endsAlike(text, wanted) && withoutCase(text) === wanted;
  };
  return (option) => wanted !== '' && (isWanted(textOf(option)) || Boolean(option.parts?.some(isWanted)));
};

/** False where the last letters are others. Most texts of a long list go no further: all else takes far longer. */
const endsAlike = (a: string, b: string): boolean => {
  const [one, other] = [a.charCodeAt(a.length - 1), b.charCodeAt(b.length - 1)];
  // Other letters have more forms than capitals and small ones.
  return one > 0x7f || (one | 0x20) === (other | 0x20);
};

export const wholeMatches = <Option extends SelectOption>(
  found: readonly Option[],
  search: string,
): readonly Option[] => found.filter(isCalled(search));

/** The one option that is called so, or the only one that has the text: "smi", but no piece of a longer number. */
export const meantOption = <Option extends SelectOption>(
  found: readonly Option[],
  search: string,
): Option | undefined => {
  const whole = wholeMatches(found, search);
  if (whole.length > 0) return whole.length === 1 ? whole[0] : undefined;
  const [only, ...others] = found;
  return only && others.length === 0 && !isPieceOfNumber(search, textOf(only)) ? only : undefined;
};

const isPieceOfNumber = (search: string, text: string): boolean => {
  const wanted = withoutCase(search.trim());
  const whole = withoutCase(text);
  const isBetweenDigits = (place: number) => /\d\d/.test(whole.slice(place - 1, place + 1));
  for (let at = whole.indexOf(wanted); at >= 0; at = whole.indexOf(wanted, at + 1))
    if (!isBetweenDigits(at) && !isBetweenDigits(at + wanted.length)) return false;
  return true;
};

/** The place of the option that Enter takes. */
export const bestMatch = (found: readonly SelectOption[], search: string): number =>
  Math.max(0, found.findIndex(isCalled(search)));

const MAX_LIST_HEIGHT = 300;

export const listHeight = (count: number, rowHeight: number): number =>
  Math.min(count * rowHeight + 1, MAX_LIST_HEIGHT);

/** How far the list is scrolled when it opens: the current option stands at the top unless it shows anyway. */
export const openingOffset = (
  current: SelectOption | undefined,
  rowHeight: number,
  height: number,
): number => {
  if (!current) return 0;
  const offset = rowOf(current) * rowHeight;
  return offset > height ? offset : 0;
};

const rowOf = ({ value, index }: SelectOption): number => {
  const row = Number.parseInt(String(value), 10);
  if (!Number.isNaN(row)) return row;
  if (index === undefined) console.error('MenuList no index for value');
  return index ?? 0;
};
