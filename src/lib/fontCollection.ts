// TrueType collections (.ttc): one file with several fonts that share tables. All numbers are big-endian.

const MEMBER_COUNT = 8;
/**
 * The offsets listed here count from the beginning of the collection, as do those in the table
 * records.
 */
const MEMBER_OFFSETS = 12;
const DIRECTORY_HEADER = 12;
const DIRECTORY_RECORD = 16;
const POSTSCRIPT_NAME = 6;
const MACINTOSH = 1;

/** Cuts a font out of a collection's bytes; null when it has none of that name. Damaged files throw. */
export const extractTtfFromTtc = (collection: Uint8Array, postscriptName: string): Uint8Array | null => {
  const view = viewOf(collection);
  // The first member of that name wins. Looking for it reads the directories of the members before
  // it, so damage there throws too.
  const start = memberOffsets(view).find((offset) => readPostscriptName(view, offset) === postscriptName);
  if (start === undefined) return null;

  const tables = readTables(view, start);
  const directoryLength = DIRECTORY_HEADER + DIRECTORY_RECORD * tables.length;
  // Each table takes its length rounded up to four: two tables of 5 and 8 bytes need 12 + 32 + 8 +
  // 8 = 60.
  const size = tables.reduce((total, { length }) => total + ceil4(length), directoryLength);
  const font = new Uint8Array(size);
  // Tags, checksums and lengths stay as they were; only the offsets are replaced below, in the
  // same order of records.
  font.set(collection.subarray(start, start + directoryLength));
  const fontView = viewOf(font);
  let position = directoryLength;
  for (const [index, { offset, length }] of tables.entries()) {
    fontView.setUint32(DIRECTORY_HEADER + DIRECTORY_RECORD * index + 8, position);
    font.set(collection.subarray(offset, offset + length), position);
    // The gap up to the next table stays zero, as the new array began.
    position += ceil4(length);
  }
  return font;
};

/** Where the table directory of each member begins. */
const memberOffsets = (view: DataView): number[] => {
  const offsets: number[] = [];
  // A count too large for the file ends in a RangeError, when a read passes the end of the view.
  for (let i = 0; i < view.getUint32(MEMBER_COUNT); i++) offsets.push(view.getUint32(MEMBER_OFFSETS + 4 * i));
  return offsets;
};

interface FontTable {
  readonly tag: string;
  readonly offset: number;
  readonly length: number;
}

const readTables = (view: DataView, directory: number): FontTable[] => {
  const tables: FontTable[] = [];
  for (let i = 0; i < view.getUint16(directory + 4); i++) {
    const record = directory + DIRECTORY_HEADER + DIRECTORY_RECORD * i;
    const table = {
      tag: readText(view, record, 4),
      offset: view.getUint32(record + 8),
      length: view.getUint32(record + 12),
    };
    // Without this check subarray would quietly cut the table short.
    if (table.offset + table.length > view.byteLength)
      throw new RangeError(`font table ${table.tag} leads outside the file`);
    tables.push(table);
  }
  return tables;
};

const readPostscriptName = (view: DataView, directory: number): string | null => {
  const table = readTables(view, directory).find(({ tag }) => tag === 'name');
  if (!table) return null;
  // Texts lie in a storage area whose offset counts from the table's start; each record's own
  // offset counts from that area.
  const texts = table.offset + view.getUint16(table.offset + 4);
  for (let i = 0; i < view.getUint16(table.offset + 2); i++) {
    const record = table.offset + 6 + 12 * i;
    // The first record of this kind decides, whatever its platform or language.
    if (view.getUint16(record + 6) !== POSTSCRIPT_NAME) continue;
    const text = readText(view, texts + view.getUint16(record + 10), view.getUint16(record + 8));
    // The other platforms write two bytes a character, the first of them 0 in these names.
    return view.getUint16(record) === MACINTOSH ? text : text.replaceAll('\0', '');
  }
  return null;
};

const readText = (view: DataView, offset: number, length: number): string =>
  String.fromCharCode(...Array.from({ length }, (_, i) => view.getUint8(offset + i)));

/**
 * A Node Buffer may be a slice of a larger buffer, so its own offset and length must be passed on.
 */
const viewOf = (bytes: Uint8Array): DataView =>
  new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

/**
 * 5 becomes 8, and 8 stays 8.
 */
const ceil4 = (length: number): number => (length + 3) & ~3;
