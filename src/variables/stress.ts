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
  const fold = config[STRESS_ACCENT_SENSITIVE_KEY] ? (plain: string) => plain : withoutAccents;
  const wrap = (span: string) => wrapWithStressStyles(span, styles);

  // The longest term stands first, so that it wins where several begin.
  const anyTerm = terms.map((term) => escapedForPattern(fold(term))).join('|');
  const pattern = new RegExp(
    mode === STRESS_MODE_WORD ? `\\b(?:${anyTerm})\\b` : anyTerm,
    caseSensitive ? 'g' : 'gi',
  );
  const result =
    mode === STRESS_MODE_ITEM
      ? wrapItems(text, (item) => fold(item).search(pattern) >= 0, wrap)
      : wrapMatches(config[STRESS_ACCENT_SENSITIVE_KEY] ? text : text.normalize('NFC'), fold, pattern, wrap);
  return result;
};

/** The commas and the white space after them stay as they are. */
const wrapItems = (text: string, isStressed: (item: string) => boolean, wrap: (item: string) => string) =>
  text
    .split(/(,\s*)/)
    .map((item, index) => (index % 2 === 0 && isStressed(item) ? wrap(item) : item))
    .join('');

/** Searches the folded text and cuts the text itself at the same places: folding keeps every length. */
const wrapMatches = (
  text: string,
  fold: (text: string) => string,
  pattern: RegExp,
  wrap: (span: string) => string,
): string => {
  let result = '';
  let end = 0;
  for (const match of fold(text).matchAll(pattern)) {
    const start = match.index;
    result += text.slice(end, start) + wrap(text.slice(start, start + match[0].length));
    end = start + match[0].length;
  }
  return result + text.slice(end);
};

/** "Crème" becomes "Creme". Hangul also decomposes, but into letters: those syllables stay whole. */
const withoutAccents = (text: string): string =>
  text.normalize('NFC').replace(/[\u0080-\uffff]/g, (character) => {
    const decomposed = character.normalize('NFD');
    return /^\P{M}\p{M}+$/u.test(decomposed) ? decomposed[0]! : character;
  });
