/*
 * Connects the DataGrid with the store, so that cells can be typed in, pasted into and cleared.
 * The state here says which cell is active and whether a CellInput stands in it; the active place
 * is looked up in the shown rows, and writes name the data row by its `id`, since sorting changes
 * places. CellInput reports its text to `type` while it is typed, commits it through `change`, and
 * then leaves through `goOn`, which picks the next cell. With `isTable` come the toolbar, the
 * menus and the moving of columns.
 */
import { Alert, Menu, UnstyledButton } from '@mantine/core';
import { ChevronDown, Trash2 } from 'lucide-react';
import { type ClipboardEvent, type KeyboardEvent, useEffect, useMemo, useRef, useState } from 'react';
import { setSort } from '../../actions/data/dataImport';
import {
  addRowToTable,
  deleteColumnInTable,
  deleteRowInTable,
  reorderColumns,
  updateImportedCells,
  updateImportedData,
} from '../../actions/data/table';
import { moved } from '../../actions/window/ui';
import type { Values } from '../../lib/values';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { changeField, takeBackField } from '../../widgets/form/forms';
import { cellsOfBlock, isBlock } from './blockPaste';
import { CellInput } from './CellInput';
import { createRowNumberColumn, isTinted } from './columns';
import { headWidth } from './columnWidths';
import { DataGrid } from './DataGrid';
import type { GridHandle } from './gridHandle';
import type { CellPlace } from './gridKeys';
import type { GridColumn } from './gridLayout';
import type { GridRow } from './gridRows';
import { ImportRowHeaderCell, ImportTableHeaderCell } from './HeaderCells';
import styles from './HeaderCells.module.css';
import { ROW_FIELD } from './sortRows';
import { TableToolbar } from './TableToolbar';
import { nextSort, useTableRows } from './useTableRows';

/** The rows, whose cells can be typed in. The design's own table also loses and moves rows and columns here. */
export const EditedTable = ({ isTable }: { isTable: boolean }) => {
  const { dispatch, getState } = useAppStore();
  const header = useAppState(({ dataImport }) => dataImport.header);
  const { rows, sorted, sort, columns: dataColumns } = useTableRows();
  // The row is a place in `shown`, not in the data. Column 0 holds the row numbers, so data
  // columns count from 1 and `header[column - 1]` is the name.
  const [active, setActive] = useState<CellPlace>({ row: 0, column: 1 });
  const [isEditing, setEditing] = useState(false);
  /** The row that was just added, until it shows. */
  const [added, setAdded] = useState<number | null>(null);
  const [lostColumns, setLostColumns] = useState(0);
  const [menu, setMenu] = useState<{ x: number; y: number; id: number } | null>(null);
  const grid = useRef<GridHandle>(null);
  const { shown, begin: beginRow } = useBegunRows(rows.length, sorted);

  // With `isTable` a column is widened where its title and the menu button need more room than its
  // values.
  const columns = useMemo(
    (): readonly GridColumn[] =>
      [createRowNumberColumn(80), ...dataColumns].map((column) => ({
        ...column,
        width: isTable ? Math.max(column.width, headWidth(column.name, MENU_BUTTON)) : column.width,
        isTinted: isTinted(column.name, sort),
      })),
    [dataColumns, sort, isTable],
  );
  const renderHeader = (name: string) => {
    const heading = {
      sortedDir: sort?.field === name ? sort.dir : null,
      onSortClick: () => {
        const next = nextSort(sort, name);
        // When `nextSort` gives nothing, both parts are cleared together.
        dispatch(setSort(next?.field ?? null, next?.dir ?? null));
      },
    };
    if (name === ROW_FIELD) return <ImportRowHeaderCell {...heading} />;
    return (
      <ImportTableHeaderCell field={name} {...heading}>
        {isTable && <ColumnMenu name={name} onDelete={() => dispatch(deleteColumnInTable(name))} />}
      </ImportTableHeaderCell>
    );
  };

  const row = shown[active.row];
  // Undefined in the column of row numbers, which is how typing, clearing and pasting are kept out
  // of it.
  const name = header[active.column - 1];
  const value = (name && row?.values[name]) ?? '';

  const change = (text: string) => {
    if (row && name && text !== value)
      void dispatch(updateImportedData({ index: row.id, header: name, value: text }));
  };
  /** A window that is saved or closed meanwhile counts what is being typed. */
  const type = (text: string | null) => {
    // CellInput sends null when it unmounts. The entry has to go then, or a text already committed
    // or dropped would still count as being typed.
    if (text === null || !row || !name) return dispatch(takeBackField({ name: CELL }, 'text'));
    // Writes the text that the form hands over when it is stored; this `text` hides the outer one.
    const store = ({ text }: Values) => updateImportedData({ index: row.id, header: name, value: text });
    const form = { name: CELL, initialValues: () => ({ text: value }), store, isStoredWhenLeft: true };
    dispatch(changeField(form, 'text', text));
  };
  const pasteBlock = (text: string) => {
    // CellInput has already marked itself as left, so what was typed before the paste isn't
    // committed on top of the block.
    setEditing(false);
    if (!row || !name) return;
    const place = { index: row.id, column: active.column - 1 };
    const { cells, lostColumns } = cellsOfBlock(text, place, getState().dataImport);
    setLostColumns(lostColumns);
    void dispatch(updateImportedCells(cells));
    grid.current!.focus();
  };

  /** After the last column comes the next row, and after the last row a new one. */
  const goOn = ({ key, shiftKey }: KeyboardEvent) => {
    // Down stops at the last shown row, and Shift and Tab at the first cell; neither begins a row.
    const isAtEnd = key === 'ArrowDown' ? active.row === shown.length - 1 : shiftKey && isFirst(active);
    if (key === 'Escape' || isAtEnd) setEditing(false);
    else if (key === 'ArrowDown') edit({ ...active, row: active.row + 1 });
    else {
      // Cells are counted row by row from 0. With 3 columns, Tab in row 1, column 3 gives 1 * 3 +
      // 2 + 1 = 6, which is row 2, column 1. Shift and Tab in row 1, column 1 gives 2, which is
      // row 0, column 3.
      const next = active.row * header.length + active.column - 1 + (shiftKey ? -1 : 1);
      const place = { row: Math.floor(next / header.length), column: (next % header.length) + 1 };
      if (place.row >= shown.length) beginRow();
      edit(place);
    }
    // Keeps the keys working when editing ends. If it goes on, the next CellInput takes the focus
    // as it mounts.
    grid.current!.focus();
  };
  const edit = (place: CellPlace) => {
    setActive(place);
    setEditing(place.column > 0);
  };

  const addRow = () => {
    // Must be read before the dispatch: with 5 rows, the new one is expected under id 5.
    setAdded(getState().dataImport.data.length);
    void dispatch(addRowToTable());
  };
  useEffect(() => {
    // Searched by id, because a sort may put the new row anywhere. Until it shows, and while
    // `added` is null, nothing is found and the effect does nothing.
    const place = shown.findIndex(({ id }) => id === added);
    if (place < 0) return;
    setAdded(null);
    setActive({ row: place, column: 1 });
    setEditing(true);
    grid.current!.showRow(place);
  }, [added, shown]);

  const onKeyDown = (event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, altKey } = event;
    // Otherwise the C of a copy shortcut would open the field, as its key is one character long.
    if (ctrlKey || metaKey || altKey || !name) return;
    if (key === 'Delete' || key === 'Backspace') return change('');
    // Stopped so that Enter doesn't reach the new field as a line break. A letter is let through
    // on purpose: it lands in the field, whose whole text is selected.
    if (key === 'Enter' || key === 'F2') event.preventDefault();
    // A letter begins to replace the text.
    if (key === 'Enter' || key === 'F2' || key.length === 1) setEditing(true);
  };

  return (
    <>
      {isTable && <TableToolbar onAddRow={addRow} />}
      {lostColumns > 0 && (
        <Alert
          className={styles.note}
          color="yellow"
          withCloseButton
          closeButtonLabel="Close"
          onClose={() => setLostColumns(0)}
        >
          {lostColumns === 1 ? 'The last pasted column' : `The last ${lostColumns} pasted columns`} found no
          place.
        </Alert>
      )}
      <DataGrid
        ref={grid}
        label="Rows"
        columns={columns}
        renderHeader={renderHeader}
        rows={shown}
        active={active}
        onActivate={setActive}
        onKeyDown={onKeyDown}
        onCellDoubleClick={edit}
        onCellContextMenu={(place, at) => {
          setActive(place);
          // Keeps the id rather than the place, so the menu still deletes this row if the order
          // changes while it is open.
          if (isTable && shown[place.row]) setMenu({ ...at, id: shown[place.row]!.id });
        }}
        onMoveColumn={
          isTable ? (from, to) => dispatch(reorderColumns(moved(header, from - 1, to - 1))) : undefined
        }
        onCopy={(event: ClipboardEvent) => {
          // Without this the browser would ignore the data set here and copy its own selection.
          event.preventDefault();
          event.clipboardData.setData('text/plain', value);
        }}
        onPaste={(event: ClipboardEvent) => {
          const text = event.clipboardData.getData('text/plain');
          if (isBlock(text)) pasteBlock(text);
          else change(text.trim());
        }}
        editor={
          isEditing &&
          name && (
            <CellInput
              key={`${active.row} ${active.column}`}
              label={`${name}, row ${row?.row}`}
              value={value}
              onType={type}
              onCommit={change}
              onLeave={(event) => (event ? goOn(event) : setEditing(false))}
              onPasteBlock={pasteBlock}
            />
          )
        }
      />
      {menu && (
        <RowMenu
          {...menu}
          onDelete={() => dispatch(deleteRowInTable(menu.id))}
          onClose={() => {
            setMenu(null);
            grid.current!.focus();
          }}
        />
      )}
    </>
  );
};

const isFirst = ({ row, column }: CellPlace): boolean => row === 0 && column === 1;

const MENU_BUTTON = 24;
/**
 * One name is enough for the form, as only one cell is edited at a time. `changeField` and
 * `takeBackField` must both use it.
 */
const CELL = 'cell';

/** Rows that were begun at the table's end. They belong to the data once something is typed in them. */
const useBegunRows = (rowCount: number, sorted: readonly GridRow[]) => {
  const [wanted, setWanted] = useState(0);
  // Once the data has grown to the wanted count, the begun rows are real ones and the wish is
  // dropped, so that a later deletion doesn't bring them back.
  if (wanted > 0 && wanted <= rowCount) setWanted(0);
  const shown = useMemo((): readonly GridRow[] => {
    // With 5 rows and 7 wanted, this gives the ids 5 and 6, shown as rows 6 and 7. They stand
    // after the sorted rows, whatever the sort.
    const begun = Array.from({ length: Math.max(0, wanted - rowCount) }, (_, at) => rowCount + at);
    return begun.length === 0 ? sorted : [...sorted, ...begun.map((id) => ({ id, row: id + 1, values: {} }))];
  }, [wanted, rowCount, sorted]);
  return { shown, begin: () => setWanted(shown.length + 1) };
};

interface RowMenuProps {
  readonly x: number;
  readonly y: number;
  readonly onDelete: () => void;
  readonly onClose: () => void;
}

/**
 * The button has no face and serves as an anchor at the given place in the window. The menu is
 * open for as long as it is mounted, so `onClose` has to remove it.
 */
const RowMenu = ({ x, y, onDelete, onClose }: RowMenuProps) => (
  <Menu opened onChange={onClose} position="bottom-start" width={160}>
    <Menu.Target>
      <UnstyledButton tabIndex={-1} aria-label="Row" style={{ position: 'fixed', left: x, top: y }} />
    </Menu.Target>
    <Menu.Dropdown>
      <Menu.Item leftSection={<Trash2 />} onClick={onDelete}>
        Delete Row
      </Menu.Item>
    </Menu.Dropdown>
  </Menu>
);

const ColumnMenu = ({ name, onDelete }: { name: string; onDelete: () => void }) => (
  <Menu position="bottom-end" width={170}>
    <Menu.Target>
      <UnstyledButton className={styles.sort} aria-label={`Menu of ${name}`}>
        <ChevronDown size={14} />
      </UnstyledButton>
    </Menu.Target>
    <Menu.Dropdown>
      <Menu.Item leftSection={<Trash2 />} onClick={onDelete}>
        Delete Column
      </Menu.Item>
    </Menu.Dropdown>
  </Menu>
);
