import { westernDigits, withoutDirections } from '../lib/digits';

// Dates as people write them, in the words and signs that the readers of dates know.

type Rule = readonly [pattern: RegExp, replacement: string];

/** In languages that the readers don't know. */
const words: Readonly<Record<string, string>> = {
  today: '오늘|hôm nay|اليوم|dzisiaj|dziś|í dag|oggi|bugün',
  tomorrow: '내일|ngày mai|غد[اً]*|jutro|á morgun|domani|yarın',
};
/** Behind a plus only: "3일" alone is the third, and "tháng 3" is March. */
const added: Readonly<Record<string, string>> = {
  days: '일|ngày|يوم[اً]*|أيام|dni|dzień|dag(?:a|ar|ur)|giorn[io]|gün',
  weeks: '주일?|tuần|أسبوع[اً]*|أسابيع|tydzień|tygodnie?|vik[au]r?|settiman[ae]|hafta',
  months: '개월|tháng|شهر[اً]*|أشهر|شهور|miesi(?:ąc|ące|ęcy)|mánuð(?:ur|ir|i)|mes[ei]|ay',
  years: '년|năm|سنة|سنوات|rok|lata?|ár|ann[io]|yıl',
};

const translated: readonly Rule[] = [
  ...Object.entries(words).map(
    ([word, known]): Rule => [new RegExp(`(?<!\\p{L})(?:${known})(?![\\p{L}\\p{M}])`, 'giu'), word],
  ),
  ...Object.entries(added).map(
    ([unit, known]): Rule => [
      new RegExp(`(\\+\\s{0,9}\\d{1,5})\\s?(?:${known})(?=\\s*(?:\\+|$))`, 'giu'),
      `$1 ${unit}`,
    ],
  ),
];

const rules: readonly Rule[] = [
  ...translated,
  // The readers know the last word only, and would print tomorrow.
  [
    /(?<!\S )apr[eè]s[ -]demain|pasado mañana|depois de amanhã|overmorgen|明後日|あさって|(?<!大)[后後]天/giu,
    'day after tomorrow',
  ],
  [/avant[ -]hier|anteayer|anteontem|eergisteren|一昨日|おととい|(?<!大)前天/giu, 'day before yesterday'],
  [/ (?:plus|zzgl\.?|zuzüglich|más|mais) /giu, ' + '],
  [/ (?:minus|abzüglich|moins|menos) /giu, ' - '],
  // As workbooks have them in Austria and Canada.
  [/(?<!\p{L})Jän(?!\p{L})/giu, 'Jan'],
  [/(?<!\p{L})juill\.?(?!\p{L})/giu, 'juillet'],
  // "3 de abril del 2027"
  [/(?<=\p{L}) del (?=\d{4}(?!\d))/giu, ' de '],
  // "3. 4. 2027", "2027. 04. 03."
  [/(?<!\d)(\d{1,4})\. ?(\d{1,2})\. ?(\d{1,4})(?!\d)\.?/u, '$1.$2.$3'],
  // "ngày 5 tháng 3 năm 2027", "5 Thg 03 2027", "tháng 3 năm 2028"
  [/(?:ngày\s+)?(\d{1,2})\s+(?:tháng|thg\.?)\s+(\d{1,2})(?:,|\s+năm)?\s+(\d{4})(?!\d)/iu, '$3-$2-$1'],
  [/^\s*(?:tháng|thg\.?)\s+(\d{1,2})(?:,|\s+năm)?\s+(\d{4})\s*$/iu, '$2-$1'],
  // "Mar-28", as spreadsheets write a month; "Mar 28" is a day.
  [/^(\s*\p{L}{3,}\.?)[-/](2[7-9]|[3-9]\d)\s*$/u, '$1 20$2'],
  // A day without its time, as other programs write it: by its zone it would be another one on computers elsewhere.
  // What a word follows is no zone: "+30 days".
  [
    /(\d{4}-\d\d-\d\d[T ](?:00:00(?::00(?:[.,]0+)?)?|23:59(?::59(?:[.,]\d+)?)?))\s?(?:Z|[+-]\d\d(?::?\d\d)?(?!\s+\p{L}))(?![\d\p{L}])/gu,
    '$1',
  ],
  // "20270403", as other programs write it.
  [/^\s*((?:19|20)\d\d)(\d\d)(\d\d)\s*$/, '$1-$2-$3'],
];

const TIME_OF_DAY = /\bnow\b|\d\s*h|:\d\d/i;

/** "1y 6m" and "24M" are months, "2h 30m" has minutes. */
const months = /(?<=\dy\s*\d+\s*)m(?!\p{L})|(?<=\d\s*)M(?!\p{L})/gu;
const minutes = /(?<=\d\s*)m(?!\p{L})/giu;

/** Null for a text that one reads so and another otherwise: "today + 6m" is in half a year, or in six minutes. */
export const plainDateText = (text: string): string | null => {
  let plain = withoutDirections(westernDigits(text));
  for (const [pattern, replacement] of rules) plain = plain.replace(pattern, replacement);
  if (TIME_OF_DAY.test(plain)) return plain.replace(minutes, 'min');
  plain = plain.replace(months, 'mo');
  return /\d\s*m(?![\p{L}.])/u.test(plain) ? null : plain;
};
