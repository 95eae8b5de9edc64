import JSON5 from 'json5';
import { westernDigits } from '../lib/digits';
import { readingsOf, readNumber } from '../lib/readNumber';
import { escapedForPattern } from '../lib/texts';
import type { Values } from '../lib/values';
import { columnOfPlainTitle } from '../model/variableNames';
import { type List, localeOfCell } from './columnNumbers';
import { OrvInterpreter } from './scripts';

// Conditions on columns such as "CITY=Rome, QTY >= 5" or "NAME=/^b/i". They can come from outside: the patterns
// below take time in proportion to the text, and regular expressions run where they can be stopped.

/**
 * How often the conditions select each row; null for a text without conditions. The locale is that of the numbers in the
 * text and in the rows. A cell without any number is neither more nor less than one; where an unclear number decides,
 * nobody knows whether the row was meant.
 */
export const countSelections = (text: string, list: List, locale: string): number[] | null => {
  const { data } = list;
  const quoted = withQuotedValues(withColumnNames(comparable(text), list));
  if (!quoted.includes(':')) return null;
  const columns = readColumns(quoted, locale);
  const comparisons = columns.reduce((count, column) => count + column.comparisons.length, 0);
  if (comparisons * data.length > MAX_COMPARISONS) throw new Error('Too many conditions');
  searchCells(columns, data);
  checkListedTexts(columns, data);
  const inDoubt: string[] = [];
  const selections = data.map((row, index) => {
    const counts = columns.map((column) => countMatches(column, row, list, locale));
    const [first = 0, ...others] = counts.filter((count) => count !== null);
    if (others.some((count) => count !== first)) return 0;
    const unclear = columns[counts.indexOf(null)]?.name;
    if (unclear === undefined) return first;
    if (first > 0 || counts.every((count) => count === null))
      inDoubt.push(`row ${index + 1} (${unclear}: "${cellText(row, unclear)!.trim()}")`);
    return 0;
  });
  if (inDoubt.length > 0) throw new Error(doubtOf(inDoubt));
  return selections;
};

/** With the names of columns in place of titles that people know them by, such as "Preço" for PREO. */
const withColumnNames = (text: string, { data, dataSource }: List): string => {
  const { columnTitles, wholeTitles } = dataSource?.config ?? {};
  const titles = Object.entries<unknown>({ ...columnTitles, ...wholeTitles }).map(
    ([name, title]) => [name, comparable(String(title)).trim()] as const,
  );
  const meant = titles.filter(
    ([, title]) => title && text.includes(title) && titles.filter((one) => one[1] === title).length === 1,
  );
  const named = meant.reduce(
    (result, [name, title]) =>
      result.replace(new RegExp(`(^|,)\\s*${escapedForPattern(title)}(?=\\s*[:=<>])`, 'gu'), `$1${name}`),
    text,
  );
  const known = new Set(titles.map(([name]) => name));
  const others = Object.keys(data[0] ?? {}).filter((name) => !known.has(name));
  // "CLASS != 4b" is no condition, and must not become the opposite of what it says.
  return named.replace(/(^|,)([^,:=<>]+)(?=[:=<>])/g, (written, start, title) => {
    const plain = title.trim();
    const isMeant = !others.includes(plain) && !/^!|!$/.test(plain);
    const name = isMeant ? columnOfPlainTitle(title, others) : undefined;
    return name ? start + name : written;
  });
};

/** "SKU=1, 2" may mean two rows, or the text "1, 2". Where no row has that, a label would be missing without a word. */
const checkListedTexts = (columns: readonly Column[], data: List['data']): void => {
  for (const { name, texts } of columns) {
    const listed = [...texts.keys()].filter((text) => text.includes(','));
    const cells = new Set(listed.length > 0 ? data.map((row) => cellText(row, name)) : []);
    const unknown = listed.find((text) => !cells.has(text));
    if (unknown)
      throw new Error(`No row has "${unknown}" in ${name}. Please write each condition whole: SKU=1, SKU=2`);
  }
};

const NAMED_ROWS = 5;

const doubtOf = (rows: readonly string[]): string => {
  const more = rows.length - NAMED_ROWS;
  const named = rows.slice(0, NAMED_ROWS).join(', ') + (more > 0 ? ` and ${more} more` : '');
  return `Nobody can tell whether the condition holds for ${named}. Please write a plain number there, or name the value, too: SIZE<1, SIZE=1/2`;
};

const MAX_COMPARISONS = 10_000_000;
const MAX_SEARCH_MS = 2000;

/** Stands for a comma inside a number: others divide the conditions. */
const DECIMAL_COMMA = '，';

/** Stands for a comma inside a text: "NAME=Nagy, Anna" and "PRICE=1 249,90" are one condition each. */
const OWN_COMMA = '\ue000';

/** A comma with no condition behind it. */
const COMMAS_OF_TEXTS = /,(?=\s*[^\s,:=<>][^,:=<>]*(?:,|$))/g;

/** Turns `QTY >= 5, CITY=Rome` into `QTY: ">= 5", CITY:"Rome"`, which the lenient reader of JSON takes. */
const withQuotedValues = (text: string): string =>
  text
    .replace(
      /(?<!\w)([a-z0-9_]*[A-Z]\w*)\s*([<>]=*)\s*(\d[\d.٫٬]*(?:,\d+)*)/g,
      (_, column, sign, number) => `${column}: "${sign} ${number.replaceAll(',', DECIMAL_COMMA)}"`,
    )
    .replace(/=.*/s, (conditions) => conditions.replace(COMMAS_OF_TEXTS, OWN_COMMA))
    .replace(
      /(?<!\w)([a-z0-9_]*[A-Z]\w*[^<>])\s*=\s*([^,]*)(,*)/g,
      (_, column, value, commas) =>
        `${column}:"${escaped(value.replace(/^"(.*)"$/s, '$1'))}"${commas && ','}`,
    )
    // "SN:12E4" and "SN:0012" are written so in their rows, too.
    .replace(
      /(:\s*)([+-]?[.\d][^\s,"']*)(?=\s*(?:,|$))/g,
      (_, colon, value) => `${colon}"${escaped(value)}"`,
    );

/** The reader would take "\d+" for "d+". What other programs have escaped already stays. */
const escaped = (value: string): string =>
  value.replace(/\\["\\]|["\\]/g, (sign) => (sign.length > 1 ? sign : `\\${sign}`));

/** The conditions on one column, each with how often it was written. A row may match several. */
interface Column {
  readonly name: string;
  readonly texts: Map<string, number>;
  readonly comparisons: { holds(cell: number): boolean; times: number }[];
  readonly searches: { pattern: string; flags: string; found: Set<string>; times: number }[];
}

const readColumns = (quoted: string, locale: string): Column[] => {
  const columns = new Map<string, Column>();
  for (const [name, values] of readConditions(quoted)) {
    const column: Column = { name, texts: new Map(), comparisons: [], searches: [] };
    columns.set(name, column);
    for (const [value, times] of values) {
      const search = readSearch(value);
      if (search) column.searches.push({ ...search, found: new Set(), times });
      else {
        column.texts.set(value, times);
        const holds = readComparison(value, locale);
        if (holds) column.comparisons.push({ holds, times });
      }
    }
  }
  return [...columns.values()];
};

const VALUE = /:\s*"[^"\\]*(?:\\.[^"\\]*)*"/g;

/** Column names with the values asked for and how often. */
const readConditions = (quoted: string): Map<string, Map<string, number>> => {
  const conditions = new Map<string, Map<string, number>>();
  try {
    const whole = quoted.replace(VALUE, (value) => value.replaceAll(',', OWN_COMMA));
    const clauses: object[] = JSON5.parse(`[{${whole.split(',').join('},{')}}]`);
    for (const [name, written] of clauses.flatMap((clause) => Object.entries(clause))) {
      const value = String(written).replaceAll(OWN_COMMA, ',');
      const values = conditions.get(name) ?? new Map<string, number>();
      conditions.set(name, values.set(value, (values.get(value) ?? 0) + 1));
    }
  } catch (error) {
    console.error('Row string can not be read:', error);
    throw new Error('Bad format');
  }
  return conditions;
};

const readSearch = (value: string): { pattern: string; flags: string } | null => {
  const [, pattern, flags] = /^[^/]*\/(.*)\/(i*)$/s.exec(value) ?? [];
  if (pattern === undefined || flags === undefined) return null;
  try {
    new RegExp(pattern, flags);
    return { pattern, flags };
  } catch {
    console.warn('Row string: not a regular expression');
    return null;
  }
};

const relations: ReadonlyMap<string, (cell: number, limit: number) => boolean> = new Map([
  ['<', (cell, limit) => cell < limit],
  ['<=', (cell, limit) => cell <= limit],
  ['>', (cell, limit) => cell > limit],
  ['>=', (cell, limit) => cell >= limit],
]);

const readComparison = (value: string, locale: string): ((cell: number) => boolean) | null => {
  const [sign, number] = value.split(/ (.*)/s);
  const relation = relations.get(sign!);
  if (!relation) return null;
  const { value: limit, refused } = readNumber(number ?? '', locale);
  if (refused !== undefined) throw new Error(refused);
  return (cell) => relation(cell, limit);
};

/** Null when only an unclear number could tell. */
const countMatches = (
  { name, texts, comparisons, searches }: Column,
  row: Values,
  list: List,
  locale: string,
): number | null => {
  const cell = cellText(row, name);
  if (cell === null) return 0;
  let count = texts.get(cell) ?? 0;
  let isUnclear = false;
  const numbers =
    comparisons.length > 0 ? readingsOf(cell, localeOfCell(cell, name, list, locale) ?? locale) : [];
  for (const { holds, times } of comparisons) {
    const held = numbers.filter(holds).length;
    if (held > 0 && held === numbers.length) count += times;
    else if (held > 0) isUnclear = true;
  }
  for (const { found, times } of searches) if (found.has(cell)) count += times;
  return count === 0 && isUnclear ? null : count;
};

/** Lists from a Mac may keep "é" as two characters, which nobody types; scanners write 18 for "۱۸". */
const comparable = (text: string): string => westernDigits(text.normalize('NFC'));

const cellText = (row: Values, column: string): string | null =>
  Object.hasOwn(row, column) && row[column] !== null && row[column] !== undefined
    ? comparable(String(row[column]))
    : null;

const SEARCH_SCRIPT = `context = {
  result: context.columns.map(({ cells, searches }) =>
    searches.map(({ pattern, flags }) => {
      const regexp = new RegExp(pattern, flags);
      return cells.flatMap((cell, index) => (regexp.test(cell) ? index : []));
    }),
  ),
};`;

/** Finds the cells that the regular expressions match, in the sandbox because some would search for ever. */
const searchCells = (columns: readonly Column[], data: readonly Values[]): void => {
  const searched = columns.filter(({ searches }) => searches.length > 0);
  if (searched.length === 0) return;
  const cells = searched.map(({ name }) => [...new Set(data.map((row) => cellText(row, name) ?? ''))]);
  const context = {
    columns: searched.map(({ searches }, index) => ({
      cells: cells[index],
      searches: searches.map(({ pattern, flags }) => ({ pattern, flags })),
    })),
  };
  const { result } = new OrvInterpreter(context, SEARCH_SCRIPT).runSync({ timeLimit: MAX_SEARCH_MS });
  searched.forEach(({ searches }, column) => {
    searches.forEach(({ found }, search) => {
      for (const index of (result as number[][][])[column]![search]!) found.add(cells[column]![index]!);
    });
  });
};
