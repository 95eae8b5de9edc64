/*
 * Draws the head row of the table and turns pointer and key input on it into calls of the
 * callbacks in its props. Dragging an edge reports a new width at each pointer movement, while
 * dragging a cell only marks the target in `move` and reports the new order once, on release. Both
 * drags run through `followPointer`, so they go on outside the row. Widths and order belong to the
 * parent and come back as `columns` and `places`, which share their indices.
 */
import {
  type KeyboardEvent,
  memo,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useRef,
  useState,
} from 'react';
import styles from './DataGrid.module.css';
import { followPointer } from './followPointer';
import { type ColumnPlace, type GridColumn, widthOf } from './gridLayout';

interface GridHeadProps {
  readonly columns: readonly GridColumn[];
  readonly places: readonly ColumnPlace[];
  readonly renderHeader: (column: string) => ReactNode;
  readonly onResize: (name: string, width: number) => void;
  readonly onMoveColumn?: (from: number, to: number) => void;
  /** The arrow key down leads from a column's buttons to its cells. */
  readonly onLeave: (column: number) => void;
}

/** The names of the columns. An edge is dragged to change a width, a name to move a column. */
export const GridHead = memo((props: GridHeadProps) => {
  const { columns, places, renderHeader, onResize, onMoveColumn, onLeave } = props;
  const row = useRef<HTMLTableRowElement>(null);
  const [move, setMove] = useState<{ from: number; to: number } | null>(null);
  useOneTabStop(row);

  // The last cell whose left edge is at or before the pointer, but never a pinned one. With left
  // edges 0, 75 and 200 and the first column pinned, x = 210 gives 2, and x = 30 gives 0, which is
  // raised to 1.
  const columnAt = (clientX: number): number => {
    const cells = [...row.current!.children].map((cell) => cell.getBoundingClientRect());
    const at = cells.findLastIndex(({ left }) => clientX >= left);
    return Math.max(at, places.filter(({ isPinned }) => isPinned).length);
  };
  const startMove = (from: number, event: PointerEvent<HTMLElement>) => {
    if (!onMoveColumn || event.button !== 0 || places[from]!.isPinned) return;
    const begun = event.clientX;
    // Kept beside the state because `onEnd` belongs to the render in which the drag began and
    // would not see a later `move`.
    let to = from;
    followPointer({
      onMove: ({ clientX }) => {
        if (Math.abs(clientX - begun) > DRAG_BEGINS && to === from) setMove({ from, to });
        // Small movements leave a press on a header button a plain click: pressed at 100, 105 does
        // nothing and 106 starts the drag. Once `to` differs, the threshold no longer counts, so
        // the column can be dragged back to its place.
        if (Math.abs(clientX - begun) <= DRAG_BEGINS && to === from) return;
        to = columnAt(clientX);
        setMove({ from, to });
      },
      onEnd: () => {
        setMove(null);
        if (to !== from) onMoveColumn(from, to);
      },
    });
  };
  const startResize = (index: number, event: PointerEvent<HTMLElement>) => {
    // Otherwise the press would reach the cell's own handler and start moving the column as well.
    event.stopPropagation();
    event.preventDefault();
    // The x at which the column would have no width. An edge pressed at 300 on a column 120 wide
    // gives 180, so the pointer at 330 means 150, and at 200 the resulting 20 is raised to 40. The
    // drawn width counts here, as the last column can be wider than its own `width`.
    const begun = event.clientX - widthOf(places[index]!);
    followPointer({
      onMove: ({ clientX }) => onResize(columns[index]!.name, Math.max(clientX - begun, LEAST_WIDTH)),
    });
  };

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const cell = (event.target as Element).closest('th');
    if (!cell) return;
    const column = [...row.current!.children].indexOf(cell);
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    if (event.key === 'ArrowDown') onLeave(column);
    else if (step && event.altKey && onMoveColumn) {
      const to = column + step;
      // Beyond either end `places[to]` is undefined, so the outermost columns stay where they are.
      if (!places[column]!.isPinned && places[to] && !places[to].isPinned) onMoveColumn(column, to);
    } else if (step) {
      const buttons = buttonsOf(row.current!);
      // Steps through the buttons of the whole row, not just of one cell; at the ends there is no
      // element and the focus stays.
      buttons[buttons.indexOf(event.target as HTMLElement) + step]?.focus();
    } else return;
    // Reached only by the keys handled above; the others have returned and keep their usual
    // effect.
    event.preventDefault();
  };

  return (
    <tr ref={row} aria-rowindex={1} className={styles.headRow} onKeyDown={onKeyDown}>
      {columns.map(({ name, align, isPinned, isTinted }, index) => (
        <th
          key={`${index} ${name}`}
          aria-colindex={index + 1}
          className={styles.headCell}
          data-align={align}
          data-pinned={isPinned || undefined}
          data-tinted={isTinted || undefined}
          data-moving={move?.from === index || undefined}
          data-target={move && move.from !== index && move.to === index ? sideOf(move) : undefined}
          style={{ width: widthOf(places[index]!), left: isPinned ? places[index]!.start : undefined }}
          onPointerDown={(event) => startMove(index, event)}
        >
          {renderHeader(name)}
          {!isPinned && <span className={styles.edge} onPointerDown={(event) => startResize(index, event)} />}
        </th>
      ))}
    </tr>
  );
});

const DRAG_BEGINS = 5;
const LEAST_WIDTH = 40;

/**
 * The edge of the target that is marked: a move from 1 to 3 marks the end of column 3, one from 3
 * to 1 the start of column 1.
 */
const sideOf = ({ from, to }: { from: number; to: number }) => (to > from ? 'end' : 'start');

const buttonsOf = (row: HTMLElement): HTMLElement[] => [
  ...row.querySelectorAll<HTMLElement>('button, input'),
];

/** All buttons of the head are one stop of the Tab key; the arrows move among them. */
const useOneTabStop = (row: { readonly current: HTMLElement | null }): void => {
  const last = useRef<HTMLElement | null>(null);
  const mark = () => {
    const buttons = buttonsOf(row.current!);
    // When the remembered button is gone from the row, the first one takes over, so that Tab can
    // still enter the head.
    const stop = buttons.find((button) => button === last.current) ?? buttons[0];
    for (const button of buttons) button.tabIndex = button === stop ? 0 : -1;
  };
  // Without dependencies, so it runs after every render of the head and also reaches buttons that
  // have just appeared.
  useEffect(mark);
  useEffect(() => {
    const element = row.current!;
    const onFocus = ({ target }: FocusEvent) => {
      last.current = target as HTMLElement;
      mark();
    };
    // `focusin` bubbles, unlike `focus`, so one listener on the row hears of all its buttons.
    element.addEventListener('focusin', onFocus);
    return () => element.removeEventListener('focusin', onFocus);
  });
};
