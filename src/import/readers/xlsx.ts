import { unzipSync } from 'fflate';
import { joinPath } from '../../lib/paths';
import { type CellFormat, cellFormats, type DayPlace, type FindFormat, formatsOf } from './cellFormats';
import { type Merge, type SheetRow, shownRows } from './mergedCells';
import type { Fields } from './rows';
import { attribute, elementsOf, tagsOf, textIn, unescapeXml } from './xml';

// Workbooks of today are archives of XML files. The library that reads the older ones would take minutes and a
// gigabyte for a sheet of 100,000 rows.

/** As much as other data files may hold. It takes twice as much while it is read. */
const MOST_UNPACKED_BYTES = 256 * 1024 * 1024;

export interface Workbook {
  readonly sheetNames: readonly string[];
  readonly readSheet: (index: number) => Sheet;
}

export interface Sheet {
  readonly rows: readonly Fields[];
  readonly dayPlaces: readonly (DayPlace | 0)[];
}

/** Keeps in mind where the day stands in a column's dates. Where cells differ, none tells of the others. */
export const noteDayPlace = (places: (DayPlace | 0)[], column: number, place: DayPlace): void => {
  if (place) places[column] = (places[column] ?? place) === place ? place : 0;
};

/** Null for an archive that holds a workbook of another form. */
export const openXlsx = (bytes: Uint8Array, locale?: string): Workbook | null => {
  const read = (path: string | undefined): string =>
    new TextDecoder().decode((path && unpack(bytes, path)) || new Uint8Array());
  const main = relationsOf(read('_rels/.rels'), '').find(({ type }) => type === 'officeDocument');
  if (!main?.path.endsWith('.xml')) return null;
  const [, folder = '', name = ''] = /^(.*\/)?(.+)$/.exec(main.path) ?? [];
  const parts = relationsOf(read(`${folder}_rels/${name}.rels`), folder);
  const readPart = (wanted: string) => read(parts.find(({ type }) => type === wanted)?.path);

  const workbook = read(main.path);
  const sheets = tagsOf(workbook, 'sheet');
  const isFrom1904 = /\sdate1904="(1|true)"/.test(workbook);
  return {
    sheetNames: sheets.map((sheet) => attribute(sheet, 'name') ?? ''),
    readSheet: (index) => {
      const relation = attribute(sheets[index]!, '\\w+:id');
      const path = parts.find(({ id }) => id === relation)?.path;
      const sheet = path && unpack(bytes, path);
      if (!sheet) return { rows: [], dayPlaces: [] };
      const findFormat = formatsOf(isFrom1904, locale);
      return readSheet(sheet, {
        texts: elementsOf(readPart('sharedStrings'), 'si').map(textIn),
        formats: cellFormats(readPart('styles'), findFormat),
        findFormat,
        dayPlaces: [],
      });
    },
  };
};

/** One file of the archive. */
const unpack = (bytes: Uint8Array, path: string): Uint8Array | undefined => {
  const wanted = path.toLowerCase();
  return Object.values(unpackFiles(bytes, (name) => name.toLowerCase() === wanted))[0];
};

/** Refuses what would fill the memory. A file that claims to be smaller than it is comes out cut off. */
export const unpackFiles = (bytes: Uint8Array, isWanted: (name: string) => boolean) => {
  let size = 0;
  return unzipSync(bytes, {
    filter: ({ name, originalSize }) => {
      if (!isWanted(name)) return false;
      size += originalSize;
      if (size > MOST_UNPACKED_BYTES) throw new Error('It holds too much data.');
      return true;
    },
  });
};

interface Relation {
  readonly id: string | null;
  /** Such as "worksheet". */
  readonly type: string;
  readonly path: string;
}

const relationsOf = (xml: string, folder: string): Relation[] =>
  tagsOf(xml, 'Relationship').map((tag) => {
    const target = attribute(tag, 'Target') ?? '';
    return {
      id: attribute(tag, 'Id'),
      type: (attribute(tag, 'Type') ?? '').split('/').at(-1)!,
      path: (target.startsWith('/') ? target : joinPath(`/${folder}`, target)).slice(1),
    };
  });

interface Context {
  /** What cells refer to by number. */
  readonly texts: readonly string[];
  readonly formats: readonly CellFormat[];
  readonly findFormat: FindFormat;
  /** Filled while the cells are read. */
  readonly dayPlaces: (DayPlace | 0)[];
}

const PART_BYTES = 1024 * 1024;

/** What the rows and columns that are not hidden show. */
const readSheet = (sheet: Uint8Array, context: Context): Sheet => {
  // A part after the other: the whole text of a large sheet would be too long.
  const decoder = new TextDecoder();
  const rows: SheetRow[] = [];
  let number = -1;
  let head = '';
  let rest = '';
  for (let at = 0; at < sheet.length; at += PART_BYTES) {
    const text = rest + decoder.decode(sheet.subarray(at, at + PART_BYTES), { stream: true });
    const end = text.lastIndexOf('row>') + 'row>'.length;
    const isCutOff = end < 'row>'.length;
    if (!isCutOff) {
      head ||= text.slice(0, text.indexOf('sheetData'));
      for (const row of elementsOf(text.slice(0, end), 'row')) {
        number = Number(/^[^>]*\sr="(\d+)"/.exec(row)?.[1] ?? number + 2) - 1;
        const fields = readRow(row, context);
        if (fields.some(Boolean))
          rows.push({ number, isHidden: isHidden(row.slice(0, row.indexOf('>'))), fields });
      }
    }
    rest = isCutOff ? text : text.slice(end);
  }
  const records = shownRows(rows, mergesIn(rest));
  const hidden = hiddenColumns(head);
  if (hidden.length === 0) return { rows: records, dayPlaces: context.dayPlaces };
  const isShown = (_: unknown, column: number) =>
    !hidden.some(({ from, to }) => column >= from && column <= to);
  return {
    rows: records.map((fields) => fields.filter(isShown)),
    dayPlaces: Array.from(context.dayPlaces).filter(isShown),
  };
};

/** "B2:C5" and the like, which stand behind the rows. */
const mergesIn = (tail: string): Merge[] =>
  tagsOf(tail, 'mergeCell').flatMap((tag) => {
    const [, column, first, last] = /^([A-Z]+)(\d+):[A-Z]+(\d+)$/i.exec(attribute(tag, 'ref') ?? '') ?? [];
    return column ? [{ top: Number(first) - 1, bottom: Number(last) - 1, left: columnOf(column) }] : [];
  });

const isHidden = (tag: string): boolean => /\shidden="(1|true)"/.test(tag);

const hiddenColumns = (head: string): { readonly from: number; readonly to: number }[] =>
  tagsOf(head, 'col')
    .filter(isHidden)
    .map((tag) => ({ from: Number(attribute(tag, 'min')) - 1, to: Number(attribute(tag, 'max')) - 1 }));

const CELL = /<(?:\w+:)?c(\s[^>]*?)?(?:\/>|>(.*?)<\/(?:\w+:)?c>)/gs;
const VALUE = /<(?:\w+:)?v(?:\s[^>]*?)?>(.*?)<\/(?:\w+:)?v>/s;

const readRow = (row: string, context: Context): string[] => {
  const fields: string[] = [];
  let column = -1;
  for (const [, tag = '', content = ''] of row.matchAll(CELL)) {
    const [, letters] = /\sr="([A-Z]+)/i.exec(tag) ?? [];
    column = letters ? columnOf(letters) : column + 1;
    while (fields.length < column) fields.push('');
    fields[column] = content && readCell(tag, content, context, column);
  }
  return fields;
};

/** Some programs write "a1" for "A1". */
const columnOf = (letters: string): number => {
  let column = 0;
  for (const letter of letters.toUpperCase()) column = column * 26 + letter.charCodeAt(0) - 64;
  return column - 1;
};

const FORMULA = /<(?:\w+:)?f[\s/>]/;

/** Programs that write workbooks leave formulas to the spreadsheet. A blank would pass for the price of nothing. */
const NOT_CALCULATED = '#N/A';

const readCell = (tag: string, content: string, context: Context, column: number): string => {
  const { texts, formats, findFormat } = context;
  const [, type = 'n'] = /\st="(\w+)"/.exec(tag) ?? [];
  if (type === 'inlineStr') return textIn(content).trim();
  const [, value = ''] = VALUE.exec(content) ?? [];
  if (value === '') return type === 'n' && FORMULA.test(content) ? NOT_CALCULATED : '';
  if (type === 'b') return value === '1' ? 'TRUE' : 'FALSE';
  if (type === 'e') return unescapeXml(value);
  const [, style] = /\ss="(\d+)"/.exec(tag) ?? [];
  const format = formats[Number(style ?? 0)] ?? findFormat('General');
  const held = type === 'd' ? serialOf(value) : cellValue(type, value, texts);
  // Dates that are written out need no format.
  const shown = type === 'd' && !format.isDate ? findFormat(Number(held) % 1 ? DATE_AND_TIME : DATE) : format;
  if (typeof held === 'number') noteDayPlace(context.dayPlaces, column, shown.dayPlace);
  return shown.write(held).replaceAll('\r\n', '\n').trim();
};

const DATE = 14;
const DATE_AND_TIME = 22;

const cellValue = (type: string, value: string, texts: readonly string[]): number | string => {
  if (type === 's') return texts[Number(value)] ?? '';
  return type === 'str' ? unescapeXml(value) : Number(value);
};

const SERIAL_OF_1970 = 25_569;
const DAY_MS = 86_400_000;

/** "2027-01-31", "2027-01-31T09:30:00" or "09:30:00", which is a time without a day. What is none stays a text. */
const serialOf = (value: string): number | string => {
  const [, day = '1970-01-01', time = '00:00:00', zone = 'Z'] =
    /^(\d{4}-\d\d-\d\d)?T?(\d\d:\d\d(?::\d\d(?:\.\d+)?)?)?(Z|[+-]\d\d:\d\d)?$/.exec(value.trim()) ?? [];
  const serial = Date.parse(`${day}T${time}${zone}`) / DAY_MS;
  if (!/\d/.test(value) || Number.isNaN(serial)) return unescapeXml(value);
  return /^\s*\d{4}-/.test(value) ? serial + SERIAL_OF_1970 : serial;
};
