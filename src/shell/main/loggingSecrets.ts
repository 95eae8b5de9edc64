const secretNames = 'password|passwd|secret|api[-_]?key|token|authorization|set-cookie|cookie|signature';

/** The value that follows such a name in JSON, an address or a header. */
const secretValues = new RegExp(
  `((?:${secretNames})["'\\\\]*\\s*[=:]\\s*)(?:(?:Bearer|Basic)\\s+)?(\\\\*["'][^"']*(?:["']|$)|[^\\s"'&,;}]+)`,
  'gi',
);

/** User and password in front of an address's host. */
const addressLogins = /(\w+:\/\/)[^\s/@:]+:[^\s/@]+@/g;

/** Pictures and other data as text: nobody reads them, and they may show what a label says. */
const longData = /(?<![A-Za-z0-9+/_-])[A-Za-z0-9+/_-]{400,}={0,2}/g;

const LONGEST_LINE = 50_000;

/** A log line as it may be written: users send their logs to others. */
export const withoutSecrets = (text: string): string => {
  const cut = text.length - LONGEST_LINE;
  const line = cut > 0 ? `${text.slice(0, LONGEST_LINE)}... (${cut} more characters)` : text;
  return line
    .replace(longData, (data) => `(${data.length} characters)`)
    .replace(addressLogins, '$1***@')
    .replace(secretValues, '$1***');
};
