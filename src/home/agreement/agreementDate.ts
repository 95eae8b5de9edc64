import { eulaMarkdown } from '../help/eula';

/** The date of an agreement's text, in seconds as text; null when it names none. */
export const agreementDate = (html: string): string | null => {
  const written = /last updated: .*2\d{3}/i.exec(html)?.[0].slice('last updated: '.length);
  const [, month, day, year] = /([a-z]+)\W+(\d{1,2})(?:st|nd|rd|th)?\W+(\d{4})$/i.exec(written ?? '') ?? [];
  const time = Date.parse(`${month} ${day}, ${year}`);
  return Number.isNaN(time) ? null : String(time / 1000);
};

/** Who has accepted an agreement of another date is asked again. */
export const eulaUpdatedTs = agreementDate(eulaMarkdown);
