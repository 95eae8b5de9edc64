import { PLAIN } from '../lib/readNumber';
import type { List } from './columnNumbers';
import { isComplexRowString, parseRowStringIntoRows } from './rowText';

/**
 * The rows that somebody has chosen to print: row number (from 1) to number of copies, in the order in which the
 * rows joined. Never changed in place.
 */
export type RowQueue = ReadonlyMap<number, number>;

/** Row numbers of which only is asked whether they belong to it. */
export type RowSet = Pick<ReadonlySet<number>, 'has'>;

export const emptyQueue: RowQueue = new Map();

/** Each queued row once or as often as it says; a count of 0 takes the row out. */
const withCount = (queue: RowQueue, row: number, count: number): RowQueue => {
  const next = new Map(queue);
  if (count > 0) next.set(row, count);
  else next.delete(row);
  return next;
};

/** A click on a row. One that prints several times stays: its copies are not thrown away by a slip. */
export const toggleRow = (queue: RowQueue, row: number): RowQueue => {
  const count = queue.get(row) ?? 0;
  return count > 1 ? queue : withCount(queue, row, 1 - count);
};

export const addCopy = (queue: RowQueue, row: number): RowQueue =>
  withCount(queue, row, (queue.get(row) ?? 0) + 1);

export const removeCopy = (queue: RowQueue, row: number): RowQueue =>
  withCount(queue, row, (queue.get(row) ?? 0) - 1);

export const addRows = (queue: RowQueue, rows: Iterable<number>): RowQueue => {
  const next = new Map(queue);
  for (const row of rows) if (!next.has(row)) next.set(row, 1);
  return next;
};

export const removeRows = (queue: RowQueue, rows: Iterable<number>): RowQueue => {
  const next = new Map(queue);
  for (const row of rows) next.delete(row);
  return next;
};

/** Leaves only rows that are shown: what "Clear Hidden" does. */
export const keepRows = (queue: RowQueue, shown: RowSet): RowQueue =>
  new Map([...queue].filter(([row]) => shown.has(row)));

/**
 * The queue after dragging over rows, from what it was when the drag began. Queued rows of the range leave, the
 * others join; with `isAdditive` none leaves.
 */
export const commitRange = (baseline: RowQueue, range: readonly number[], isAdditive: boolean): RowQueue => {
  const next = new Map(baseline);
  for (const row of range) {
    if (!baseline.has(row)) next.set(row, 1);
    else if (!isAdditive) next.delete(row);
  }
  return next;
};

/** The queue after a row was moved in the table. Rows that the table hides keep their places. */
export const reorderRows = (queue: RowQueue, shown: readonly number[]): RowQueue => {
  const moved = shown.filter((row) => queue.has(row));
  const isMoved = new Set(moved);
  let next = 0;
  return new Map(
    [...queue.keys()].map((row) => {
      const taken = isMoved.has(row) ? moved[next++]! : row;
      return [taken, queue.get(taken)!];
    }),
  );
};

export interface QueueSummary {
  /** Labels that the queue prints, before the design's copies and sets. */
  readonly totalCopies: number;
  readonly uniqueRows: number;
  /** Queued rows that the table doesn't show. */
  readonly hiddenCount: number;
}

/** Without a table, none of the rows counts as hidden. */
export const queueSummary = (queue: RowQueue, shown: RowSet | null): QueueSummary => {
  let totalCopies = 0;
  let hiddenCount = 0;
  for (const [row, count] of queue) {
    totalCopies += count;
    if (shown && !shown.has(row)) hiddenCount++;
  }
  return { totalCopies, uniqueRows: queue.size, hiddenCount };
};

/** The queue as the design keeps it: "1-3, 7(x2)". Null for an empty one, which stands for the current row. */
export const rowStringForQueue = (queue: RowQueue, rowCount: number): string | null => {
  if (queue.size === 0) return null;
  const runs: { first: number; last: number; count: number }[] = [];
  for (const [row, count] of queue) {
    const run = runs.at(-1);
    if (run && count === 1 && run.count === 1 && row === run.last + 1) run.last = row;
    else runs.push({ first: row, last: row, count });
  }
  const [only] = runs;
  if (runs.length === 1 && only!.first === 1 && only!.last === rowCount && only!.count === 1) return 'ALL';
  return runs
    .map(({ first, last, count }) => {
      if (count > 1) return `${first}(x${count})`;
      return first === last ? String(first) : `${first}-${last}`;
    })
    .join(', ');
};

/** The rows that a text selects; none when it can't be read. A row stands where it is first named. */
export const queueForRowString = (text: string | null | undefined, list: List, locale = PLAIN): RowQueue => {
  const queue = new Map<number, number>();
  try {
    for (const index of parseRowStringIntoRows(text, list, locale) ?? [])
      queue.set(index + 1, (queue.get(index + 1) ?? 0) + 1);
  } catch {
    return emptyQueue;
  }
  return queue;
};

/** Whether a text means the same on another sheet of the workbook: row numbers don't. */
export const isRowStringForAnySheet = (text: string): boolean =>
  ['ALL', 'LAST', 'EVEN', 'ODD'].includes(text.trim().toUpperCase()) || isComplexRowString(text);
