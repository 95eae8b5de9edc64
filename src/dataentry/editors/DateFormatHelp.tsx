/*
 * Lists the tokens a date format can hold, in titled groups, each beside what it prints. Every
 * token is run by itself through the formatter that DateEditor uses for its menu, with the same
 * date and locale, so the examples match what a format with that token gives.
 */
import { CalendarDays } from 'lucide-react';
import { variableValueForDateFormat } from '../../variables/dates';
import { valuesLocale } from '../../variables/valuesLocale';
import { useAppState } from '../../widgets/appStore';
import styles from './dates.module.css';

/**
 * Upper and lower case are different tokens: DD is a day of the month, dd a day of the week.
 * Titles must stay unique, and tokens within their group, because they serve as React keys.
 */
const groups: readonly (readonly [title: string, tokens: readonly string[]])[] = [
  ['Day of Month', ['D', 'Do', 'DD']],
  ['Day of Week', ['dd', 'ddd', 'dddd']],
  ['Day of Year', ['DDD', 'DDDD']],
  ['Week of Year', ['W', 'Wo', 'WW']],
  ['Month', ['M', 'Mo', 'MM', 'MMM', 'MMMM']],
  ['Year', ['YY', 'YYYY']],
  ['Hour', ['h', 'hh', 'A', 'a']],
  ['24H', ['H', 'HH']],
  ['Min, Sec', ['m', 'mm', 's', 'ss']],
  ['Locale Time', ['LT', 'LTS']],
  ['Locale Dates', ['L', 'l', 'LL', 'll', 'LLL', 'lll', 'LLLL', 'llll']],
];

/** What a date's format can hold, each token with the variable's own date as its example. */
export const DateFormatHelp = ({ date }: { date: string | null }) => {
  const locale = useAppState(valuesLocale);
  return (
    <>
      <h3 className={styles.title}>
        <CalendarDays size={20} aria-hidden />
        Formats
      </h3>
      {groups.map(([title, tokens]) => (
        <section key={title}>
          <h4 className={styles.group}>{title}</h4>
          <ul className={styles.tokens}>
            {tokens.map((token) => (
              <li key={token}>
                <code>{token}</code> {variableValueForDateFormat(date, token, locale)}
              </li>
            ))}
          </ul>
        </section>
      ))}
    </>
  );
};
