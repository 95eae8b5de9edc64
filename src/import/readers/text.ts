import { analyse, type Match } from 'chardet';

/** A text file's content, whatever character set it was saved in. */
export const decodeText = (bytes: Uint8Array): string => {
  const wide = wideCharacterSet(bytes);
  if (wide) return decode(bytes, wide);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return decode(bytes, characterSet(sampleOf(bytes)));
  }
};

/** In one piece, Node decodes windows-1252 as Latin-1, which has no euro sign. */
const decode = (bytes: Uint8Array, characterSet: string): string => {
  const decoder = new TextDecoder(characterSet);
  return decoder.decode(bytes, { stream: true }) + decoder.decode();
};

/** UTF-16 has a mark at its beginning, or a zero beside each of the first letters. */
const wideCharacterSet = (bytes: Uint8Array): string | null => {
  const [first, second, third, fourth] = bytes;
  if (first === 0xff && second === 0xfe) return 'utf-16le';
  if (first === 0xfe && second === 0xff) return 'utf-16be';
  if (first && second === 0 && third && fourth === 0) return 'utf-16le';
  if (first === 0 && second && third === 0 && fourth) return 'utf-16be';
  return null;
};

const SAMPLE_BYTES = 64 * 1024;

/** A part with characters that tell the sets apart: most files begin with plain ones. */
const sampleOf = (bytes: Uint8Array): Uint8Array => {
  const special = bytes.findIndex((byte) => byte >= 0x80);
  const start = bytes.lastIndexOf(10, special) + 1;
  return bytes.subarray(start, start + SAMPLE_BYTES);
};

const characterSet = (sample: Uint8Array): string => {
  const isLatin = isLatinText(sample);
  const [match] = analyse(sample)
    .filter(({ name, confidence }) => confidence > 0 && (isLatin ? !isForPairs(name) : !isForLatin(name)))
    .sort((a, b) => weight(b) - weight(a));
  // The older sets hold the same letters at the same places, and fewer signs.
  if (!match || match.name.startsWith('ISO-8859')) return 'windows-1252';
  try {
    return new TextDecoder(match.name).encoding;
  } catch {
    return 'windows-1252';
  }
};

/** A few characters of a set of pairs are never more than a faint match, whatever is left of the others. */
const weight = ({ name, confidence }: Match): number => confidence + (isForPairs(name) ? 15 : 0);

/** Sets in which two bytes make one character. A few accented letters look as if they were of these. */
const isForPairs = (name: string): boolean => /^(Shift_JIS|Big5|EUC|GB|ISO-2022)/.test(name);

const isForLatin = (name: string): boolean => /^(ISO-8859|windows-125[02478]|ASCII|UTF)/.test(name);

/** Accented letters and apostrophes stand among plain letters, other signs at the edges of words. */
const LATIN =
  /(?<=[a-z])[À-ÿ’]{1,2}|(?<![^\0-\x7f])[À-ÿ]{1,2}(?=[a-z])|(?<![^\s,;"])“(?=\w)|(?<=\w)”(?!\w)|(?<=\s)[€–—](?=\s)/gi;

const isLatinText = (sample: Uint8Array): boolean => {
  const text = decode(sample, 'windows-1252');
  const special = text.match(/[^\0-\x7f]/g)?.length ?? 0;
  return (text.match(LATIN) ?? []).join('').length * 2 >= special;
};
