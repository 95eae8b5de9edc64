import type { ReactNode } from 'react';
import type { GridRow } from './gridRows';

export interface GridColumn {
  readonly name: string;
  /** What stands above it, if that is more than its name. */
  readonly heading?: string;
  readonly width: number;
  /** Stays in sight while the others move sideways. Such columns come first. */
  readonly isPinned?: boolean;
  readonly align?: 'center' | 'end';
  readonly isTinted?: boolean;
  /** Draws a cell; without it the row's value stands there. */
  readonly cell?: (row: GridRow) => ReactNode;
}

export const ROW_HEIGHT = 32;
export const HEADER_HEIGHT = 34;

/** Where a column lies, in pixels from the left. */
export interface ColumnPlace {
  readonly start: number;
  readonly end: number;
  readonly isPinned: boolean;
}

export const widthOf = ({ start, end }: ColumnPlace): number => end - start;

/** The last column yields so far before the table scrolls sideways. */
const LEAST_LAST = 200;

/** The last column takes the room that the others leave. `widths` come before the columns' own. */
export const placesOf = (
  columns: readonly GridColumn[],
  widths: Readonly<Record<string, number>>,
  tableWidth: number,
): readonly ColumnPlace[] => {
  let end = 0;
  return columns.map(({ name, width, isPinned = false }, index) => {
    const start = end;
    const isLast = index === columns.length - 1;
    end += widths[name] ?? (isLast ? Math.min(width, LEAST_LAST) : width);
    if (isLast) end = Math.max(end, tableWidth);
    return { start, end, isPinned };
  });
};

/** What can be seen of a table. */
export interface View {
  readonly top: number;
  readonly left: number;
  readonly width: number;
  readonly height: number;
}

interface Range {
  readonly start: number;
  /** Behind the last one. */
  readonly end: number;
}

/** Drawn beyond the edges, so that a little scrolling shows no gap. */
const ROWS_BEYOND = 4;

export const mostRowsDrawn = ({ height }: View): number =>
  Math.ceil(Math.max(height - HEADER_HEIGHT, 0) / ROW_HEIGHT) + 1 + 2 * ROWS_BEYOND;

/**
 * The rows of a range in the order of the elements that draw them: what leaves at one end makes room for what comes at
 * the other, and no element moves in the page.
 */
export const rowsInSlots = ({ start, end }: Range, slots: number): number[] =>
  Array.from({ length: slots }, (_, slot) => start + ((((slot - start) % slots) + slots) % slots)).filter(
    (index) => index < end,
  );

/** The rows and columns to draw. */
export const drawnRange = (
  { top, left, width, height }: View,
  places: readonly ColumnPlace[],
  rowCount: number,
): { readonly rows: Range; readonly columns: Range } => {
  const first = Math.floor(top / ROW_HEIGHT) - ROWS_BEYOND;
  const behind = Math.ceil((top + height - HEADER_HEIGHT) / ROW_HEIGHT) + ROWS_BEYOND;
  const start = places.findIndex(({ end }) => end > left);
  const end = places.findIndex((place) => place.start >= left + width);
  return {
    rows: { start: Math.max(0, first), end: Math.max(0, Math.min(rowCount, behind)) },
    columns: { start: Math.max(0, start), end: end < 0 ? places.length : end },
  };
};
