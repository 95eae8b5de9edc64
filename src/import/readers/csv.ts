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
  records.map((record) => record.map(csvEscapeField).join(',')).join('\n');

/** A field in quotes where it wouldn't be read again as it is without them. */
const csvEscapeField = (field: string): string =>
  /[",\r\n]|^\s|\s$/.test(field) ? quotedField(field) : field;

export const quotedField = (field: string): string => `"${field.replaceAll('"', '""')}"`;

/** The records of a text that people type: a mistake in one line spoils none of the others. */
export const splitTypedCsv = (text: string): string[][] => {
  const lines = text.split('\n').map((line) => line.replace(/\r$/, ''));
  const records: string[][] = [];
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at]!;
    const end = hasOddQuotes(line) ? lines.findIndex((later, i) => i > at && hasOddQuotes(later)) : -1;
    const several = lines.slice(at, end + 1).join('\n');
    const isOneRecord = end > at && WRITTEN_RECORD.test(several);
    const record = isOneRecord ? several : line;
    if (record.trim()) records.push(parseCsvLine(record));
    if (isOneRecord) at = end;
  }
  return records;
};

/** As `writeCsv` writes one. Only such a record may hold line breaks. */
const WRITTEN_RECORD = /^(?:"(?:[^"]|"")*"|[^",\n]*)(?:,(?:"(?:[^"]|"")*"|[^",\n]*))+$/;

const hasOddQuotes = (line: string): boolean => line.split('"').length % 2 === 0;

/** The fields of a line. Between quotes everything belongs to the field, also blanks at its ends. */
const parseCsvLine = (line: string): string[] => {
  const fields: string[] = [];
  let field = '';
  let isQuoted = false;
  /** What quotes have enclosed of the field. */
  let quoted: { readonly from: number; to: number } | null = null;
  const end = () => {
    if (isQuoted) quoted!.to = field.length;
    fields.push(
      quoted
        ? field.slice(0, quoted.from).trimStart() +
            field.slice(quoted.from, quoted.to) +
            field.slice(quoted.to).trimEnd()
        : field.trim(),
    );
    field = '';
    quoted = null;
  };
  for (let at = 0; at < line.length; at++) {
    const character = line[at]!;
    if (isQuoted && character === '"' && line[at + 1] === '"') {
      field += '"';
      at++;
    } else if (character === '"') {
      isQuoted = !isQuoted;
      quoted ??= { from: field.length, to: field.length };
      quoted.to = field.length;
    } else if (character === ',' && !isQuoted) end();
    else field += character;
  }
  end();
  return fields;
};
