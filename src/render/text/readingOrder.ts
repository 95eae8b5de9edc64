import bidiFactory from 'bidi-js';

// Where the letters of a line stand when some run from right to left, by the rules that browsers follow too.

/** Letters and marks that make a line run from right to left. */
const RIGHT_TO_LEFT =
  /[\u0590-\u08FF\u200F\u202B\u202E\u2067\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]/u;

/** Arabic letters that reach out to the one after them, and to the one before. */
const JOINS_NEXT =
  /^[\u0620\u0626\u0628\u062A-\u062E\u0633-\u0647\u0649\u064A\u066E\u066F\u0678-\u0687\u069A-\u06BF\u06C1\u06C2\u06CC\u06CE\u06D0\u06D1\u06FA-\u06FF]/;
const JOINS_PREVIOUS = /^[\u0620\u0622-\u064A\u066E-\u0673\u0675-\u06D3\u06D5\u06EE\u06EF\u06FA-\u06FF]/;
const JOINER = '\u200D';

export type Direction = 'ltr' | 'rtl';

/** Letters of one direction that are drawn in one go. */
export interface LinePart {
  /** Its first letter in the line, and the one after its last. */
  readonly start: number;
  readonly end: number;
  readonly text: string;
  readonly direction: Direction;
  /** How deep it lies in runs of the other direction. */
  readonly level: number;
}

export const hasRightToLeft = (text: string): boolean => RIGHT_TO_LEFT.test(text);

/** Texts beside each other, of which none changes the order of the next one's letters. */
export const sideBySide = (texts: readonly string[], separator = ', '): string =>
  texts.map((text) => (hasRightToLeft(text) ? `\u2068${text}\u2069` : text)).join(separator);

/** How deep each letter lies in runs of the other direction: those at odd levels run from right to left. */
export interface ReadingLevels {
  readonly direction: Direction;
  readonly levels: readonly number[];
  /** Whether a value was kept together that browsers would set in another order. */
  readonly isOwnOrder?: boolean;
}

/** A part of a text, from its first character to the one after its last. */
export interface Span {
  readonly start: number;
  readonly end: number;
}

/**
 * How a paragraph is read. Its first letter with a direction decides, unless `direction` does. Letters beside a value
 * don't change its own order: part 00123-A would be A-00123 in a Hebrew sentence.
 */
export const readingLevels = (
  letters: readonly string[],
  direction?: Direction,
  values: readonly Span[] = [],
): ReadingLevels => {
  const text = letters.join('');
  const plain = bidi.getEmbeddingLevels(text, direction ?? 'auto');
  const { paragraphs } = plain;
  const base: Direction = (paragraphs[0]?.level ?? 0) % 2 === 1 ? 'rtl' : 'ltr';
  const torn = values
    .map((value) => withoutBlankEnds(text, value))
    .filter(({ start, end }) => {
      const isInOrder = plain.levels.subarray(start, end).every((level) => level === plain.levels[start]);
      return !isInOrder && !hasRightToLeft(text.slice(start, end));
    });
  const levels = torn.length > 0 ? bidi.getEmbeddingLevels(asOneWord(text, torn), base).levels : plain.levels;
  let next = 0;
  const ofLetters = letters.map((letter) => {
    const at = next;
    next += letter.length;
    return levels[at]!;
  });
  return { direction: base, levels: ofLetters, ...(torn.length > 0 && { isOwnOrder: true }) };
};

const withoutBlankEnds = (text: string, { start, end }: Span): Span => {
  const value = text.slice(start, end);
  const begin = start + value.length - value.trimStart().length;
  return { start: begin, end: begin + value.trim().length };
};

/** With letters that run from left to right in the place of the spans. */
const asOneWord = (text: string, spans: readonly Span[]): string =>
  spans.reduce(
    (result, { start, end }) => result.slice(0, start) + 'a'.repeat(end - start) + result.slice(end),
    text,
  );

/**
 * The parts of a line from left to right: a new one begins wherever the direction changes or `isCut` says so.
 * Arabic letters stay joined across a cut.
 */
export const partsInReadingOrder = (
  letters: readonly string[],
  reading: ReadingLevels,
  isCut: (before: number) => boolean,
): LinePart[] => {
  const levels = levelsOfLine(letters, reading);
  const parts: LinePart[] = [];
  for (let start = 0, end = 1; start < letters.length; end++) {
    if (end < letters.length && levels[end] === levels[start] && !isCut(end)) continue;
    const level = levels[start]!;
    const own = letters.slice(start, end).join('');
    const text = joinerAt(letters, start) + own + joinerAt(letters, end);
    parts.push({ start, end, text, level, direction: level % 2 === 1 ? 'rtl' : 'ltr' });
    start = end;
  }
  for (let level = Math.max(0, ...levels); level > 0; level--) reverseRuns(parts, level);
  return parts;
};

/** Blanks at the end of the line stay there. */
const levelsOfLine = (letters: readonly string[], { direction, levels }: ReadingLevels): number[] => {
  let end = letters.length;
  while (end > 0 && letters[end - 1]!.trim() === '') end--;
  return letters.map((_, at) => (at < end ? levels[at]! : Number(direction === 'rtl')));
};

/** Has an Arabic letter that is drawn alone keep the shape that it has beside its neighbour. */
export const joinerAt = (letters: readonly string[], at: number): string =>
  JOINS_NEXT.test(letters[at - 1] ?? '') && JOINS_PREVIOUS.test(letters[at] ?? '') ? JOINER : '';

const reverseRuns = (parts: { readonly level: number }[], level: number): void => {
  for (let start = 0; start < parts.length; start++) {
    let end = start;
    while (end < parts.length && parts[end]!.level >= level) end++;
    parts.splice(start, end - start, ...parts.slice(start, end).reverse());
    start = end;
  }
};

const bidi = bidiFactory();
