import { usableLocale, writtenAlike } from '../../lib/locale';
import type { DateSigns } from './dateFormat';
import type { NumberSigns } from './numberFormat';

// Many formats of cells only have a number, and each system writes dates, times, numbers and money in its own way there.

export interface SystemFormats {
  readonly signs: NumberSigns & DateSigns;
  /** The codes of the formats that only have a number. */
  readonly codes: Readonly<Record<number, string>>;
}

const known = new Map<string, SystemFormats>();

/** The locale is that in which the program reads dates: the browser's own knows few regions. */
export const systemFormats = (locale = ''): SystemFormats => {
  const formats = known.get(locale) ?? { signs: signsOf(locale), codes: codesOf(locale) };
  known.set(locale, formats);
  return formats;
};

/** The locale's short date, as a format of spreadsheets: "dd.mm.yyyy". */
export const systemDateFormat = (locale = ''): string => {
  // Poland has left out the zero nowhere but in the tables that browsers have.
  if (/^pl\b/i.test(locale)) return 'dd"."mm"."yyyy';
  // In the Spanish of the USA the month comes first, which only spreadsheets know.
  const formatter = new Intl.DateTimeFormat(tablesOf(locale === 'es-US' ? 'en-US' : locale), {
    dateStyle: 'short',
    calendar: 'gregory',
    numberingSystem: 'latn',
  });
  const letters: Readonly<Record<string, string>> = { day: 'd', month: 'm' };
  return formatter
    .formatToParts(new Date(2003, 1, 1))
    .map(({ type, value }) => {
      if (type === 'year') return 'yyyy';
      const letter = letters[type];
      return letter ? letter.repeat(value.length) : `"${value.replace('\u200f', '')}"`;
    })
    .join('');
};

const tablesOf = (locale: string): string | undefined => usableLocale(writtenAlike(locale));

const signsOf = (given: string): SystemFormats['signs'] => {
  const locale = usableLocale(given);
  const parts = new Intl.NumberFormat(tablesOf(given), { numberingSystem: 'latn' }).formatToParts(
    123_456_789.5,
  );
  const find = (type: string) => parts.filter((part) => part.type === type).map(({ value }) => value);
  const sizes = find('integer').map(({ length }) => length);
  return {
    locale,
    separator: /"\W*?([./-])/.exec(systemDateFormat(given))?.[1] ?? '/',
    decimal: find('decimal')[0] ?? '.',
    group: find('group')[0] ?? '',
    groupSizes: [sizes.at(-1) ?? 3, sizes.at(-2) ?? 3],
  };
};

const codesOf = (given: string): SystemFormats['codes'] => {
  const locale = usableLocale(given);
  const date = systemDateFormat(given);
  const time = new Intl.DateTimeFormat(tablesOf(given), { timeStyle: 'short', numberingSystem: 'latn' });
  const hour = time.formatToParts(new Date(2003, 1, 1, 9)).find(({ type }) => type === 'hour')?.value.length;
  const clock = `${'h'.repeat(hour ?? 1)}:mm`;
  const days = shortDates(locale);
  const isAmerican = /^en(-US)?$/.test(locale ?? '');
  const signed = (code: string) => (isAmerican ? `${code} ;(${code})` : code);
  const money = (digits: string) => moneyFormat(locale, digits);
  return {
    ...['General', '0', '0.00', '#,##0', '#,##0.00'],
    ...numbered(5, [signed(money('#,##0')), signed(money('#,##0')), signed(money('#,##0.00'))]),
    ...numbered(8, [signed(money('#,##0.00')), '0%', '0.00%', '0.00E+00', '# ?/?', '# ??/??', date]),
    ...numbered(15, [...days, 'h:mm AM/PM', 'h:mm:ss AM/PM', clock, `${clock}:ss`, `${date} ${clock}`]),
    // Dates of Japan and China, and between them those of all countries.
    ...numbered(27, Array<string>(32).fill(date)),
    ...numbered(37, ['#,##0', '#,##0', '#,##0.00', '#,##0.00'].map(signed)),
    ...numbered(41, ['#,##0', money('#,##0'), '#,##0.00', money('#,##0.00')].map(signed)),
    ...numbered(45, ['mm:ss', '[h]:mm:ss', 'mm:ss.0', '##0.0E+0', '@']),
    ...eastAsianDates(locale),
  };
};

const numbered = (first: number, codes: readonly string[]): Readonly<Record<number, string>> =>
  Object.fromEntries(codes.map((code, index) => [first + index, code]));

/** Day, month and year; day and month; month and year. */
const shortDates = (locale = 'en'): readonly string[] => {
  if (/^en(-US)?$/.test(locale)) return ['d-mmm-yy', 'd-mmm', 'mmm-yy'];
  return /^de\b/.test(locale) ? ['dd. mmm yy', 'dd. mmm', 'mmm yy'] : ['dd-mmm-yy', 'dd-mmm', 'mmm-yy'];
};

/** These numbers have a meaning of their own there. */
const eastAsianDates = (locale = ''): Readonly<Record<number, string>> => {
  const [year, full, day] = ['yyyy"年"m"月"', 'yyyy"年"m"月"d"日"', 'm"月"d"日"'];
  if (/^ja\b/.test(locale)) {
    const [era, longEra, time] = ['[$-411]ge.m.d', '[$-411]ggge"年"m"月"d"日"', 'h"時"mm"分"'];
    return {
      ...numbered(27, [era, longEra, longEra, 'm/d/yy', full, time, `${time}ss"秒"`, year, day, era]),
      ...numbered(50, [era, longEra, year, day, longEra, year, day, era, longEra]),
    };
  }
  if (/^zh\b/.test(locale)) {
    const [time, half, seconds] = ['h"时"mm"分"', '上午/下午h"时"mm"分"', 'ss"秒"'];
    return {
      ...numbered(27, [year, day, day, 'm-d-yy', full, time, time + seconds, half, half + seconds, year]),
      ...numbered(50, [year, day, year, day, day, half, half + seconds, year, day]),
    };
  }
  return {};
};

/** Countries that pay with one money. */
const currencies: Readonly<Record<string, string>> = {
  EUR: 'AT BE CY DE EE ES FI FR GR HR IE IT LT LU LV MT NL PT SI SK',
  USD: 'US EC SV PR',
  GBP: 'GB',
  CHF: 'CH LI',
  ...{ PLN: 'PL', CZK: 'CZ', HUF: 'HU', RON: 'RO', BGN: 'BG', DKK: 'DK', SEK: 'SE', NOK: 'NO', ISK: 'IS' },
  ...{ TRY: 'TR', RUB: 'RU', UAH: 'UA', ILS: 'IL', AED: 'AE', SAR: 'SA', ZAR: 'ZA', INR: 'IN' },
  ...{ JPY: 'JP', CNY: 'CN', KRW: 'KR', TWD: 'TW', HKD: 'HK', THB: 'TH', VND: 'VN', IDR: 'ID', SGD: 'SG' },
  ...{ CAD: 'CA', MXN: 'MX', BRL: 'BR', ARS: 'AR', CLP: 'CL', COP: 'CO', AUD: 'AU', NZD: 'NZ' },
};

const moneyFormat = (locale = 'en-US', digits: string): string => {
  const { region = 'US' } = new Intl.Locale(locale).maximize();
  const [currency = 'USD'] =
    Object.entries(currencies).find(([, countries]) => countries.split(' ').includes(region)) ?? [];
  const parts = new Intl.NumberFormat(tablesOf(locale), {
    style: 'currency',
    currency,
    currencyDisplay: 'narrowSymbol',
  })
    .formatToParts(1)
    .filter(({ type }) => !['decimal', 'fraction'].includes(type));
  return parts
    .map(({ type, value }) => (type === 'integer' ? digits : `"${value.replace('\u00a0', ' ')}"`))
    .join('');
};
