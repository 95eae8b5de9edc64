import type { Values } from '../lib/values';
import { MAX_LABELS } from '../variables/rowText';
import type { PlaceInPrint } from './counters';

// Which labels a print renders, in which order, and what the system counters say on each.

/** What was asked for can't be printed. The text tells the user why. */
export class NotPrintable extends Error {}

/** A barcode scanned into "Copies" is no number of copies, and would fill the memory. */
class TooManyLabels extends NotPrintable {
  constructor(count: number) {
    const texts = [count, MAX_LABELS].map((number) => number.toLocaleString('en'));
    super(`This would print ${texts[0]} labels. At most ${texts[1]} print at once.`);
  }
}

/** Stands for the data as the window shows it, in place of a data row's index. */
export const SHOWN_ROW = -1;

export interface PlannedLabel extends Pick<PlaceInPrint, 'copy' | 'copies' | 'set'> {
  /** Index of the data row, or of the given values. */
  readonly source: number;
  /** How many copies the printer makes of the rendered label. */
  readonly jobCopies: number;
}

/** One label of a print, with all that tells it from the others. */
export interface LabelOfPrint extends PlannedLabel, PlaceInPrint {
  /** By column those of its row, or by variable those that a program gives. */
  readonly data: Values;
  /** Of these, what takes the place of the design's own values. */
  readonly given: Values;
  /** Why it can't print. */
  readonly refusal?: NotPrintable;
}

export interface RowsToPrint {
  readonly rows: readonly number[];
  readonly sets: number;
  readonly copiesOf: (row: number) => number;
  /** Prints all rows once, then all again for the next copy; every row then has as many copies. */
  readonly isCollated: boolean;
  /** Each copy looks different, as it does with a counter on it. */
  readonly rendersEachCopy: boolean;
}

/** The whole selection is printed once for each set. */
export const planRows = ({ rows, sets, copiesOf, ...how }: RowsToPrint): PlannedLabel[] => {
  const labels = rows
    .map((source) => ({ source, copies: copiesOf(source) }))
    .filter(({ copies }) => copies > 0);
  checkCount(labels.reduce((sum, { copies }) => sum + copies, 0) * sets);
  const rendered = (label: Source, copy: number) => ({ ...label, copy, jobCopies: 1 });
  let list: Omit<PlannedLabel, 'set'>[];
  if (how.isCollated) {
    list = counted(labels[0]?.copies ?? 0).flatMap((copy) => labels.map((label) => rendered(label, copy)));
  } else if (how.rendersEachCopy) {
    list = labels.flatMap((label) => counted(label.copies).map((copy) => rendered(label, copy)));
  } else {
    list = labels.map((label) => ({ ...label, copy: 1, jobCopies: label.copies }));
  }
  return counted(sets).flatMap((set) => list.map((label) => ({ ...label, set })));
};

export interface ValuesToPrint {
  /** How many maps of values there are. */
  readonly count: number;
  readonly copiesOf: (source: number) => number;
  readonly sets: number;
  readonly rendersEachCopy: boolean;
}

/** All sets of one map are printed before the next map. */
export const planValues = ({ count, copiesOf, sets, rendersEachCopy }: ValuesToPrint): PlannedLabel[] => {
  checkCount(count * sets);
  const labels = counted(count).map((number) => ({ source: number - 1, copies: copiesOf(number - 1) }));
  checkCount(labels.reduce((sum, { copies }) => sum + copies, 0) * sets);
  return labels.flatMap(({ source, copies }) => {
    const jobCopies = rendersEachCopy ? 1 : copies;
    const rendered = copies > 0 ? counted(copies / jobCopies) : [];
    return counted(sets).flatMap((set) => rendered.map((copy) => ({ source, copy, copies, set, jobCopies })));
  });
};

/** What is left when so many labels have come out. */
export const labelsAfter = (count: number, plan: readonly PlannedLabel[]): PlannedLabel[] => {
  let passed = count;
  return plan.flatMap((label) => {
    const out = Math.min(passed, label.jobCopies);
    passed -= out;
    return out < label.jobCopies ? { ...label, jobCopies: label.jobCopies - out } : [];
  });
};

const checkCount = (count: number): void => {
  if (count > MAX_LABELS) throw new TooManyLabels(count);
};

type Source = Pick<PlannedLabel, 'source' | 'copies'>;

/** 1, 2, 3 and so on up to the number. */
const counted = (to: number): number[] => Array.from({ length: to }, (_, i) => i + 1);
