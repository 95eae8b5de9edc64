import { type DataRows, type DataTable, rowsOf } from './rows';

// Rows on their way from the thread that read them to the page: a text and the lengths of its fields cross in a
// tenth of the time that the rows themselves would take.

export interface PackedRecords {
  readonly text: string;
  /** For each record the number of its fields, and the length of each. */
  readonly lengths: Uint32Array<ArrayBuffer>;
}

/** What the page builds at once without being felt. */
const FIELDS_AT_ONCE = 20_000;

export function* packRecords(records: DataTable['records']): Generator<PackedRecords> {
  let text = '';
  let lengths: number[] = [];
  const packed = () => ({ text, lengths: Uint32Array.from(lengths) });
  for (const fields of records) {
    lengths.push(fields.length);
    for (const field of fields) {
      text += field;
      lengths.push(field.length);
    }
    if (lengths.length < FIELDS_AT_ONCE) continue;
    yield packed();
    text = '';
    lengths = [];
  }
  if (lengths.length > 0) yield packed();
}

export const unpackRows = (
  header: readonly string[],
  { text, lengths }: PackedRecords,
  known: DataRows = [],
): DataRows[number][] => {
  const records: string[][] = [];
  let place = 0;
  for (let at = 0; at < lengths.length; ) {
    const fields: string[] = [];
    for (let left = lengths[at++]!; left > 0; left--) {
      const length = lengths[at++]!;
      fields.push(text.slice(place, place + length));
      place += length;
    }
    records.push(fields);
  }
  return rowsOf(header, records, known);
};
