import type { RendererOptions } from './barcodeOptions';

// Texts that are pasted from web pages and mails bring characters that nobody sees. A scanner reads them, and whatever looks
// the code up finds nothing.

const BLANKS: ReadonlyMap<string, string> = new Map([
  ['\u00a0', 'non-breaking space'],
  ['\u202f', 'narrow non-breaking space'],
  ['\u2009', 'thin space'],
]);
const JOINTS: ReadonlyMap<string, string> = new Map([
  ['\u200b', 'zero-width space'],
  ['\u200c', 'zero-width non-joiner'],
  ['\u200d', 'zero-width joiner'],
  ['\u2060', 'word joiner'],
]);
const DIRECTIONS: ReadonlyMap<string, string> = new Map([
  ['\u061c', 'Arabic letter mark'],
  ['\u200e', 'left-to-right mark'],
  ['\u200f', 'right-to-left mark'],
  ...Array.from(
    '\u202a\u202b\u202c\u202d\u202e\u2066\u2067\u2068\u2069',
    (mark) => [mark, 'mark for the direction of writing'] as const,
  ),
]);
const SOFT_HYPHEN = '\u00ad';
const OTHERS: ReadonlyMap<string, string> = new Map([
  [SOFT_HYPHEN, 'soft hyphen'],
  ['\ufeff', 'byte order mark'],
]);

/** Codes that may hold a text for people, where some of these characters belong to the writing. */
const HOLDS_TEXTS =
  /^(?:(?:micro)?qrcode|datamatrix(?:rectangular)?|azteccode|(?:micro)?pdf417(?:compact)?)$/;

/** Tells the first character that doesn't belong into the code, and where it stands; null without any. */
export const invisibleCharacter = ({ bcid, text }: RendererOptions): string | null => {
  const characters = [...text.replaceAll('\r\n', '\n')];
  for (const [index, character] of characters.entries()) {
    const name = [BLANKS, JOINTS, DIRECTIONS, OTHERS].map((all) => all.get(character)).find(Boolean);
    if (!name || (HOLDS_TEXTS.test(bcid) && isWriting(characters, index))) continue;
    const advice = BLANKS.has(character) ? 'type a plain space in its place' : 'delete it';
    return `Character ${index + 1} is a ${name}, which can't be seen. Please ${advice}.`;
  }
  return null;
};

/** Persian and Hindi words, Thai lines and some emojis have joints; prices have blanks that don't break. */
const isWriting = (characters: readonly string[], index: number): boolean => {
  const [before = '', character = '', after = ''] = [-1, 0, 1].map((step) => characters[index + step]);
  if (JOINTS.has(character)) return [before, after].every((one) => /[^\0-\u02ff\s]/u.test(one));
  if (DIRECTIONS.has(character))
    return characters.some((one) => /[\u0590-\u08ff]/.test(one) && /[\p{L}\p{N}]/u.test(one));
  return BLANKS.has(character) || character === SOFT_HYPHEN;
};
