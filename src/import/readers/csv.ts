// CSV text as spreadsheets write it, and as people mend it by hand.

const QUOTE = '"'.charCodeAt(0);
const LINE_FEED = 10;

/**
 * The records of a text, each with its fields, one after the other: all of them would take several times the memory of
 * the text. Quotes that don't enclose a field are part of it.
 */
export function* splitCsv(given: string, separator = ','): Generator<string[]> {
  const text = withLineFeeds(given);
  const mark = separator.charCodeAt(0);
  let record: string[] = [];
  let areQuotesClosed = true;
  let at = 0;
  while (at < text.length) {
    let start = at;
    while (isBlank(text.charCodeAt(start), mark)) start++;
    let closing = -1;
    if (areQuotesClosed && text.charCodeAt(start) === QUOTE) {
      closing = closingQuote(text, start + 1, mark);
      areQuotesClosed = closing >= 0;
    }
    let end = closing < 0 ? start : closing + 1;
    while (end < text.length && !isEnd(text.charCodeAt(end), mark)) end++;
    const field = closing < 0 ? text.slice(start, end) : unquoted(text.slice(start + 1, closing));
    record.push(withoutProtection(field.trim()));
    at = end + 1;
    if (text.charCodeAt(end) === mark && at < text.length) continue;
    // A separator at the very end has an empty field behind it.
    if (text.charCodeAt(end) === mark) record.push('');
    yield record;
    record = [];
  }
}

/** Shops write ="00123" so that spreadsheets keep the zeros. */
const withoutProtection = (field: string): string =>
  field.startsWith('="') && field.endsWith('"') ? field.slice(2, -1) : field;

/** Some programs end lines with a carriage return alone. */
const withLineFeeds = (text: string): string =>
  text.includes('\n') ? text.replaceAll('\r\n', '\n') : text.replaceAll('\r', '\n');

const isEnd = (code: number, mark: number): boolean => code === mark || code === LINE_FEED;

const isBlank = (code: number, mark: number): boolean => (code === 32 || code === 9) && code !== mark;

/** Where the quote stands that ends the field; -1 when nothing ends it. */
const closingQuote = (text: string, from: number, mark: number): number => {
  for (let quote = text.indexOf('"', from); quote >= 0; quote = text.indexOf('"', quote + 1)) {
    if (text.charCodeAt(quote + 1) === QUOTE) {
      quote++;
      continue;
    }
    let next = quote + 1;
    while (isBlank(text.charCodeAt(next), mark)) next++;
    if (next >= text.length || isEnd(text.charCodeAt(next), mark)) return quote;
  }
  return -1;
};

const unquoted = (text: string): string => (text.includes('"') ? text.replaceAll('""', '"') : text);

export const writeCsv = (records: readonly (readonly string[])[]): string =>
  records.map((record) => record.map(written).join(',')).join('\n');

const written = (field: string): string =>
  /[",\n\r]/.test(field) ? `"${field.replaceAll('"', '""')}"` : field;
