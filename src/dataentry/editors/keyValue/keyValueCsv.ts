/** A key and its value. */
export type Pair = readonly [key: string, value: string];

export const rowsToCsvString = (pairs: readonly Pair[]): string =>
  pairs.map((pair) => pair.map(csvEscapeField).join(',')).join('\n');

export const csvEscapeField = (field: string): string =>
  /[",\r\n]|^\s|\s$/.test(field) ? `"${field.replaceAll('"', '""')}"` : field;

/** Reads a pair from each line. A mistake in one spoils none of the others. */
export const csvStringToRows = (text: string): Pair[] =>
  recordsOf(text)
    .filter((record) => record.trim() !== '')
    .map((record) => {
      const [key = '', value = ''] = parseCsvLine(record);
      return [key, value];
    });

/** A pair as `rowsToCsvString` writes it. Only such a one may hold line breaks. */
const WRITTEN_PAIR = /^(?:"(?:[^"]|"")*"|[^",\n]*),(?:"(?:[^"]|"")*"|[^",\n]*)$/;

const recordsOf = (text: string): string[] => {
  const lines = text.split('\n').map((line) => line.replace(/\r$/, ''));
  const records: string[] = [];
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at]!;
    const end = hasOddQuotes(line) ? lines.findIndex((later, i) => i > at && hasOddQuotes(later)) : -1;
    const several = lines.slice(at, end + 1).join('\n');
    const isOnePair = end > at && WRITTEN_PAIR.test(several);
    records.push(isOnePair ? several : line);
    if (isOnePair) at = end;
  }
  return records;
};

const hasOddQuotes = (line: string): boolean => line.split('"').length % 2 === 0;

/** The fields of a line. Between quotes everything belongs to the field, also blanks at its ends. */
export const parseCsvLine = (line: string): string[] => {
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
