import { westernDigits } from '../lib/digits';
import type { List } from './columnNumbers';
import { countSelections } from './rowConditions';

// Which rows to print and how often, as people write it: "1-3, 7(x2)", "EVEN", "CITY=Rome, QTY>5".

/**
 * The rows' indexes from 0, one for each label to print; null for an empty text or without data. A text that names no
 * row fails: another row must not print in its place. The locale is that of the design's values.
 */
export const parseRowStringIntoRows = (
  text: string | null | undefined,
  list: List,
  locale: string,
): number[] | null => {
  const { data } = list;
  if (!text?.trim() || data.length === 0) return null;
  const selections = countSelections(text, list, locale);
  const segments = selections?.map((copies, index) => ({ rows: [index + 1], copies }));
  const labels: number[] = [];
  for (const { rows, copies } of segments ?? readNumbers(text, data.length)) addLabels(labels, rows, copies);
  if (labels.length === 0) throw new Error('No matching rows');
  return labels.map((row) => row - 1);
};

/** Tells conditions on columns from row numbers. */
export const isComplexRowString = (text: string | null | undefined): boolean => /[:=<>]/.test(text ?? '');

/** Row numbers in their order: 1, 1, 2 becomes "1(x2), 2". */
export const stringifyRowNumbers = (rows: readonly number[] | null | undefined): string =>
  groups(rows ?? [], (row, previous) => row === previous)
    .map((run) => withCopies(String(run[0]), run.length))
    .join(', ');

/** Row numbers sorted into ranges: 9, 1, 2, 3 becomes "1-3, 9". */
export const consolidateRowNumbers = (rows: readonly number[] | null | undefined): string => {
  const counts = new Map<number, number>();
  for (const row of rows ?? []) counts.set(row, (counts.get(row) ?? 0) + 1);
  const distinct = [...counts.keys()].sort((a, b) => a - b);
  const continues = (row: number, previous: number) =>
    row === previous + 1 && counts.get(row) === counts.get(previous);
  return groups(distinct, continues)
    .map((run) => {
      const range = run.length > 1 ? `${run[0]}-${run.at(-1)}` : String(run[0]);
      return withCopies(range, counts.get(run[0]!)!);
    })
    .join(', ');
};

/** The text tidied for display; keywords, conditions and what can't be read stay as they are. */
export const consolidateRowString = (text: string | null | undefined, list: List, locale: string): string => {
  if (!text) return '';
  if (text.toUpperCase() in keywords || isComplexRowString(text)) return text;
  try {
    const rows = parseRowStringIntoRows(text, list, locale);
    return rows ? consolidateRowNumbers(rows.map((row) => row + 1)) : text;
  } catch {
    return text;
  }
};

/** More labels than anybody prints at once: a text such as "1(x999999999)" must not fill the memory. */
export const MAX_LABELS = 1_000_000;

const addLabels = (labels: number[], rows: readonly number[], copies: number): void => {
  if (labels.length + rows.length * copies > MAX_LABELS) {
    throw new Error(`Rows and copies make more than ${MAX_LABELS} labels`);
  }
  for (let copy = 0; copy < copies; copy++) for (const row of rows) labels.push(row);
};

interface Segment {
  readonly rows: readonly number[];
  readonly copies: number;
}

/** One after the other, so that a text of many ranges ends at the limit and not in a full memory. */
function* readNumbers(text: string, rowCount: number): Generator<Segment> {
  const keyword = keywords[text.toUpperCase()];
  if (keyword) {
    yield { rows: keyword(rowCount), copies: 1 };
    return;
  }
  const plain = westernDigits(text)
    .replace(/[\u00ad\u2010-\u2015\u2212\uff0d]/g, '-')
    .replace(/[\uff0c\u3001\u060c\u061b;]/g, ',');
  for (const segment of plain.split(',')) yield readSegment(segment.trim(), rowCount, text);
}

const range = (first: number, last: number): number[] =>
  Array.from({ length: Math.max(0, last - first + 1) }, (_, index) => first + index);

const keywords: Readonly<Record<string, (rowCount: number) => number[]>> = {
  ALL: (rowCount) => range(1, rowCount),
  LAST: (rowCount) => [rowCount],
  EVEN: (rowCount) => range(1, rowCount).filter((row) => row % 2 === 0),
  ODD: (rowCount) => range(1, rowCount).filter((row) => row % 2 === 1),
};

/** One or several numbers, or a range, with its copies: "3", "1-3(x2)". */
const readSegment = (segment: string, rowCount: number, text: string): Segment => {
  const [suffix = '', before, after] = /\(\s*(?:(\d+)\s*x|x\s*(\d+))\s*\)$/i.exec(segment) ?? [];
  const copies = Math.max(1, Number(before ?? after ?? 1));
  const parts = segment
    .slice(0, segment.length - suffix.length)
    .split('-')
    .map((part) => part.trim())
    .filter((part) => part !== '');
  const invalid = parts.find((part) => !/^\d+$/.test(part));
  if (invalid !== undefined) throw new Error(`Invalid row number "${invalid}" in row string "${text}"`);
  const numbers = parts.map(Number);
  if (numbers.length !== 2) return { rows: numbers.filter((row) => row >= 1 && row <= rowCount), copies };
  // Rows 45 to 50 of 40 are none, and not the last one.
  const [first, last] = numbers;
  return { rows: range(Math.max(1, first!), Math.min(last!, rowCount)), copies };
};

const groups = (
  numbers: readonly number[],
  continues: (number: number, previous: number) => boolean,
): number[][] => {
  const result: number[][] = [];
  for (const number of numbers) {
    const run = result.at(-1);
    if (run && continues(number, run.at(-1)!)) run.push(number);
    else result.push([number]);
  }
  return result;
};

const withCopies = (rows: string, copies: number): string => (copies > 1 ? `${rows}(x${copies})` : rows);
