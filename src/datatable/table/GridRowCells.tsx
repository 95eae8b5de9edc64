/*
 * Draws one table row, positioned by its index, with only the cells that are needed. `shown` picks
 * the column indices first, then `draw` makes a cell of each from `columns` and `places`, which
 * must run parallel. In the active cell the editor goes before the column's own `cell`, and that
 * before the plain value.
 */
import { memo, type ReactNode } from 'react';
import styles from './DataGrid.module.css';
import { type ColumnPlace, type GridColumn, ROW_HEIGHT, widthOf } from './gridLayout';
import type { GridRow } from './gridRows';

interface GridRowCellsProps {
  readonly row: GridRow;
  readonly index: number;
  readonly columns: readonly GridColumn[];
  readonly places: readonly ColumnPlace[];
  readonly from: number;
  readonly to: number;
  readonly className: string;
  readonly isSelected?: boolean;
  readonly activeColumn: number;
  readonly activeId: string;
  readonly editor: ReactNode;
}

/** A row of the table, with the cells that are in view. */
export const GridRowCells = memo((props: GridRowCellsProps) => {
  const { row, index, columns, places, from, to, activeColumn, activeId, editor } = props;
  const draw = (at: number) => {
    const { name, cell, align, isPinned, isTinted } = columns[at]!;
    const isActive = at === activeColumn;
    return (
      <td
        // Two columns can have one name.
        key={at}
        id={isActive ? activeId : undefined}
        aria-colindex={at + 1}
        className={styles.cell}
        data-column={at}
        data-align={align}
        data-pinned={isPinned || undefined}
        data-tinted={isTinted || undefined}
        data-active={isActive || undefined}
        style={{ width: widthOf(places[at]!), left: places[at]!.start }}
      >
        {isActive && editor ? editor : cell ? cell(row) : row.values[name]}
      </td>
    );
  };
  // `to` is exclusive. The edited cell stays even out of view, since dropping it would unmount the
  // editor in the middle of an edit. With column 0 pinned, a range from 3 to 6 and an editor in
  // column 9, this gives 0, 3, 4, 5, 9.
  const shown = columns.flatMap(({ isPinned }, at) =>
    isPinned || (at >= from && at < to) || (at === activeColumn && editor) ? [at] : [],
  );
  // ARIA counts rows from 1 and the head is row 1, so index 0 becomes 2.
  return (
    <tr
      aria-rowindex={index + 2}
      aria-selected={props.isSelected}
      data-row={index}
      data-edited={editor ? true : undefined}
      className={`${styles.row} ${props.className}`}
      style={{ top: index * ROW_HEIGHT }}
    >
      {shown.map(draw)}
    </tr>
  );
});
