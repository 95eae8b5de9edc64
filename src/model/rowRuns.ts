/** Labels of rows that follow one another: the first and the last one, from 1, and how many labels each has. */
export type RowRun = readonly [first: number, last: number, labels: number];

/** What is kept of a print, to know after its sudden end which labels are left. */
export interface PlannedPrint {
  readonly labels: number;
  /** Empty where the labels are of no rows, or of too many kinds. */
  readonly rows: readonly RowRun[];
}

const MOST_RUNS = 500;

export const plannedPrint = (
  plan: readonly { readonly row: number | null; readonly labels: number }[],
): PlannedPrint => {
  const ofRow: { row: number; labels: number }[] = [];
  for (const { row, labels } of plan) {
    const last = ofRow.at(-1);
    if (last && last.row === row) last.labels += labels;
    else ofRow.push({ row: row ?? 0, labels });
  }
  const runs: [number, number, number][] = [];
  for (const { row, labels } of ofRow) {
    const run = runs.at(-1);
    if (run && run[1] + 1 === row && run[2] === labels) run[1] = row;
    else runs.push([row, row, labels]);
  }
  const isKnown = ofRow.every(({ row }) => row > 0) && runs.length <= MOST_RUNS;
  return { labels: plan.reduce((sum, { labels }) => sum + labels, 0), rows: isKnown ? runs : [] };
};

const MOST_TOLD = 10;

/** The rows whose labels come after so many, as they are typed to print them. */
export const rowsAfter = (count: number, rows: readonly RowRun[]): string => {
  let passed = count;
  const texts: string[] = [];
  for (const [first, last, labels] of rows) {
    const next = first + Math.floor(passed / labels);
    passed = Math.max(0, passed - (last - first + 1) * labels);
    if (next <= last) {
      texts.push(next === last ? String(last) : `${next}-${last}`);
      passed = 0;
    }
  }
  return texts.length > MOST_TOLD ? `${texts.slice(0, MOST_TOLD).join(', ')} ...` : texts.join(', ');
};
