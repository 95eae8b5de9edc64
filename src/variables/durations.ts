/** A length of time on the calendar: years and months are not a number of days. */
type Duration = Partial<Record<Unit, number>>;

type Unit = 'years' | 'months' | 'weeks' | 'days' | 'hours' | 'minutes';

interface Step {
  readonly duration: Duration;
  readonly isBack: boolean;
}

/**
 * "today + 6 months", "in 1 year and 2 weeks", "2 weeks before tomorrow": what is added or taken, and the text without
 * it. What is added to something can't be a time of day.
 */
export const withoutSteps = (text: string): { rest: string; steps: Step[] } => {
  const steps: Step[] = [];
  const rest = text.replace(STEP, (whole, ...found) => {
    const { sign, amounts, behind } = found.at(-1) as Record<string, string>;
    // "13 h" alone is a time of day to many: nobody knows.
    if (!sign && /^(?:1?\d|2[0-3])\s*h$/i.test(amounts!)) return whole;
    const duration: Duration = {};
    for (const { groups } of amounts!.matchAll(AMOUNT)) {
      const { count = '', ...units } = groups!;
      const [unit] = Object.entries(units).find(([, word]) => word)! as [Unit, string];
      const amount = readCount(count);
      const [part, parts] = Number.isInteger(amount) ? [unit, 1] : (partsOf[unit] ?? []);
      if (!part) return whole;
      duration[part] = (duration[part] ?? 0) + Math.round(amount * parts!);
    }
    steps.push({ duration, isBack: BACK.test(sign + (behind ?? '')) });
    return ' ';
  });
  return { rest, steps };
};

/** Whether a text speaks of days, weeks and the like, also with numbers that can't be read: "thirty days". */
export const namesUnit = (text: string): boolean => ANY_UNIT.test(text);

/** Null for a text that one reads so and another otherwise: "today + 6m" is in half a year, or in six minutes. */
export const withPlainUnits = (text: string): string | null => {
  if (/\bnow\b|\d\s*h|:\d\d/i.test(text)) return text.replace(/(?<=\d\s*)m(?!\p{L})/giu, 'min');
  const plain = text.replace(/(?<=\dy\s*\d+\s*)m(?!\p{L})|(?<=\d\s*)M(?!\p{L})/gu, 'mo');
  return /\d\s*m(?![\p{L}.])/u.test(plain) ? null : plain;
};

const numberWords = 'one two three four five six seven eight nine ten eleven twelve'.split(' ');

/** "1.5 days" are 36 hours. Nobody knows how long half a month is. */
const partsOf: Partial<Record<Unit, readonly [part: Unit, parts: number]>> = {
  years: ['months', 12],
  weeks: ['minutes', 7 * 24 * 60],
  days: ['minutes', 24 * 60],
  hours: ['minutes', 60],
};

const readCount = (text: string): number =>
  /^\d/.test(text)
    ? Number(text.replace(',', '.'))
    : Math.max(1, numberWords.indexOf(text.trim().toLowerCase()) + 1);

/** In every language that dates are written in. 2027年 is a year, 2年 are two. */
const unitWords: Readonly<Record<Unit, string>> = {
  years: 'y|yrs?|years?|jahre?n?|jaar|jaren|a[ñn]os?|ans?|années?|(?<!\\d{4})年',
  months: 'mon?|mos|mths?|months?|monate?n?|maand(?:en)?|mes(?:es)?|mês|mois|[かヶケカ个個]月',
  weeks: 'w|wks?|weeks?|woche?n?|weken|semanas?|semaines?|週間|周',
  days: 'd|days?|tage?n?|dag(?:en)?|d[ií]as?|jours?|日間|天',
  hours: 'h|hrs?|hours?|std|stunden?|uur|uren|horas?|heures?|時間|小时',
  minutes: 'mins?|minut(?:es?|en|os?)|minuut|分鐘|分钟',
};

const ANY_UNIT = new RegExp(
  // "Mon, Jan 4" is a Monday.
  `(?<!\\p{L})(?=\\p{L}{3})(?!(?<!\\d\\s*)mon(?!\\p{L}))(?:${Object.values(unitWords).join('|')})(?!\\p{L})`,
  'iu',
);

const units = Object.entries(unitWords).map(([unit, words]) => `(?<${unit}>${words})`);
const counts = `(?<count>\\d{1,5}(?:[.,]\\d(?!\\d))?|(?:an?|eine?[mnrs]?|een|une?|una|uma?|${numberWords.join('|')})\\s|(?=day\\b))`;
const amount = `(?<!\\p{Script=Latin})${counts}\\s*(?:${units.join('|')})(?!\\p{L})\\.?`;
const AMOUNT = new RegExp(amount, 'giu');
const anyAmount = amount.replace(/\?<\w+>/g, '?:');

const BACK = /[-−–]|minus|abzüglich|moins|menos|before|vor|avant|voor|antes/i;
const sign = String.raw`(?:\+|\s[-−–]|\s(?:plus|zzgl\.?|zuzüglich|más|mais|minus|abzüglich|moins|menos|and|und|et|y|e|in|en|em|dans|over)\s)`;
const STEP = new RegExp(
  [
    String.raw`(?<sign>^|${sign})\s*(?:(?:in|en|em|dans|over|the)\s+)?`,
    String.raw`(?<amounts>${anyAmount}(?:[\s,]*(?:(?:and|und|en|et|e|y)\s+)?${anyAmount})*)`,
    String.raw`(?:\s(?<behind>from(?: now)?|later|after|ab|nach|après|na|vanaf|después de|desde|depois de|before|vor|avant|voor|antes de)(?!\p{L})|(?=\s*$|\s*${sign}))`,
  ].join(''),
  'giu',
);
