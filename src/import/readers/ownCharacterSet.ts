import { decode } from './decode';

// Spreadsheets save a list in the set of the system's language. A short one tells no other way which it is: three Russian
// names could as well be Chinese.

interface CharacterSet {
  readonly languages: string;
  readonly name: string;
  /** What it mostly holds beyond the plain characters: common pairs of bytes, or letters of this script. */
  readonly pairs?: RegExp;
  readonly script?: string;
}

/** The usual set of each language first. */
const sets: readonly CharacterSet[] = [
  { languages: 'ru uk be bg mk sr kk ky mn tg tt', name: 'windows-1251', script: 'Cyrillic' },
  { languages: 'ru uk be bg', name: 'koi8-u', script: 'Cyrillic' },
  { languages: 'ru uk be bg', name: 'ibm866', script: 'Cyrillic' },
  { languages: 'el', name: 'windows-1253', script: 'Greek' },
  { languages: 'el', name: 'cp737', script: 'Greek' },
  { languages: 'he', name: 'windows-1255', script: 'Hebrew' },
  { languages: 'ar fa ur', name: 'windows-1256', script: 'Arabic' },
  { languages: 'th', name: 'windows-874', script: 'Thai' },
  { languages: 'ja', name: 'shift_jis', pairs: /[\x81-\x83\x88-\x97][\x40-\x7e\x80-\xfc]/g },
  { languages: 'ja', name: 'euc-jp', pairs: /[\xa1-\xa5\xb0-\xcf][\xa1-\xfe]/g },
  { languages: 'zh-tw zh-hk zh-mo', name: 'big5', pairs: /[\xa1-\xc6][\x40-\x7e\xa1-\xfe]/g },
  { languages: 'zh', name: 'gb18030', pairs: /[\xa1-\xa3\xb0-\xd7][\xa1-\xfe]/g },
  { languages: 'ko', name: 'euc-kr', pairs: /[\xa1-\xa3\xb0-\xc8][\xa1-\xfe]/g },
];

/** How much of the special characters must be usual ones. */
const MOSTLY = 0.75;

/** The set of the locale's language that the text fits; null for a text from elsewhere. */
export const ownCharacterSet = (sample: Uint8Array, locale: string): string | null =>
  setsOf(locale).find((set) => fits(sample, set))?.name ?? null;

/** None for languages with Latin letters. */
export const usualCharacterSet = (locale: string): string | undefined => setsOf(locale)[0]?.name;

const setsOf = (locale: string): readonly CharacterSet[] => {
  const own = locale.toLowerCase().replace('_', '-');
  return sets.filter(({ languages }) =>
    languages.split(' ').some((language) => own === language || own.startsWith(`${language}-`)),
  );
};

const fits = (sample: Uint8Array, { name, pairs, script }: CharacterSet): boolean => {
  if (pairs) {
    const bytes = Array.from(sample, (byte) => String.fromCharCode(byte)).join('');
    const usual = (bytes.match(pairs) ?? []).join('');
    return specialIn(usual) >= MOSTLY * specialIn(bytes);
  }
  const text = decode(sample, name);
  // In another set of the same script, small letters are capitals: "йЧБО".
  const words = new RegExp(
    String.raw`(?<!\p{L})(?=\p{Script=${script}})(?:\p{Lu}?[\p{Ll}\p{Lo}\p{M}]+|\p{Lu}+)(?!\p{L})`,
    'gu',
  );
  return specialIn((text.match(words) ?? []).join('')) >= MOSTLY * specialIn(text);
};

const specialIn = (text: string): number => text.match(/[^\0-\x7f]/g)?.length ?? 0;
