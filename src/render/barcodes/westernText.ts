import type { Values } from '../../lib/values';

/** The renderer's own font has no letter beyond the English ones. */
export const LETTERS_FONT = 'INCONSOLATA';

/** How Code 128 holds and shows a text: one byte for each letter of Western Europe, and no other letters. */
export const westernText = ({ text, parse, includetext }: Values): Values => ({
  binarytext: true,
  ...(includetext && /[\u0080-\u00ff]/.test(parse ? decoded(text) : text) && shownText(text, parse)),
});

const shownText = (text: string, isParsed: boolean): Values => ({
  textfont: LETTERS_FONT,
  // Room for the dots of a capital letter.
  textyoffset: -2,
  // The renderer takes what it shows for UTF-8, one character for each byte.
  ...(!isParsed && { alttext: String.fromCharCode(...new TextEncoder().encode(text)) }),
});

const decoded = (text: string): string =>
  text.replace(/\^(\d{3})/g, (_, code) => String.fromCharCode(Number(code)));
