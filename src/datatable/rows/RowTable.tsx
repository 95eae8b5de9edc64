/*
 * Shows the rows in a `DataGrid` behind a queue column and turns clicks, Shift drags and keys into
 * new queues for `changeQueue`; the queue itself belongs to the parent. The grid speaks of places
 * in `shown`, while the queue is keyed by row number, so handlers translate one into the other.
 * Pointer down comes before the click and decides whether a drag starts, and `wasDragged` tells
 * the click to keep out. While `onMoveRows` is given, rows can be reordered and the headings don't
 * sort.
 */
import { Button } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import {
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { setSort } from '../../actions/data/dataImport';
import { moved } from '../../actions/window/ui';
import {
  addCopy,
  commitRange,
  type QueueSummary,
  type RowQueue,
  removeCopy,
  toggleRow,
} from '../../variables/rowQueue';
import { useAppStore } from '../../widgets/appStore';
import { createRowNumberColumn, isTinted } from '../table/columns';
import { headWidth } from '../table/columnWidths';
import { DataGrid } from '../table/DataGrid';
import type { GridHandle } from '../table/gridHandle';
import type { CellPlace } from '../table/gridKeys';
import type { GridColumn } from '../table/gridLayout';
import type { GridRow } from '../table/gridRows';
import { FilteredHeaderCell, ImportRowHeaderCell } from '../table/HeaderCells';
import { ROW_FIELD } from '../table/sortRows';
import { nextSort, type TableRows } from '../table/useTableRows';
import { ColumnFilter } from './ColumnFilter';
import type { ColumnFilters } from './columnFilters';
import { QueueCell, QueueContext } from './QueueCell';
import { QueueHeader } from './QueueHeader';
import styles from './RowTable.module.css';
import { isInDrag, useRowDrag } from './useRowDrag';

interface RowTableProps extends TableRows {
  readonly shown: readonly GridRow[];
  readonly summary: QueueSummary;
  readonly queue: RowQueue;
  readonly changeQueue: (queue: RowQueue) => void;
  /** Given the shown row numbers in their new order; null while rows can't be moved. */
  readonly onMoveRows: ((order: readonly number[]) => void) | null;
  readonly filters: ColumnFilters;
  readonly setFilters: (filters: ColumnFilters) => void;
}

/** The rows of which those to print are chosen: by clicks, by dragging with Shift, or by the space bar. */
export const RowTable = (props: RowTableProps) => {
  const { rows, sort, columns: dataColumns, shown, summary, queue, changeQueue, onMoveRows } = props;
  const { filters, setFilters } = props;
  const { dispatch } = useAppStore();
  const grid = useRef<GridHandle>(null);
  // A place among the shown rows, not a row number: after filtering or sorting, the same place can
  // hold another row.
  const [active, setActive] = useState<CellPlace>({ row: 0, column: 0 });
  /** The column whose values are offered, and the button below which they stand. */
  const [filter, setFilter] = useState<{ name: string; anchor: HTMLElement } | null>(null);
  const isMovable = onMoveRows !== null;

  const selecting = useRowDrag(grid);
  const moving = useRowDrag(grid);
  // Whether Ctrl or Cmd was held when the drag began. It decides both how the range is drawn on
  // the way and how it is committed.
  const isAdditive = useRef(false);
  /** The click that ends a drag isn't one on a row. */
  const wasDragged = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the dialog opens
  useEffect(() => {
    // A Map keeps its order, so this is the last row in the queue. With an empty queue, or when
    // the row is filtered out, no index is found and the first cell stays active.
    const last = [...queue.keys()].at(-1);
    const index = shown.findIndex(({ row }) => row === last);
    if (index < 0) return;
    setActive({ row: index, column: 0 });
    grid.current!.showRow(index);
  }, []);

  const columns = useMemo((): readonly GridColumn[] => {
    const queueColumn: GridColumn = {
      name: QUEUE_FIELD,
      width: isMovable ? 130 : 112,
      align: 'center',
      isPinned: true,
      // The cell gets only the row number and reads its count from `QueueContext`, so the columns
      // needn't be rebuilt when the queue changes.
      cell: ({ row }) => <QueueCell row={row} />,
    };
    // Movable rows stand in the queue's order, so no column may look sorted.
    const shownSort = isMovable ? null : sort;
    const filtered = dataColumns.map((column) => {
      // A filtered column needs room for the chip as well: 22 + 78 = 100 instead of 22. The column
      // grows if its head needs more than its own width, but never shrinks.
      const marks = filters[column.name]?.length ? FILTER_MARK + FILTER_CHIP : FILTER_MARK;
      return { ...column, width: Math.max(column.width, headWidth(column.heading ?? column.name, marks)) };
    });
    return [queueColumn, createRowNumberColumn(), ...filtered].map((column) => ({
      ...column,
      isTinted: isTinted(column.name, shownSort),
    }));
  }, [dataColumns, sort, isMovable, filters]);

  const renderHeader = (name: string) => {
    if (name === QUEUE_FIELD)
      return <QueueHeader shown={shown} summary={summary} queue={queue} changeQueue={changeQueue} />;
    const heading = {
      sortedDir: sort?.field === name && !isMovable ? sort.dir : null,
      onSortClick: isMovable
        ? undefined
        : () => {
            // When `nextSort` gives nothing, the rows go back to ascending row numbers.
            const next = nextSort(sort, name) ?? { field: ROW_FIELD, dir: 'asc' };
            dispatch(setSort(next.field, next.dir));
          },
    };
    if (name === ROW_FIELD) return <ImportRowHeaderCell {...heading} />;
    return (
      <FilteredHeaderCell
        {...heading}
        field={name}
        filterValues={filters[name] ?? []}
        isOpen={filter?.name === name}
        onFilterClick={(anchor) => setFilter(filter?.name === name ? null : { name, anchor })}
        onClearFilter={() => {
          setFilters({ ...filters, [name]: [] });
          setFilter(null);
        }}
      />
    );
  };

  // A drag upwards has `from` above `to`: from 5 to 2 becomes slice(2, 6), the places 2 to 5 with
  // both ends included.
  const numbersOf = (from: number, to: number) =>
    shown.slice(Math.min(from, to), Math.max(from, to) + 1).map(({ row }) => row);
  const startSelecting = (index: number, { ctrlKey, metaKey }: PointerEvent) => {
    isAdditive.current = ctrlKey || metaKey;
    // Set even before the pointer moves. Shift may be let go before the button, and the click that
    // follows would then toggle the row.
    wasDragged.current = true;
    selecting.start(index, {
      endsWithKey: true,
      onEnd: ({ from, to }) => changeQueue(commitRange(queue, numbersOf(from, to), isAdditive.current)),
    });
  };
  const moveRow = (from: number, to: number) => {
    // The place after the last row and the one before the first hold no row, so moving beyond the
    // ends does nothing.
    if (from === to || !shown[to]) return;
    onMoveRows?.(moved(shown, from, to).map(({ row }) => row));
    // The active cell goes along, so that pressing Alt and an arrow again carries the same row
    // further.
    setActive({ row: to, column: active.column });
  };
  const onCellPointerDown = ({ row }: CellPlace, event: PointerEvent) => {
    const target = event.target as Element;
    // Cleared before any return, or an earlier drag would swallow the next plain click.
    wasDragged.current = false;
    if (event.button !== 0) return;
    // The handle lies inside the queue's controls, so it has to be asked for first.
    if (isMovable && target.closest('[data-handle]'))
      moving.start(row, { onEnd: ({ from, to }) => moveRow(from, to) });
    else if (event.shiftKey && !target.closest('[data-queue-controls]')) startSelecting(row, event);
  };
  const onCellClick = ({ row }: CellPlace, event: MouseEvent) => {
    const isControl = (event.target as Element).closest('[data-queue-controls]');
    // The plus and minus buttons change the queue themselves. A toggle on top would start from the
    // same old queue and replace their change.
    if (event.shiftKey || wasDragged.current || isControl || !shown[row]) return;
    changeQueue(toggleRow(queue, shown[row].row));
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Undefined when no rows are shown; then the queue's keys do nothing. Row numbers start at 1,
    // so a plain truth test is enough.
    const row = shown[active.row]?.row;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (event.altKey && step && isMovable) moveRow(active.row, active.row + step);
    else if (row && event.key in keys) changeQueue(keys[event.key]!(queue, row));
    else return;
    event.preventDefault();
  };

  const { drag } = selecting;
  // In a plain drag over the rows 3 to 5 with 4 queued, 4 is drawn as leaving and the others as
  // selected. With Ctrl or Cmd, all three are drawn as selected.
  const isLeaving = (row: number, index: number) =>
    isInDrag(drag, index) && queue.has(row) && !isAdditive.current;
  const rowClass = ({ row }: GridRow, index: number) => {
    if (isLeaving(row, index)) return styles.leaving!;
    if (moving.drag?.from === index) return styles.moving!;
    if (moving.drag?.to !== index) return '';
    // The moved row takes the target's place: going down it lands below the row that is there now,
    // going up above it.
    return moving.drag.to > moving.drag.from ? styles.below! : styles.above!;
  };
  const isSelected = ({ row }: GridRow, index: number) =>
    (queue.has(row) || isInDrag(drag, index)) && !isLeaving(row, index);

  // A new object on every render would redraw each queue cell.
  const context = useMemo(() => ({ queue, change: changeQueue, isMovable }), [queue, changeQueue, isMovable]);
  return (
    <QueueContext value={context}>
      <DataGrid
        ref={grid}
        label="Rows"
        columns={columns}
        renderHeader={renderHeader}
        rows={shown}
        active={active}
        onActivate={setActive}
        onKeyDown={onKeyDown}
        onCellPointerDown={onCellPointerDown}
        onCellClick={onCellClick}
        rowClass={rowClass}
        isSelected={isSelected}
      >
        {shown.length === 0 && (
          <div className={styles.nothing}>
            <TriangleAlert size={32} strokeWidth={1.5} />
            No rows match the current filter.
            <Button size="xs" variant="default" onClick={() => setFilters({})}>
              Reset Filters
            </Button>
          </div>
        )}
      </DataGrid>
      {filter && (
        <ColumnFilter
          key={filter.name}
          {...filter}
          rows={rows}
          queue={queue}
          filters={filters}
          setFilters={setFilters}
          onClose={() => setFilter(null)}
        />
      )}
    </QueueContext>
  );
};

const QUEUE_FIELD = 'queueCount';
const FILTER_MARK = 22;
const FILTER_CHIP = 78;

/**
 * By `event.key`, where the space bar is a single space.
 */
const keys: Readonly<Record<string, (queue: RowQueue, row: number) => RowQueue>> = {
  ' ': toggleRow,
  Enter: toggleRow,
  '+': addCopy,
  '-': removeCopy,
};
