const secretNames = 'password|passwd|secret|api[-_]?key|token|authorization|set-cookie|cookie|signature';

/** Such a name in JSON, an address or a header, up to its value, and the quote in which that stands. */
const secretBegins = new RegExp(`(?:${secretNames})["'\\\\]*\\s*[=:]\\s*(?:(\\\\*)(["']))?`, 'gi');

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
    withoutSecretValues(
      line
        .replace(longData, (data) => `(${data.length} characters)`)
        .replace(integrationTokens, '$1***')
        .replace(addressLogins, '$1***@'),
    ),
  );
};

const withoutSecretValues = (line: string): string => {
  let written = '';
  let from = 0;
  for (const match of line.matchAll(secretBegins)) {
    const [begin, backslashes = '', quote = ''] = match;
    const start = match.index + begin.length;
    // The name stands in a value that is masked already.
    if (match.index < from) continue;
    written += `${line.slice(from, start - backslashes.length - quote.length)}***`;
    from = quote ? endOfQuoted(line, start, backslashes.length, quote) : endOfPlain(line, start);
  }
  return written + line.slice(from);
};

/**
 * Behind the quote that ends the value. In a text that was quoted again each quote has more backslashes: those of
 * the end are as many as at the beginning, besides the ones that stand for backslashes of the value.
 */
const endOfQuoted = (line: string, start: number, backslashes: number, quote: string): number => {
  for (let end = line.indexOf(quote, start); end >= 0; end = line.indexOf(quote, end + 1)) {
    let before = end;
    while (before > start && line[before - 1] === '\\') before--;
    if ((end - before - backslashes) % (2 * backslashes + 2) === 0) return end + 1;
  }
  return line.length;
};

/** A value without quotes reaches up to a blank or to the next field of an address. */
const endOfPlain = (line: string, start: number): number => {
  const plain = /(?:(?:Bearer|Basic)\s+)?[^\s&]*/iy;
  plain.lastIndex = start;
  return start + plain.exec(line)![0].length;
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
