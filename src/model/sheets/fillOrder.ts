/** The order in which labels fill a page. Designs hold these texts. */
export const Direction = {
  LeftToRight: 'L_TO_R',
  RightToLeft: 'R_TO_L',
  RowsLtrBtt: 'ROWS_LTR_BTT',
  RowsRtlBtt: 'ROWS_RTL_BTT',
  TopToBottom: 'T_TO_B',
  BottomToTop: 'B_TO_T',
  ColsTtbRtl: 'COLS_TTB_RTL',
  ColsBttRtl: 'COLS_BTT_RTL',
} as const;
export type Direction = (typeof Direction)[keyof typeof Direction];

export interface FillOrderParts {
  /** "rows" fills one row after another, "columns" one column after another. */
  readonly axis: 'rows' | 'columns';
  readonly hStart: 'left' | 'right';
  readonly vStart: 'top' | 'bottom';
}

/** Where a page begins to fill, such as "top-left". */
export type StartCorner = `${FillOrderParts['vStart']}-${FillOrderParts['hStart']}`;

export const DIRECTION_TO_PARTS: Readonly<Record<Direction, FillOrderParts>> = {
  L_TO_R: { axis: 'rows', hStart: 'left', vStart: 'top' },
  R_TO_L: { axis: 'rows', hStart: 'right', vStart: 'top' },
  ROWS_LTR_BTT: { axis: 'rows', hStart: 'left', vStart: 'bottom' },
  ROWS_RTL_BTT: { axis: 'rows', hStart: 'right', vStart: 'bottom' },
  T_TO_B: { axis: 'columns', hStart: 'left', vStart: 'top' },
  B_TO_T: { axis: 'columns', hStart: 'left', vStart: 'bottom' },
  COLS_TTB_RTL: { axis: 'columns', hStart: 'right', vStart: 'top' },
  COLS_BTT_RTL: { axis: 'columns', hStart: 'right', vStart: 'bottom' },
};

/** Texts outside the table fill like "L_TO_R". */
export const parseFillOrder = (order: unknown): FillOrderParts =>
  typeof order === 'string' && Object.hasOwn(DIRECTION_TO_PARTS, order)
    ? DIRECTION_TO_PARTS[order as Direction]
    : DIRECTION_TO_PARTS.L_TO_R;

export const composeFillOrder = (
  axis: FillOrderParts['axis'],
  hStart: FillOrderParts['hStart'],
  vStart: FillOrderParts['vStart'],
): Direction =>
  Object.values(Direction).find((order) => {
    const parts = DIRECTION_TO_PARTS[order];
    return parts.axis === axis && parts.hStart === hStart && parts.vStart === vStart;
  }) ?? Direction.LeftToRight;

export const parseStartCorner = (order: unknown): StartCorner => {
  const { vStart, hStart } = parseFillOrder(order);
  return `${vStart}-${hStart}`;
};

export const composeFillOrderFromCorner = (corner: StartCorner, axis: FillOrderParts['axis']): Direction => {
  const [vStart, hStart] = corner.split('-') as [FillOrderParts['vStart'], FillOrderParts['hStart']];
  return composeFillOrder(axis, hStart, vStart);
};

/**
 * The place of the offset-th label. The column counts in fill order: column 0 of a right-hand start is the
 * rightmost one.
 */
export const gridCoordForOffset = (
  offset: number,
  rows: number,
  columns: number,
  order: unknown,
): { column: number; row: number } => {
  const { axis, vStart } = parseFillOrder(order);
  const column = axis === 'columns' ? Math.floor(offset / rows) : offset % columns;
  const row = axis === 'columns' ? offset % rows : Math.floor(offset / columns);
  return { column, row: vStart === 'bottom' ? rows - 1 - row : row };
};
