const secretNames = 'password|passwd|secret|api[-_]?key|token|authorization|set-cookie|cookie|signature';

/** Such a name in JSON, an address or a header, and its value: in quotes, or up to a blank or the next field of an address. */
const secrets = new RegExp(
  `((?:${secretNames})["'\\\\]*\\s*[=:]\\s*)(?:\\\\*(["']).*?(?:\\2(?=[\\s,}\\])&]|$)|$)|(?:(?:Bearer|Basic)\\s+)?[^\\s&]*)`,
  'gis',
);

/** User and password in front of an address's host. */
const addressLogins = /(\w+:\/\/)[^\s/@:]+:[^\s/@]+@/g;

/** Links that set up an integration end in its token. */
const integrationTokens = /(tavrel:\/\/integration\/client\/)\S+/gi;

/** Pictures and other data as text: nobody reads them, and they may show what a label says. */
const longData = /(?<![A-Za-z0-9+/_-])[A-Za-z0-9+/_-]{400,}={0,2}/g;

const LONGEST_LINE = 50_000;

/** A log line as it may be written: users send their logs to others. */
export const withoutSecrets = (text: string): string => {
  const cut = text.length - LONGEST_LINE;
  const line = cut > 0 ? `${text.slice(0, LONGEST_LINE)}... (${cut} more characters)` : text;
  return inItsLine(
    line
      .replace(longData, (data) => `(${data.length} characters)`)
      .replace(integrationTokens, '$1***')
      .replace(addressLogins, '$1***@')
      .replace(secrets, '$1***'),
  );
};

/**
 * Only what is indented, such as the calls behind an error, stands in lines of its own: a name with a line break
 * can't write what looks like a line of the log.
 */
const inItsLine = (text: string): string =>
  text
    .trimEnd()
    .replace(/\r?\n(?![ \n])/g, '\\n')
    .replace(/[\0-\x08\x0b-\x1f\x7f-\x9f\u2028\u2029]/g, escaped);

const escaped = (character: string): string => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`;
