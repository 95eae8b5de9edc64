// Where a line may end inside a word: Japanese, Chinese and Thai have no blanks between their words.

const IDEOGRAPHIC =
  /^[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Bopomofo}\u3000-\u303F\u30FB\u30FC\uFF00-\uFFEF]/u;
/** Scripts whose words only a dictionary knows. */
const WITHOUT_BLANKS = /^[\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;
const HAS_BREAKS = new RegExp(`${IDEOGRAPHIC.source.slice(1)}|${WITHOUT_BLANKS.source.slice(1)}`, 'u');

/** What belongs to the letter before it, and so begins no line. */
const NEVER_FIRST =
  /^[\u3000、。，．・：；？！｡､･゛゜ヽヾゝゞ々〻ー～％℃°′″’”）］｝｠〕〉》」』】〙〗〟｣ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶㇰ-ㇿｧ-ｯｰ,.:;!?%)\]}»…‥ๆฯໆ]/u;
/** What belongs to the letter after it, and so ends no line. */
const NEVER_LAST = /^[‘“（［｛｟〔〈《「『【〘〖〝｢￥＄￡¥$£€([{«#＃]/u;

export const breaksInWords = (text: string): boolean => HAS_BREAKS.test(text);

/** The parts of a word between which a line may end. */
export const breakableParts = (word: string): string[] => {
  if (!breaksInWords(word)) return [word];
  const begins = new Set<number>();
  for (const { index } of words.segment(word)) begins.add(index);
  const parts: string[] = [];
  let before = '';
  for (const { segment, index } of letters.segment(word)) {
    if (before === '' || !isBreak(before, segment, begins.has(index)))
      parts.push((parts.pop() ?? '') + segment);
    else parts.push(segment);
    before = segment;
  }
  return parts;
};

const isBreak = (before: string, after: string, beginsWord: boolean): boolean => {
  if (NEVER_FIRST.test(after) || NEVER_LAST.test(before)) return false;
  if (IDEOGRAPHIC.test(before) || IDEOGRAPHIC.test(after)) return true;
  return beginsWord && WITHOUT_BLANKS.test(before) && WITHOUT_BLANKS.test(after);
};

const words = new Intl.Segmenter('th', { granularity: 'word' });
const letters = new Intl.Segmenter('ja', { granularity: 'grapheme' });
