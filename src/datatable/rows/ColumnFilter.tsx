/*
 * Draws a popper at a column's filter button with a searchable, virtualized checklist of the
 * column's values. The filters belong to the caller: each tick builds a new `ColumnFilters` for
 * `setFilters`, and the boxes are drawn from what comes back in `filters`. Only the search text is
 * kept here, and it narrows the list, not the table. The counts are taken from all rows, whatever
 * other columns are filtered by.
 */
import { Checkbox, TextInput, UnstyledButton } from '@mantine/core';
import { useVirtualizer } from '@tanstack/react-virtual';
import { type KeyboardEvent, useMemo, useRef, useState } from 'react';
import type { RowQueue } from '../../variables/rowQueue';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { GridRow } from '../table/gridRows';
import styles from './ColumnFilter.module.css';
import { type ColumnFilters, distinctOptionsFor, queuedByValue, toggleColumnFilter } from './columnFilters';

interface ColumnFilterProps {
  readonly name: string;
  readonly anchor: HTMLElement;
  /** All of the data. */
  readonly rows: readonly GridRow[];
  readonly queue: RowQueue;
  readonly filters: ColumnFilters;
  readonly setFilters: (filters: ColumnFilters) => void;
  readonly onClose: () => void;
}

const LINE_HEIGHT = 28;
const MOST_HEIGHT = 240;

/** Offers the values of a column, to show only the rows that hold one of the chosen ones. */
export const ColumnFilter = ({ anchor, onClose, ...props }: ColumnFilterProps) => {
  const close = () => {
    // Focus that is still inside the popper would be lost with it, so it goes back to the button.
    // If the user has already moved on to something else, it stays there.
    if (document.activeElement?.closest(`.${styles.filter}`)) anchor.focus();
    onClose();
  };
  return (
    <OrvPopper
      context={anchor}
      open
      on="click"
      onClose={close}
      position="bottom left"
      content={<FilterValues {...props} onClose={close} />}
    />
  );
};

const FilterValues = (props: Omit<ColumnFilterProps, 'anchor'>) => {
  const { name, rows, queue, filters, setFilters, onClose } = props;
  const [search, setSearch] = useState('');
  const list = useRef<HTMLDivElement>(null);
  // A column that was never filtered has no entry and one that was reset has an empty array; both
  // mean that nothing is chosen.
  const chosen = filters[name] ?? [];
  const options = useMemo(() => distinctOptionsFor(rows, name), [rows, name]);
  const queued = useMemo(() => queuedByValue(rows, name, queue), [rows, name, queue]);
  const wanted = search.toLowerCase();
  const found = useMemo(
    () => options.filter(({ value }) => value.toLowerCase().includes(wanted)),
    [options, wanted],
  );
  // Three values make a list of 84 pixels; from nine on (252) it stays at 240 and scrolls. The
  // virtualizer starts from the same height, before the element is measured.
  const height = Math.min(found.length * LINE_HEIGHT, MOST_HEIGHT);
  const virtualizer = useVirtualizer({
    count: found.length,
    getScrollElement: () => list.current,
    estimateSize: () => LINE_HEIGHT,
    initialRect: { width: 0, height },
    overscan: 8,
  });
  /** The arrows lead from the field into the list and through it. */
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step) return;
    event.preventDefault();
    // In document order: the search field, then the checkboxes that are rendered just now. The
    // overscan keeps some lines beyond the visible edge in the document, so there is a next one to
    // focus. Past either end the lookup gives undefined and the focus stays.
    const stops = [...event.currentTarget.querySelectorAll('input')];
    stops[stops.indexOf(event.target as HTMLInputElement) + step]?.focus();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: leads the arrow keys to the fields in it
    <div className={styles.filter} onKeyDown={onKeyDown}>
      <div className={styles.search}>
        <TextInput
          autoFocus
          aria-label={`Search ${name}`}
          placeholder="FILTERS"
          value={search}
          onChange={({ currentTarget }) => setSearch(currentTarget.value)}
        />
        {chosen.length > 0 && (
          <UnstyledButton
            className={styles.reset}
            onClick={() => {
              setFilters({ ...filters, [name]: [] });
              onClose();
            }}
          >
            {chosen.length === 1 ? 'Reset Filter' : 'Reset Filters'}
          </UnstyledButton>
        )}
      </div>
      <div ref={list} className={styles.list} style={{ height }}>
        <div style={{ height: virtualizer.getTotalSize() }}>
          {virtualizer.getVirtualItems().map(({ index, start }) => {
            const { value, rows } = found[index]!;
            // Values without a queued row are missing from the map. Copies count, so the first
            // number can exceed the second: a value on two rows, one of them queued three times,
            // reads (3/2).
            const labels = queued.get(value) ?? 0;
            return (
              <Checkbox
                key={value}
                className={styles.line}
                data-chosen={chosen.includes(value) || undefined}
                style={{ top: start }}
                checked={chosen.includes(value)}
                onChange={() => setFilters(toggleColumnFilter(filters, name, value))}
                label={
                  <>
                    <span className="one-line">{value}</span>
                    <span className={styles.counts}>
                      ({labels > 0 ? <b>{labels}</b> : 0}/{rows})
                    </span>
                  </>
                }
              />
            );
          })}
        </div>
      </div>
    </div>
  );
};
