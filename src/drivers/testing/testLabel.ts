import type { PrintJobRecord } from '../../model/records';
import { jobWithInk } from './jobs';
import type { Paper } from './readers/printedLabel';

// A picture that shows every mistake a printer's language allows: it has a dot in each corner, and looks different from
// each side.

type Size = readonly [width: number, height: number];

/** How the picture lies on the paper. */
export interface Place {
  readonly paper: Size;
  /** Its upper left corner. */
  readonly at: readonly [x: number, y: number];
}

/** What a printer makes of the picture. */
export interface Print {
  /** 2 for the second colour. */
  readonly ink?: number;
}

const isInk = (x: number, y: number, [width, height]: Size): boolean =>
  ((x === 0 || x === width - 1) && (y === 0 || y === height - 1)) || (x * x + 3 * x * y + 5 * y) % 29 === 1;

export const testLabel = (size: Size, values: Partial<PrintJobRecord> = {}): PrintJobRecord =>
  jobWithInk(size, (x, y) => isInk(x, y, size), values);

/** The dots that a printer got wrong, the first few of them. Dots beside the paper are no mistake. */
export const misprints = (
  printed: Paper,
  size: Size,
  { paper: [width, height], at: [left, top] }: Place,
  { ink = 1 }: Print = {},
): readonly string[] => {
  if (printed.width !== width || printed.height !== height)
    return [`${printed.width} x ${printed.height} dots of paper in place of ${width} x ${height}`];
  const inkAt = (x: number, y: number): number => {
    if (x < 0 || x >= size[0] || y < 0 || y >= size[1]) return 0;
    return isInk(x, y, size) ? ink : 0;
  };
  const mistakes: string[] = [];
  printed.dots.forEach((dot, at) => {
    const [x, y] = [(at % width) - left, Math.floor(at / width) - top];
    if (dot !== inkAt(x, y) && mistakes.length < 5) mistakes.push(`${dot} at ${x}, ${y} of the picture`);
  });
  return mistakes;
};
