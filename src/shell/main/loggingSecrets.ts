const secretNames =
  'password|passwd|secret|api[-_]?key|token|access[-_]?token|refresh[-_]?token|authorization|set-cookie|cookie|signature';

/** The value that follows such a name in JSON, an address or a header. */
const secretValues = new RegExp(
  `(["'\\\\]*[\\w-]*(?:${secretNames})["'\\\\]*\\s*[=:]\\s*)(?:(?:Bearer|Basic)\\s+)?(\\\\*["'][^"']*["']|[^\\s"'&,;}]+)`,
  'gi',
);

/** User and password in front of an address's host. */
const addressLogins = /(\w+:\/\/)[^\s/@:]+:[^\s/@]+@/g;

/** Pictures and other data as text: nobody reads them, and they may show what a label says. */
const longData = /[A-Za-z0-9+/_-]{400,}={0,2}/g;

/** A log line as it may be written: users send their logs to others. */
export const withoutSecrets = (text: string): string =>
  text
    .replace(longData, (data) => `(${data.length} characters)`)
    .replace(addressLogins, '$1***@')
    .replace(secretValues, '$1***');
