import type { Values } from '../../lib/values';
import { checkDigit } from './checkDigit';

const GS1_IDENTIFIERS_MISSING =
  'GS1 data must use valid application identifiers (e.g. (01)95012345678903(3103)000123).';
const SIZE_TOO_SMALL =
  'Data exceeds the capacity of the selected dimensions. Increase the size or choose Auto.';
const TOO_LARGE = 'The barcode is too large to be drawn. Choose a smaller scale.';

/** Parts of a message that name the renderer or one of its routines: "bwipp.code39badCharacter#10257", "bwip-js". */
const rendererName = /^\s*(bwipp\.\S*|bwip-js)\s*$/i;
const missingValue =
  /^Cannot read propert|undefined is not|null is not| is not (a function|iterable|defined)/;

/** A failure of the renderer in words that tell what to do, where its own don't. */
export const explainedFailure = (error: Error, options: Values): Error => {
  if (/dict-marker-not-found|GS1aiMissingOpenParen/.test(error.message))
    return new Error(GS1_IDENTIFIERS_MISSING);
  const [, identifier] = /AI (\d+): Bad checksum/.exec(error.message) ?? [];
  if (identifier) return new Error(wrongCheckDigit(identifier, options.text));
  if (options.version && error.message.includes('datamatrixNoValidSymbol')) return new Error(SIZE_TOO_SMALL);
  if (error.message.includes('Image size over default limit')) return new Error(TOO_LARGE);
  if (error.message.includes('16-bit chars')) {
    const [character] = /[^\0-\u00ff]/u.exec(options.text) ?? [];
    return new Error(`Code 128 can't hold the character "${character}"`);
  }
  return error;
};

/** Pieces, documents and coupons: behind the check digit comes a number of their own. */
const CHECKED_WITHIN = /^(?:25[35]|80(?:03|06|26))$/;

const wrongCheckDigit = (identifier: string, text: string): string => {
  const fault = `The number behind (${identifier}) has a wrong digit`;
  if (CHECKED_WITHIN.test(identifier)) return fault;
  const [, number = ''] = new RegExp(`\\(${identifier}\\)(\\d+)\\d`).exec(text) ?? [];
  return `${fault}. If only the last one is wrong, it must be ${checkDigit(number)}`;
};

/** The text that the user reads. */
export const formatError = (error: Error | null): string | null => {
  if (!error) return null;
  const [line = ''] = error.message.split('\n', 1);
  const parts = line.split(':').filter((part) => !rendererName.test(part));
  let text = parts.map((part) => part.trim()).join(':');
  if (missingValue.test(text)) text = 'Error';
  text = text.replace('bar code', 'barcode');
  text = text.charAt(0).toUpperCase() + text.slice(1);
  return text.startsWith('Maximum length exceeded') ? `${text}. Try increasing fixed size.` : text;
};
