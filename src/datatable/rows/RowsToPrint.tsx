/*
 * Joins the text field, the table and the print button around the one queue of `useRowQueue`. The
 * rows are filtered into `shown`, summed up together with the queue, and turned by `printChoice`
 * into the button's caption and rows. Beside the queue stands `held`, the copy that decides which
 * rows are listed while only selected ones are shown. Changes made in the table leave it alone,
 * apart from reordering; typing, filtering and the switch itself bring it up to date.
 */
import { Button, CloseButton, Modal } from '@mantine/core';
import { CircleX, Eye, EyeOff, Printer } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { setImportIndex } from '../../actions/data/userImports';
import { handlePrintClick } from '../../printpanel/printForm';
import { isPrintingDisabled } from '../../printpanel/printStatus';
import { DataRowsInput } from '../../printpanel/rows/DataRowsInput';
import { copiesOfEach } from '../../printpanel/sheet/labelsToPrint';
import { isRowStringForAnySheet, queueSummary, type RowQueue, reorderRows } from '../../variables/rowQueue';
import { consolidateRowString } from '../../variables/rowText';
import { valuesLocale } from '../../variables/valuesLocale';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { SheetMenu, useSheets } from '../source/SheetMenu';
import { useTableRows } from '../table/useTableRows';
import { activeFilters, type ColumnFilters, filterRows } from './columnFilters';
import { printChoice } from './printChoice';
import styles from './RowsToPrint.module.css';
import { RowTable } from './RowTable';
import { useRowQueue } from './useRowQueue';

interface RowsToPrintProps {
  readonly filters: ColumnFilters;
  readonly setFilters: (filters: ColumnFilters) => void;
  /** Shows only the queued rows, in the order in which they print. */
  readonly onlySelected: boolean;
  readonly setOnlySelected: (isOn: boolean) => void;
  readonly onClose: () => void;
}

export const RowsToPrint = (props: RowsToPrintProps) => {
  const { filters, onlySelected, setOnlySelected } = props;
  const { dispatch } = useAppStore();
  const table = useTableRows();
  const { rows, sorted } = table;
  const sheets = useSheets();
  const dataImport = useAppState((state) => state.dataImport);
  const locale = useAppState(valuesLocale);
  const isDisabled = useAppState(isPrintingDisabled);
  const copies = useAppState(copiesOfEach);
  const { text, queue, changeQueue, type, endTyping, choose } = useRowQueue();

  // A row that is taken out of the queue in the table stays in sight, so that it can be taken in again.
  const [held, setHeld] = useState(queue);
  const [changedInTable, setChangedInTable] = useState(queue);
  // Compares identities: a queue that is neither the table's last change nor the held one was
  // changed elsewhere, as by typing. Setting state while rendering makes React start over before
  // the outdated rows are drawn, and the condition is false the second time.
  if (queue !== changedInTable && queue !== held) {
    setHeld(queue);
    setChangedInTable(queue);
  }
  const changeInTable = (next: RowQueue) => {
    // Noted together with the change. Otherwise the new queue would look like one from elsewhere,
    // `held` would follow it, and a row just taken out would vanish.
    setChangedInTable(next);
    changeQueue(next);
  };
  // With an empty queue all rows are shown instead of an empty table.
  const isOnlySelected = onlySelected && queue.size > 0;
  // The parent's switch has to follow, or the next row to be queued would narrow the table at
  // once.
  useEffect(() => {
    if (onlySelected && !isOnlySelected) setOnlySelected(false);
  }, [onlySelected, isOnlySelected, setOnlySelected]);

  const shown = useMemo(() => {
    // Row numbers start at 1 and the queue's order is kept. The text may name rows that the data
    // doesn't have: with 10 rows, 12 reads `rows[11]`, which is undefined and dropped by
    // `filter(Boolean)`.
    const wanted = isOnlySelected ? [...held.keys()].map((row) => rows[row - 1]!) : sorted;
    return filterRows(wanted.filter(Boolean), filters);
  }, [isOnlySelected, held, rows, sorted, filters]);
  const isNarrowed = shown.length < rows.length;
  // Null stands for a table in which no row is hidden.
  const shownNumbers = useMemo(
    () => (isNarrowed ? new Set(shown.map(({ row }) => row)) : null),
    [isNarrowed, shown],
  );
  const summary = useMemo(() => queueSummary(queue, shownNumbers), [queue, shownNumbers]);
  const filterCount = activeFilters(filters).length;
  const choice = printChoice({ summary, text, shown, filterCount });

  const setFilters = (next: ColumnFilters) => {
    // New filters are a moment to let go of the rows that were taken out but still in sight.
    setHeld(queue);
    props.setFilters(next);
  };
  const resetFilters = () => setFilters({});
  const chooseSheet = (index: number) => {
    if (index === sheets.current) return;
    // Text that doesn't hold for any sheet is cleared before the switch, so that it isn't applied
    // to the rows of another one.
    if (text && !isRowStringForAnySheet(text)) choose(null);
    void dispatch(setImportIndex(index));
  };
  const moveRows = (order: readonly number[]) => {
    // `held` gives the order on screen and `queue` the one for printing, so both are reordered.
    // Going through `changeInTable` keeps rows in sight that are no longer queued.
    setHeld(reorderRows(held, order));
    changeInTable(reorderRows(queue, order));
  };

  return (
    <>
      <div className={styles.head}>
        <Modal.Title>Rows to Print</Modal.Title>
        {sheets.names[sheets.current] !== undefined && (
          <>
            -
            <SheetMenu
              {...sheets}
              face={sheets.names[sheets.current]!}
              header="SHEETS"
              onChoose={chooseSheet}
            />
          </>
        )}
        <div className={styles.field}>
          <DataRowsInput
            value={text}
            onChange={type}
            onPresetSelect={choose}
            onBlur={endTyping}
            onSort={() => text && choose(consolidateRowString(text, dataImport, locale))}
            helpPosition="bottom right"
          />
        </div>
        {choice && (
          <Button
            size="md"
            leftSection={<Printer size={18} />}
            disabled={isDisabled}
            onClick={({ detail }) => {
              // `detail` counts clicks in quick succession, so a double click prints once.
              // Pressing the button by keyboard gives 0 and passes.
              if (detail > 1) return;
              endTyping();
              // A choice can come without rows; the click then only ends the typing.
              if (choice.rows) void dispatch(handlePrintClick({ rows: choice.rows }));
            }}
          >
            {choice.caption}
          </Button>
        )}
        <CloseButton aria-label="Close" onClick={props.onClose} />
      </div>
      {rows.length > 0 && (
        <div className={styles.tools}>
          {queue.size > 0 && (
            <Button
              size="xs"
              variant={isOnlySelected ? 'light' : 'default'}
              aria-pressed={isOnlySelected}
              leftSection={isOnlySelected ? <Eye size={15} /> : <EyeOff size={15} />}
              onClick={() => {
                // Switching either way starts from the queue as it is now, without the rows taken
                // out before.
                setHeld(queue);
                setOnlySelected(!isOnlySelected);
              }}
            >
              Only Selected
            </Button>
          )}
          {filterCount > 0 && (
            <Button size="xs" variant="default" leftSection={<CircleX size={15} />} onClick={resetFilters}>
              Reset Filters
            </Button>
          )}
          {choice && copies > 1 && <small className={styles.copies}>{copies} copies of each</small>}
        </div>
      )}
      {rows.length > 0 && (
        <RowTable
          {...table}
          shown={shown}
          summary={summary}
          queue={queue}
          changeQueue={changeInTable}
          onMoveRows={isOnlySelected ? moveRows : null}
          filters={filters}
          setFilters={setFilters}
        />
      )}
    </>
  );
};
