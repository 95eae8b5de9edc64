import {
  type ClipboardEvent,
  type KeyboardEvent,
  memo,
  type PointerEvent,
  type ReactNode,
  type Ref,
  useCallback,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import styles from './DataGrid.module.css';
import { GridHead } from './GridHead';
import {
  type ColumnPlace,
  drawnRange,
  type GridColumn,
  HEADER_HEIGHT,
  mostRowsDrawn,
  placesOf,
  ROW_HEIGHT,
  rowsInSlots,
  widthOf,
} from './gridLayout';
import type { GridRow } from './gridRows';

/** A cell by its place among the shown rows and columns. */
export interface CellPlace {
  readonly row: number;
  readonly column: number;
}

export interface GridHandle {
  readonly element: HTMLElement;
  focus(): void;
  /** Brings a row into view, into the middle when it wasn't. */
  showRow(index: number): void;
  /** The row at a height of the window, or the one nearest to it. */
  rowAt(clientY: number): number;
  /** Scrolls on while the pointer is at the upper or lower edge, or beyond; false when there is nothing to do. */
  scrollAtEdge(clientY: number): boolean;
}

interface DataGridProps {
  readonly ref?: Ref<GridHandle>;
  readonly label: string;
  readonly columns: readonly GridColumn[];
  /** What stands above a column. */
  readonly renderHeader: (column: string) => ReactNode;
  /** In the order in which they are shown. */
  readonly rows: readonly GridRow[];
  readonly active: CellPlace;
  readonly onActivate: (place: CellPlace) => void;
  /** Stands in the active cell in place of its value. */
  readonly editor?: ReactNode;
  readonly rowClass?: (row: GridRow, index: number) => string;
  readonly isSelected?: (row: GridRow, index: number) => boolean;
  /** Keys that don't move the active cell. */
  readonly onKeyDown?: (event: KeyboardEvent<HTMLElement>) => void;
  readonly onCellPointerDown?: (place: CellPlace, event: PointerEvent<HTMLElement>) => void;
  readonly onCellClick?: (place: CellPlace, event: React.MouseEvent<HTMLElement>) => void;
  readonly onCellDoubleClick?: (place: CellPlace) => void;
  /** Given where the menu belongs in the window. */
  readonly onCellContextMenu?: (place: CellPlace, at: { readonly x: number; readonly y: number }) => void;
  /** Columns can be moved; their places count from 0. */
  readonly onMoveColumn?: (from: number, to: number) => void;
  readonly onCopy?: (event: ClipboardEvent<HTMLElement>) => void;
  readonly onPaste?: (event: ClipboardEvent<HTMLElement>) => void;
  /** Covers the rows. */
  readonly children?: ReactNode;
}

/** A table of any length: only what is in view is drawn. The arrow keys move its active cell. */
export const DataGrid = (props: DataGridProps) => {
  const { columns, rows, active, onActivate, editor } = props;
  const grid = useRef<HTMLTableElement>(null);
  const activeId = useId();
  const [view, setView] = useState({ top: 0, left: 0, width: 0, height: 0 });
  /** Those that the user has drawn. */
  const [widths, setWidths] = useState<Readonly<Record<string, number>>>({});
  const places = useMemo(() => placesOf(columns, widths, view.width), [columns, widths, view.width]);
  const range = drawnRange(view, places, rows.length);
  const width = places.at(-1)?.end ?? 0;

  useLayoutEffect(() => {
    const element = grid.current!;
    const look = () => {
      const { scrollTop: top, scrollLeft: left, clientWidth: width, clientHeight: height } = element;
      setView((view) => {
        const isSame =
          view.top === top && view.left === left && view.width === width && view.height === height;
        return isSame ? view : { top, left, width, height };
      });
    };
    look();
    const resized = new ResizeObserver(look);
    resized.observe(element);
    // Before the next picture: rows that come into view are never missing.
    const onScroll = () => flushSync(look);
    element.addEventListener('scroll', onScroll, { passive: true });
    return () => {
      resized.disconnect();
      element.removeEventListener('scroll', onScroll);
    };
  }, []);

  const handle: GridHandle = {
    get element() {
      return grid.current!;
    },
    focus: () => grid.current!.focus({ preventScroll: true }),
    showRow: (index) => {
      const { scrollTop, clientHeight } = grid.current!;
      const room = clientHeight - HEADER_HEIGHT;
      const top = index * ROW_HEIGHT;
      if (top < scrollTop || top + ROW_HEIGHT > scrollTop + room)
        grid.current!.scrollTop = top - room / 2 + ROW_HEIGHT / 2;
    },
    rowAt: (clientY) => {
      const { top } = grid.current!.getBoundingClientRect();
      const index = Math.floor((clientY - top - HEADER_HEIGHT + grid.current!.scrollTop) / ROW_HEIGHT);
      return Math.min(Math.max(index, 0), rows.length - 1);
    },
    scrollAtEdge: (clientY) => {
      const { top, bottom } = grid.current!.getBoundingClientRect();
      const beyond =
        Math.min(clientY - top - HEADER_HEIGHT, 0) || Math.max(clientY - bottom + ROW_HEIGHT / 2, 0);
      const before = grid.current!.scrollTop;
      grid.current!.scrollTop += beyond / 2;
      return grid.current!.scrollTop !== before;
    },
  };
  useImperativeHandle(props.ref, () => handle);

  const activate = (place: CellPlace) => {
    const row = Math.min(Math.max(place.row, 0), rows.length - 1);
    const column = Math.min(Math.max(place.column, 0), columns.length - 1);
    onActivate({ row, column });
    scrollTo(grid.current!, row, places[column]!, places);
  };

  const resize = useCallback(
    (name: string, width: number) => setWidths((widths) => ({ ...widths, [name]: width })),
    [],
  );
  const enter = useRef((_column: number) => {});
  enter.current = (column) => {
    activate({ row: active.row, column });
    handle.focus();
  };
  const enterFromHead = useCallback((column: number) => enter.current(column), []);

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    if (event.target !== event.currentTarget) return;
    const page = Math.max(1, Math.floor((view.height - HEADER_HEIGHT) / ROW_HEIGHT) - 1);
    if (event.key === 'ArrowUp' && active.row === 0) {
      const [button] = event.currentTarget.querySelectorAll<HTMLElement>(
        `th[aria-colindex="${active.column + 1}"] :is(button, input)`,
      );
      event.preventDefault();
      return button?.focus();
    }
    const place = nextPlace(event, active, {
      page,
      last: { row: rows.length - 1, column: columns.length - 1 },
    });
    if (!place) return props.onKeyDown?.(event);
    event.preventDefault();
    activate(place);
  };

  /** What happened to which cell. */
  const placeOf = ({ target }: { readonly target: EventTarget }): CellPlace | null => {
    const cell = (target as Element).closest<HTMLElement>('[data-column]');
    const row = cell?.closest<HTMLElement>('[data-row]');
    return row ? { row: Number(row.dataset.row), column: Number(cell!.dataset.column) } : null;
  };
  const on =
    <Event extends React.SyntheticEvent>(act?: (place: CellPlace, event: Event) => void) =>
    (event: Event) => {
      const place = placeOf(event);
      if (place) act?.(place, event);
    };

  /** The menu key asks for the active cell. */
  const onContextMenu = (event: React.MouseEvent<HTMLElement>) => {
    const place = placeOf(event);
    if (place) return props.onCellContextMenu?.(place, { x: event.clientX, y: event.clientY });
    const cell = event.target === event.currentTarget && document.getElementById(activeId);
    if (!cell) return;
    const { left: x, bottom: y } = cell.getBoundingClientRect();
    props.onCellContextMenu?.(active, { x, y });
  };

  const drawn = rowsInSlots(range.rows, mostRowsDrawn(view));
  // What is being typed stays there when it is scrolled away.
  const isFarAway = active.row < range.rows.start || active.row >= range.rows.end;
  if (editor && isFarAway) drawn.push(active.row);

  return (
    <div className={styles.frame}>
      <table
        ref={grid}
        // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: a table whose cells are moved in
        role="grid"
        tabIndex={0}
        aria-label={props.label}
        aria-rowcount={rows.length + 1}
        aria-colcount={columns.length}
        aria-activedescendant={isFarAway || rows.length === 0 ? undefined : activeId}
        className={styles.grid}
        onKeyDown={onKeyDown}
        data-autofocus
        data-clipboard
        onCopy={ownClipboard(props.onCopy)}
        onPaste={ownClipboard(props.onPaste)}
        onMouseDown={keepFocus}
        onPointerDown={on((place, event) => {
          if (event.button === 0) onActivate(place);
          props.onCellPointerDown?.(place, event);
        })}
        onClick={on(props.onCellClick)}
        onDoubleClick={on(props.onCellDoubleClick)}
        onContextMenu={onContextMenu}
      >
        <thead className={styles.head} style={{ width }}>
          <GridHead
            columns={columns}
            places={places}
            renderHeader={props.renderHeader}
            onResize={resize}
            onMoveColumn={props.onMoveColumn}
            onLeave={enterFromHead}
          />
        </thead>
        <tbody className={styles.body} style={{ width, height: rows.length * ROW_HEIGHT }}>
          {drawn.map((index) => {
            const row = rows[index];
            if (!row) return null;
            const isActive = index === active.row;
            const isEdited = isActive && Boolean(editor);
            return (
              <Row
                // Rows that leave make room for those that come. The one being edited keeps its own place.
                key={isEdited ? 'edited' : index % mostRowsDrawn(view)}
                row={row}
                index={index}
                columns={columns}
                places={places}
                from={range.columns.start}
                to={range.columns.end}
                className={props.rowClass?.(row, index) ?? ''}
                isSelected={props.isSelected?.(row, index)}
                activeColumn={isActive ? active.column : -1}
                activeId={activeId}
                editor={isEdited ? editor : null}
              />
            );
          })}
        </tbody>
      </table>
      {props.children}
    </div>
  );
};

interface RowProps {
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

const Row = memo((props: RowProps) => {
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
  const shown = columns.flatMap(({ isPinned }, at) =>
    isPinned || (at >= from && at < to) || (at === activeColumn && editor) ? [at] : [],
  );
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

/** In a text field, copying and pasting mean its text. */
const ownClipboard =
  (act?: (event: ClipboardEvent<HTMLElement>) => void) =>
  (event: ClipboardEvent<HTMLElement>): void => {
    if (event.target === event.currentTarget) act?.(event);
  };

/** What is pressed in a cell acts, but the grid keeps the focus and with it the keys. */
const keepFocus = (event: React.MouseEvent<HTMLElement>): void => {
  const target = event.target as Element;
  if (!target.closest('[data-column]') || target.matches('textarea, input:not([type=checkbox])')) return;
  event.preventDefault();
  event.currentTarget.focus({ preventScroll: true });
};

const nextPlace = (
  { key, ctrlKey, metaKey, altKey }: KeyboardEvent,
  { row, column }: CellPlace,
  { page, last }: { readonly page: number; readonly last: CellPlace },
): CellPlace | null => {
  if (altKey) return null;
  const isFar = ctrlKey || metaKey;
  switch (key) {
    case 'ArrowUp':
      return { row: isFar ? 0 : row - 1, column };
    case 'ArrowDown':
      return { row: isFar ? last.row : row + 1, column };
    case 'ArrowLeft':
      return { row, column: isFar ? 0 : column - 1 };
    case 'ArrowRight':
      return { row, column: isFar ? last.column : column + 1 };
    case 'PageUp':
      return { row: row - page, column };
    case 'PageDown':
      return { row: row + page, column };
    case 'Home':
      return { row: isFar ? 0 : row, column: 0 };
    case 'End':
      return { row: isFar ? last.row : row, column: last.column };
    default:
      return null;
  }
};

/** Scrolls no further than it must. */
const scrollTo = (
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
