import { eulaMarkdown } from '../help/eula';

/** The date of an agreement's text, in seconds as text; null when it names none. */
export const agreementDate = (html: string): string | null => {
  const written = /last updated: .*2\d{3}/i.exec(html)?.[0].slice('last updated: '.length);
  const [, month, day, year] = /([a-z]+)\W+(\d{1,2})(?:st|nd|rd|th)?\W+(\d{4})$/i.exec(written ?? '') ?? [];
  const time = Date.parse(`${month} ${day}, ${year} UTC`);
  return Number.isNaN(time) ? null : String(time / 1000);
};

export const eulaUpdatedTs = agreementDate(eulaMarkdown);

/** In seconds. Earlier versions kept the date as the day begins where the user was, and people travel. */
const ANY_TIME_ZONE = 14 * 3600;

/**
 * Whether the agreement that was accepted is the one of that date: who has accepted another is asked again. Where it has no
 * date, null was accepted.
 */
export const isAccepted = (accepted: unknown, date = eulaUpdatedTs): boolean =>
  date === null ? accepted === null : Math.abs(Number(accepted) - Number(date)) <= ANY_TIME_ZONE;
