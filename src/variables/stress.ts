import { escapedForPattern } from '../lib/texts';
import type { Values } from '../lib/values';
import {
  STRESS_ACCENT_SENSITIVE_KEY,
  STRESS_BOLD_KEY,
  STRESS_CASE_SENSITIVE_KEY,
  STRESS_CUSTOM_PREFIX_KEY,
  STRESS_CUSTOM_SUFFIX_KEY,
  STRESS_ITALIC_KEY,
  STRESS_MODE_ITEM,
  STRESS_MODE_KEY,
  STRESS_MODE_WORD,
  STRESS_TERMS_KEY,
  STRESS_UNDERLINE_KEY,
} from '../model/variableKinds';

export interface StressStyles {
  readonly bold: boolean;
  readonly italic: boolean;
  readonly underline: boolean;
  readonly prefix: string;
  readonly suffix: string;
}

export const wrapWithStressStyles = (text: string, styles: StressStyles): string => {
  const tags = [styles.underline && 'u', styles.italic && 'i', styles.bold && 'b'];
  const marked = tags.reduce<string>((inner, tag) => (tag ? `<${tag}>${inner}</${tag}>` : inner), text);
  return styles.prefix + marked + styles.suffix;
};

/** Marks the listed terms of a text, such as the allergens among the ingredients. */
export const valueForStress = (text: string | null | undefined, config: Values): string => {
  const terms = String(config[STRESS_TERMS_KEY] ?? '')
    .split('\n')
    .map((term) => term.trim())
    .filter((term) => term !== '')
    .sort((a, b) => b.length - a.length);
  if (!text || terms.length === 0) return text ?? '';
  const styles: StressStyles = {
    bold: config[STRESS_BOLD_KEY] ?? true,
    italic: config[STRESS_ITALIC_KEY] ?? false,
    underline: config[STRESS_UNDERLINE_KEY] ?? false,
    prefix: config[STRESS_CUSTOM_PREFIX_KEY] ?? '',
    suffix: config[STRESS_CUSTOM_SUFFIX_KEY] ?? '',
  };
  const mode = config[STRESS_MODE_KEY] ?? STRESS_MODE_WORD;
  const caseSensitive = config[STRESS_CASE_SENSITIVE_KEY] ?? false;
  const plain = config[STRESS_ACCENT_SENSITIVE_KEY]
    ? (given: string) => given.normalize('NFC')
    : withoutAccents;
  // Turkish has two letters "i", and its capitals may come from anywhere: one marked too often does no harm.
  const fold = (given: string) => plain(caseSensitive ? given : given.replace(/[ıİ]/g, 'i'));
  const wrap = (span: string) => wrapWithStressStyles(span, styles);

  // Each place in the text where a term begins, also inside another term.
  const patterns = terms.map((term) =>
    caseSensitive
      ? new RegExp(`(?=(${escapedForPattern(fold(term))}))`, 'gu')
      : new RegExp(`(?=(${escapedForPattern(fold(term)).replace(/ß|ss/gi, '(?:ß|ss)')}))`, 'giu'),
  );
  return mode === STRESS_MODE_ITEM
    ? wrapItems(text, (item) => patterns.some((pattern) => fold(item).search(pattern) >= 0), wrap)
    : wrapTerms(text.normalize('NFC'), fold, patterns, {
        wrap,
        isTerm: mode === STRESS_MODE_WORD ? isWord : () => true,
      });
};

/** The commas and the white space after them stay as they are. */
const wrapItems = (text: string, isStressed: (item: string) => boolean, wrap: (item: string) => string) =>
  text
    .split(/([,、，،]\s*)/)
    .map((item, index) => (index % 2 === 0 && isStressed(item) ? wrap(item) : item))
    .join('');

interface Marking {
  wrap(term: string): string;
  isTerm(text: string, start: number, end: number): boolean;
}

/** Searches the folded text and cuts the text itself at the same places: folding keeps every length. */
const wrapTerms = (
  text: string,
  fold: (text: string) => string,
  patterns: readonly RegExp[],
  { wrap, isTerm }: Marking,
): string => {
  const folded = fold(text);
  const found = patterns
    .flatMap((pattern) =>
      Array.from(folded.matchAll(pattern), ({ index, 1: term }) => [index, index + term!.length] as const),
    )
    .filter(([start, end]) => isTerm(folded, start, end))
    // The longest term stands first, so that it wins where several begin.
    .sort(([a], [b]) => a - b);
  let result = '';
  let done = 0;
  for (const [start, end] of found) {
    if (start < done) continue;
    result += text.slice(done, start) + wrap(text.slice(start, end));
    done = end;
  }
  return result + text.slice(done);
};

/** Chinese, Japanese, Thai and others write no spaces, so that their words can stand anywhere. */
const spaceless = ['Han', 'Hira', 'Kana', 'Thai', 'Laoo', 'Khmr', 'Mymr', 'Tibt']
  .map((script) => `\\p{scx=${script}}`)
  .join('');
const letter = `(?![${spaceless}])[\\p{L}\\p{M}\\p{N}_]`;
const insideWord = new RegExp(`(?<=${letter})${letter}`, 'uy');
const englishBoundary = /\b/y;

/** A word also ends where English letters do: "Weißweizen" has "weizen". */
const isWord = (text: string, start: number, end: number): boolean => {
  const isAt = (place: RegExp, index: number) => {
    place.lastIndex = index;
    return place.test(text);
  };
  return (
    !(isAt(insideWord, start) || isAt(insideWord, end)) ||
    (isAt(englishBoundary, start) && isAt(englishBoundary, end))
  );
};

/** "Crème" becomes "Creme". Korean and Japanese syllables also decompose, but into others: they stay whole. */
const withoutAccents = (text: string): string =>
  text.normalize('NFC').replace(/[\u0080-\uffff]/g, (character) => {
    const decomposed = character.normalize('NFD');
    return /^\P{M}(?:(?![\u3099\u309a])\p{M})+$/u.test(decomposed) ? decomposed[0]! : character;
  });
