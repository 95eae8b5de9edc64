import { foldedLetters } from './foldedLetters';

const wordList = (text: string): ReadonlySet<string> => new Set(text.split(/\s+/).map(foldedLetters));

/** How people and their spreadsheets say no, in the languages that dates are read in. */
const noWords = wordList(
  `false no off nein falsch non faux não falso nee onwaar nej nei falsk neen nie fałsz nepravda nem hamis hayır yanlış
  epätosi нет ложь ні не няма όχι ψευδής לא لا خطأ خیر नहीं ไม่ không tidak
  hapana yox yo'q yoʻq yo‘q ýok жоқ жок үгүй ոչ არა না نہیں نه ياق नाही होइन छैन ના ਨਹੀਂ இல்லை లేదు కాదు ಇಲ್ಲ ഇല്ല නැත ទេ ບໍ່ မဟုတ်
  いいえ いや なし 無 無し 否 不 不是 没有 沒有 아니요 아니오 없음`,
);

/** Short ones are something else to others: "Ei" is an egg in German, "NE" a state in America. */
const shortWords: readonly (readonly [language: RegExp, no: string])[] = [
  [/^(?:et|fi)\b/i, 'ei'],
  [/^(?:bs|cs|eo|hr|lt|lv|mk|sh|sl|sr)\b/i, 'ne'],
  [/^(?:mo|ro)\b/i, 'nu'],
  [/^fil\b/i, 'hindi'],
  [/^sq\b/i, 'jo'],
  [/^eu\b/i, 'ez'],
];

/** Any text but an empty one and a word for no counts as yes. The locale is that of whoever wrote it. */
export const convertTruthyShowHideStringToBoolean = (value: unknown, locale = 'en'): boolean => {
  if (typeof value !== 'string') return !!value;
  const word = foldedLetters(value.trim());
  return !(
    word === '' ||
    noWords.has(word) ||
    shortWords.some(([language, no]) => word === no && language.test(locale))
  );
};
