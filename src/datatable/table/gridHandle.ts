import { type ColumnPlace, HEADER_HEIGHT, ROW_HEIGHT } from './gridLayout';

/** What others do with a table as a whole. */
export interface GridHandle {
  focus(): void;
  /** Brings a row into view, into the middle when it wasn't. */
  showRow(index: number): void;
  /** The row at a height of the window, or the one nearest to it. */
  rowAt(clientY: number): number;
  /** Scrolls on while the pointer is at the upper or lower edge, or beyond; false when there is nothing to do. */
  scrollAtEdge(clientY: number): boolean;
}

export const gridHandle = (grid: HTMLElement, rowCount: number): GridHandle => ({
  focus: () => grid.focus({ preventScroll: true }),
  showRow: (index) => {
    const room = grid.clientHeight - HEADER_HEIGHT;
    const top = index * ROW_HEIGHT;
    const isInView = top >= grid.scrollTop && top + ROW_HEIGHT <= grid.scrollTop + room;
    if (!isInView) grid.scrollTop = top - (room - ROW_HEIGHT) / 2;
  },
  rowAt: (clientY) => {
    const { top } = grid.getBoundingClientRect();
    const index = Math.floor((clientY - top - HEADER_HEIGHT + grid.scrollTop) / ROW_HEIGHT);
    return Math.min(Math.max(index, 0), rowCount - 1);
  },
  scrollAtEdge: (clientY) => {
    const { top, bottom } = grid.getBoundingClientRect();
    const above = Math.min(clientY - top - HEADER_HEIGHT, 0);
    const below = Math.max(clientY - bottom + ROW_HEIGHT / 2, 0);
    const before = grid.scrollTop;
    grid.scrollTop += (above + below) / 2;
    return grid.scrollTop !== before;
  },
});

/** Brings a cell into view, and scrolls no further than that takes. */
export const scrollToCell = (
  grid: HTMLElement,
  row: number,
  { start, end, isPinned }: ColumnPlace,
  places: readonly ColumnPlace[],
): void => {
  const top = row * ROW_HEIGHT;
  const bottom = top + ROW_HEIGHT + HEADER_HEIGHT - grid.clientHeight;
  grid.scrollTop = Math.max(Math.min(grid.scrollTop, top), bottom);
  if (isPinned) return;
  const pinned = places.findLast((place) => place.isPinned)?.end ?? 0;
  grid.scrollLeft = Math.min(Math.max(grid.scrollLeft, end - grid.clientWidth), start - pinned);
};
