import { analyse } from 'chardet';
import { encodingExists } from 'iconv-lite';
import type { ReadingOptions } from '../readingOptions';
import { decode } from './decode';
import { ownCharacterSet, usualCharacterSet } from './ownCharacterSet';

/** A text file's content, whatever character set it was saved in. */
export const decodeText = (bytes: Uint8Array, locale?: string): string => readText(bytes, locale).text;

export interface DecodedText {
  readonly text: string;
  /** What its words tell of a text that isn't Unicode. */
  readonly foundCharacterSet?: string;
}

/** Where the words fit two sets or none, that of the last reading counts, and then that of the locale's language. */
export const readText = (
  bytes: Uint8Array,
  locale = '',
  { characterSet: chosen, foundCharacterSet: last }: ReadingOptions = {},
): DecodedText => {
  const wide = wideCharacterSet(bytes);
  if (wide) return { text: decode(bytes, wide) };
  try {
    return { text: new TextDecoder('utf-8', { fatal: true }).decode(bytes) };
  } catch {
    const sample = sampleOf(bytes);
    if (chosen) return { text: decode(bytes, chosen) };
    if (isDamagedUtf8(sample)) return { text: decode(bytes, 'utf-8') };
    const earlier = last && encodingExists(last) ? last : undefined;
    const found = toldSet(sample, locale, earlier);
    const text = decode(bytes, found ?? earlier ?? usualSet(locale));
    return { text, ...(found && { foundCharacterSet: found }) };
  }
};

/** Programs cut long fields in the middle of a letter: one such letter must not spoil the others. */
const isDamagedUtf8 = (sample: Uint8Array): boolean => {
  const special = new TextDecoder().decode(sample).match(/[^\0-\x7f]/g) ?? [];
  return special.filter((letter) => letter === '\ufffd').length * 2 <= special.length;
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

/** Null for a text whose words don't tell it. */
const toldSet = (sample: Uint8Array, locale: string, earlier?: string): string | null => {
  const latin = latinSet(sample, locale, earlier);
  if (latin && !isDos(latin)) return latin;
  const own = ownCharacterSet(sample, locale) ?? latin;
  if (own) return own;
  const match = analyse(sample).find(({ name, confidence }) => confidence > 0 && !isForLatin(name));
  const name = match && (windowsSets[match.name] ?? match.name);
  return name && encodingExists(name) && hasWords(decode(sample, name)) ? name : null;
};

/** One foreign letter among plain ones is a sign of another set. */
const hasWords = (text: string): boolean => {
  const words = text.match(/\p{Script=Han}|(?:(?=[^\0-\x7f])\p{L}\p{M}*){2,}/gu) ?? [];
  return words.join('').length * 2 > text.replace(/[\0-\x7f]/g, '').length;
};

/** These hold the same letters at the same places as the older sets, and more signs. */
const windowsSets: Readonly<Record<string, string>> = {
  'ISO-8859-7': 'windows-1253',
  'ISO-8859-8': 'windows-1255',
};

const isForLatin = (name: string): boolean => /^(ISO-8859-[129]|windows-125[02478]|ASCII|UTF)/.test(name);

interface Alphabet {
  readonly characterSet: string;
  readonly languages: string;
  /** Those beyond the plain ones. */
  readonly letters: string;
}

/** A list is mostly in one language, and the wrong set shows letters that no language has together. */
const windowsAlphabets: readonly Alphabet[] = [
  ['windows-1252', 'de', 'äöüß'],
  ['windows-1252', 'fr', 'àâæçéèêëîïôœùûüÿ'],
  ['windows-1252', 'es ca', 'áéíñóúüçàèïò'],
  ['windows-1252', 'pt', 'áâãàçéêíóôõú'],
  ['windows-1252', 'it', 'àèéìòù'],
  ['windows-1252', 'nl', 'ëïéèêóöüá'],
  ['windows-1252', 'sv fi da nb no', 'åäöæøéü'],
  ['windows-1250', 'pl', 'ąćęłńóśźż'],
  ['windows-1250', 'hu', 'áéíóöőúüű'],
  ['windows-1250', 'cs', 'áčďéěíňóřšťúůýž'],
  ['windows-1250', 'sk', 'áäčďéíĺľňóôŕšťúýž'],
  ['windows-1250', 'hr sl bs sr', 'čćđšž'],
  ['windows-1250', 'ro', 'ăâîşţ'],
  ['windows-1254', 'tr az', 'çğıöşüİ'],
  ['windows-1252', 'is', 'áéíóúýðþæö'],
  ['windows-1257', 'lv', 'āčēģīķļņšūž'],
  ['windows-1257', 'lt', 'ąčęėįšųūž'],
  ['windows-1257', 'et', 'äõöüšž'],
  ['windows-1258', 'vi', 'àáảãạăằắẳẵặâầấẩẫậèéẻẽẹêềếểễệìíỉĩịòóỏõọôồốổỗộơờớởỡợùúủũụưừứửữựỳýỷỹỵđ'],
  ['iso-8859-2', '', 'ąćęłńóśźż'],
  ['iso-8859-2', '', 'áčďéěíňóřšťúůýž'],
].map(([characterSet = '', languages = '', letters = '']) => ({ characterSet, languages, letters }));

/** The one in which the computers of a language save texts. */
const usualSet = (locale: string): string =>
  usualCharacterSet(locale) ?? windowsAlphabets.find(isOf(locale))?.characterSet ?? 'windows-1252';

const isOf = (locale: string) => {
  const [language = ''] = locale.toLowerCase().split(/[-_]/);
  return ({ languages }: Alphabet): boolean => language !== '' && languages.split(' ').includes(language);
};

const dosTwins: Readonly<Record<string, string>> = {
  'windows-1252': 'cp850',
  'windows-1250': 'cp852',
  'windows-1254': 'cp857',
  'windows-1257': 'cp775',
};

const isDos = (characterSet: string): boolean => Object.values(dosTwins).includes(characterSet);

const dosAlphabets = windowsAlphabets.flatMap((alphabet) => {
  // Its byte begins every other letter of a Japanese text.
  const letters = alphabet.letters.replace(/[âā]/, '');
  const characterSet = dosTwins[alphabet.characterSet];
  return characterSet ? [{ ...alphabet, characterSet, letters }] : [];
});

/** Null for a text whose special characters are mostly no accented letters among plain ones. */
const latinSet = (given: Uint8Array, locale: string, earlier?: string): string | null => {
  const sample = withoutMeasures(given);
  const special = sample.reduce((count, byte) => count + (byte >= 0x80 ? 1 : 0), 0);
  if (special === 0) return 'windows-1252';
  const texts = new Map<string, string>();
  let best = { fitting: special / 2, characterSet: null as string | null };
  const inOrder = [
    ...[...windowsAlphabets, ...dosAlphabets].filter((one) => one.characterSet === earlier),
    ...[windowsAlphabets, dosAlphabets].flatMap((all) => [...all.filter(isOf(locale)), ...all]),
  ];
  for (const alphabet of inOrder) {
    const { characterSet } = alphabet;
    const text = texts.get(characterSet) ?? decode(sample, characterSet);
    texts.set(characterSet, text);
    const fitting = (text.match(fittingSigns(alphabet)) ?? []).join('').length;
    if (fitting > best.fitting || (fitting === best.fitting && !best.characterSet))
      best = { fitting, characterSet };
  }
  return best.characterSet;
};

const MEASURES =
  /(?<=\b[cdmk]?m)[²³](?!\w)|(?<=\bN|\d)[ºª](?!\w)|(?<=\d\s?)°(?=[CF]?(?!\w))|(?<=\d\s?)µ(?=[glmL]\b)|(?<=[\s\d,;"])[½¼¾](?!\w)|(?<=\w)[®™](?!\w)|(?<!\w)±(?=\s?\d)|(?<![^\0-\x7f])[£€](?=\s?\d)|(?<=\d\s?)×(?=\s?\d)|Ø(?=\s?\d)/g;

/** "5 m³" would be "5 mł" in Poland's set, and the pound of "£5" a bracket in Japan's. */
const withoutMeasures = (sample: Uint8Array): Uint8Array => {
  const plain = Uint8Array.from(sample);
  // Each byte is one character there.
  for (const { index } of decode(sample, 'windows-1252').matchAll(MEASURES)) plain[index] = 32;
  return plain;
};

/** Accented letters and apostrophes stand among plain letters, other signs at the edges of words. */
const fittingSigns = ({ letters }: Alphabet): RegExp => {
  // Some capitals are plain letters: "SS" and "I".
  const all = `${letters}${letters.toUpperCase().replace(/[A-Z]/g, '')}`;
  return new RegExp(
    [
      `(?<=[a-z])[${letters}’]{1,3}`,
      `(?<=[A-Z])[${all}’]{1,3}`,
      `(?<![^\\0-\\x7f])[${all}]{1,3}(?=[A-Za-z])`,
      '(?<![^\\s,;"(])[‘“„«¡¿](?=\\w)|(?<=\\w)[“”»…](?!\\w)',
      '(?<=\\s)[–—](?=\\s)|(?<=[\\dA-Z])[–—](?=[\\dA-Z])',
      // Money and thousands.
      '(?<=[\\s\\d])€(?![^\\0-\\x7f])|(?<=\\d)\\xa0',
    ].join('|'),
    'g',
  );
};
