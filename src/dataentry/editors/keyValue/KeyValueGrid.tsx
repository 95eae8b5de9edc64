/*
 * Shows pairs in a table that can be edited, pasted into and walked through with the keyboard. The
 * rows belong to the parent: typing, pasting and deleting each build a new list, which passes
 * through `edit` to `onChange` and comes back as `rows`. Only the open context menu is state of
 * the grid. As rows out of view have no elements, a keyboard move has to scroll before it can
 * focus.
 */
import { Menu } from '@mantine/core';
import { useVirtualizer } from '@tanstack/react-virtual';
import { type KeyboardEvent, useRef, useState } from 'react';
import styles from './keyValue.module.css';
import type { Pair } from './keyValueCsv';
import { ensureTrailingBlankRow, isBlank, withBlock, withCell } from './pairs';

const TABLE_WIDTH = 380;
const TABLE_HEIGHT = 300;
/**
 * Serves both as the virtualizer's estimate and as the real height of a row. Rows aren't measured,
 * so the two have to agree or the rows would overlap or leave gaps. The titles take one such
 * height off the table: 300 - 28 leaves 272 pixels for scrolling.
 */
const ROW_HEIGHT = 28;

/**
 * The index of a title is the column number used throughout: 0 is the key and 1 the value, as in a
 * `Pair` and in `data-cell`.
 */
const columns = ['Key', 'Value'];

interface KeyValueGridProps {
  readonly rows: readonly Pair[];
  readonly onChange: (rows: readonly Pair[]) => void;
}

/**
 * The row that was clicked and the click's place in the viewport, where the menu gets its anchor.
 */
interface OpenMenu {
  readonly row: number;
  readonly x: number;
  readonly y: number;
}

/** Keys and values, typed and pasted as in a spreadsheet. Only the rows in view are built. */
export const KeyValueGrid = ({ rows, onChange }: KeyValueGridProps) => {
  // The element that scrolls. Cells are looked up inside it, so another grid on the page with the
  // same cell numbers isn't hit.
  const table = useRef<HTMLDivElement>(null);
  const [menu, setMenu] = useState<OpenMenu | null>(null);
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => table.current,
    estimateSize: () => ROW_HEIGHT,
    initialRect: { width: TABLE_WIDTH, height: TABLE_HEIGHT },
    overscan: 8,
  });

  const moveTo = (row: number, column: number) => {
    // Stops at both ends: row -1 and the row after the last one don't exist.
    if (!rows[row]) return;
    virtualizer.scrollToIndex(row);
    // The target row may not be built until the scrolling has rendered it, so the focus waits for
    // the next frame. If the cell still isn't there, the focus stays where it is.
    requestAnimationFrame(() =>
      table.current?.querySelector<HTMLElement>(`[data-cell="${row} ${column}"]`)?.focus(),
    );
  };
  const onKeyDown = (event: KeyboardEvent, row: number, column: number) => {
    // Enter goes from a key to its value and from a value to the next key: (4, 0) leads to (4, 1),
    // and (4, 1) to (5, 0). Keys that aren't listed, such as left and right, keep their normal
    // effect in the input.
    const next = {
      Enter: [row + column, 1 - column],
      ArrowDown: [row + 1, column],
      ArrowUp: [row - 1, column],
    }[event.key];
    if (!next) return;
    event.preventDefault();
    moveTo(next[0]!, next[1]!);
  };
  // Each change goes through here, so there is a blank row to type into at the end, even after the
  // last row was filled or deleted.
  const edit = (changed: readonly Pair[]) => onChange(ensureTrailingBlankRow(changed));

  return (
    <div className={styles.table} style={{ width: TABLE_WIDTH }}>
      <div className={styles.titles} aria-hidden>
        {columns.map((title) => (
          <span key={title}>{title}</span>
        ))}
      </div>
      <div ref={table} className={styles.rows} style={{ height: TABLE_HEIGHT - ROW_HEIGHT }}>
        <div style={{ height: virtualizer.getTotalSize() }}>
          {virtualizer.getVirtualItems().map(({ index: row, start }) => (
            // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard's menu key opens the menu, too
            <div
              key={row}
              className={styles.row}
              style={{ height: ROW_HEIGHT, top: start }}
              onContextMenu={(event) => {
                event.preventDefault();
                event.stopPropagation();
                // Also silences the native listeners that come later on the node where React
                // itself listens, which stopping the propagation alone would still let run.
                event.nativeEvent.stopImmediatePropagation();
                setMenu({ row, x: event.clientX, y: event.clientY });
              }}
            >
              {columns.map((title, column) => (
                <input
                  key={title}
                  className={styles.cell}
                  data-cell={`${row} ${column}`}
                  aria-label={`${title} ${row + 1}`}
                  spellCheck={false}
                  value={rows[row]![column]}
                  onFocus={({ currentTarget }) => currentTarget.select()}
                  onChange={({ currentTarget }) => edit(withCell(rows, row, column, currentTarget.value))}
                  onKeyDown={(event) => onKeyDown(event, row, column)}
                  onPaste={(event) => {
                    const changed = withBlock(rows, row, column, event.clipboardData.getData('text/plain'));
                    // Text that is no block is left to the browser, which pastes it into the cell
                    // and so triggers `onChange`. For a block that default must be prevented, or
                    // the text would land in the cell as well.
                    if (!changed) return;
                    event.preventDefault();
                    edit(changed);
                  }}
                />
              ))}
            </div>
          ))}
        </div>
      </div>
      {menu && (
        <Menu opened onClose={() => setMenu(null)} withinPortal={false} floatingStrategy="fixed" width={140}>
          <Menu.Target>
            <span className={styles.pointer} style={{ left: menu.x, top: menu.y }} />
          </Menu.Target>
          <Menu.Dropdown>
            <Menu.Item
              onClick={() => edit(rows.filter((_, row) => row !== menu.row))}
              disabled={rows.length === 1 && isBlank(rows[0]!)}
            >
              Delete Row
            </Menu.Item>
          </Menu.Dropdown>
        </Menu>
      )}
    </div>
  );
};
