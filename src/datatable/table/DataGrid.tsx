import {
  type ClipboardEvent,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  type Ref,
  useCallback,
  useId,
  useImperativeHandle,
  useMemo,
  useRef,
  useState,
} from 'react';
import styles from './DataGrid.module.css';
import { GridHead } from './GridHead';
import { GridRowCells } from './GridRowCells';
import { type GridHandle, gridHandle, scrollToCell } from './gridHandle';
import { type CellPlace, nextPlace } from './gridKeys';
import {
  drawnRange,
  type GridColumn,
  HEADER_HEIGHT,
  mostRowsDrawn,
  placesOf,
  ROW_HEIGHT,
  rowsInSlots,
} from './gridLayout';
import type { GridRow } from './gridRows';
import { useGridView } from './useGridView';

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
  const view = useGridView(grid);
  /** Those that the user has drawn. */
  const [widths, setWidths] = useState<Readonly<Record<string, number>>>({});
  const places = useMemo(() => placesOf(columns, widths, view.width), [columns, widths, view.width]);
  const range = drawnRange(view, places, rows.length);
  const width = places.at(-1)?.end ?? 0;

  useImperativeHandle(props.ref, () => gridHandle(grid.current!, rows.length), [rows.length]);

  const activate = (place: CellPlace) => {
    const row = Math.min(Math.max(place.row, 0), rows.length - 1);
    const column = Math.min(Math.max(place.column, 0), columns.length - 1);
    onActivate({ row, column });
    scrollToCell(grid.current!, row, places[column]!, places);
  };

  const resize = useCallback(
    (name: string, width: number) => setWidths((widths) => ({ ...widths, [name]: width })),
    [],
  );
  const enter = useRef((_column: number) => {});
  enter.current = (column) => {
    activate({ row: active.row, column });
    grid.current!.focus({ preventScroll: true });
  };
  const enterFromHead = useCallback((column: number) => enter.current(column), []);

  const openMenuOfActive = () => {
    const cell = document.getElementById(activeId);
    if (!cell) return;
    const { left: x, bottom: y } = cell.getBoundingClientRect();
    props.onCellContextMenu?.(active, { x, y });
  };
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    if (event.target !== event.currentTarget) return;
    if (event.key === 'F10' && event.shiftKey) {
      // A menu closes with the next key, and this one is still on its way.
      event.stopPropagation();
      return openMenuOfActive();
    }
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

  const onContextMenu = (event: React.MouseEvent<HTMLElement>) => {
    const place = placeOf(event);
    if (place) props.onCellContextMenu?.(place, { x: event.clientX, y: event.clientY });
    // The menu key asks for the active cell.
    else if (event.target === event.currentTarget) openMenuOfActive();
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
              <GridRowCells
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
