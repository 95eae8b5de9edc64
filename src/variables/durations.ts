/** A length of time on the calendar: years and months are not a number of days. */
export type Duration = Readonly<Partial<Record<Unit, number>>>;

type Unit = 'years' | 'months' | 'weeks' | 'days' | 'hours' | 'minutes';

/**
 * Reads "6 months", "3 mo", "1 año" or "in 1 year and 2 weeks"; null for anything more or less than that. What is added
 * to something can't be a time of day.
 */
export const readDuration = (text: string, isAdded = false): Duration | null => {
  const trimmed = text.trim();
  // "13 h" alone is a time of day to many.
  if (!wholeDuration.test(trimmed) || (!isAdded && /^\d+\s*h$/i.test(trimmed))) return null;
  const duration: Partial<Record<Unit, number>> = {};
  for (const { groups } of trimmed.matchAll(everyAmount)) {
    const { count = '', ...found } = groups!;
    const [unit] = Object.entries(found).find(([, word]) => word)! as [Unit, string];
    duration[unit] = (duration[unit] ?? 0) + readCount(count);
  }
  return duration;
};

/** Whether a text names a length of time among other things. */
export const hasDuration = (text: string): boolean => anyAmount.test(text);

/** Whether a text speaks of days, weeks and the like, also with numbers that can't be read: "thirty days". */
export const namesUnit = (text: string): boolean => anyUnit.test(text);

const numberWords = 'one two three four five six seven eight nine ten eleven twelve'.split(' ');

const readCount = (text: string): number =>
  /^\d/.test(text) ? Number(text) : Math.max(1, numberWords.indexOf(text.trim().toLowerCase()) + 1);

/** In every language that dates are written in. 2027年 is a year, 2年 are two. */
const unitWords: Readonly<Record<Unit, string>> = {
  years: 'y|yrs?|years?|jahre?n?|jaar|jaren|a[ñn]os?|ans?|années?|(?<!\\d{4})年',
  months: 'mon?|mos|mths?|months?|monate?n?|maand(?:en)?|mes(?:es)?|mês|mois|[かヶケカ个個]月',
  weeks: 'w|wks?|weeks?|woche?n?|weken|semanas?|semaines?|週間|周',
  days: 'd|days?|tage?n?|dag(?:en)?|d[ií]as?|jours?|日間|天',
  hours: 'h|hrs?|hours?|stunden?|uur|uren|horas?|heures?|時間|小时',
  minutes: 'mins?|minut(?:es?|en|os?)|minuut|分鐘|分钟',
};

const anyUnit = new RegExp(
  `(?<!\\p{L})(?=\\p{L}{3})(?:${Object.values(unitWords).join('|')})(?!\\p{L})`,
  'iu',
);

const units = Object.entries(unitWords).map(([unit, words]) => `(?<${unit}>${words})`);
const counts = `(?<count>\\d{1,5}|(?:an?|eine?[mnrs]?|een|une?|una|uma?|${numberWords.join('|')})\\s)`;
const amount = `(?<!\\p{Script=Latin})${counts}\\s*(?:${units.join('|')})(?!\\p{L})\\.?`;
const anyAmount = new RegExp(amount, 'iu');
const everyAmount = new RegExp(amount, 'giu');
const wholeDuration = new RegExp(
  `^(?:(?:in|en|em|dans|over)\\s+)?(?:${amount.replace(/\?<\w+>/g, '?:')}(?:[\\s,]+(?:(?:and|und|en|et|e|y)\\s+)?|$|(?=\\d)))+(?:from now|later)?$`,
  'iu',
);
