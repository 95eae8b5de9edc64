import { UnstyledButton } from '@mantine/core';
import { ArrowDown, ArrowUp, ChevronsUpDown, ListFilter, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { columnHeading } from '../../import/columnTitles';
import { useAppState } from '../../widgets/appStore';
import styles from './HeaderCells.module.css';
import type { SortDirection } from './sortRows';

interface SortButtonProps {
  readonly name: string;
  readonly sortedDir?: SortDirection | null;
  /** Absent while the rows have an order of their own. */
  readonly onSortClick?: () => void;
}

const sortIcons = { asc: ArrowUp, desc: ArrowDown, none: ChevronsUpDown };

const SortButton = ({ name, sortedDir, onSortClick }: SortButtonProps) => {
  if (!onSortClick) return null;
  const Icon = sortIcons[sortedDir ?? 'none'];
  return (
    <UnstyledButton
      className={styles.sort}
      aria-label={`Sort by ${name}`}
      data-sorted={sortedDir ?? undefined}
      onClick={onSortClick}
    >
      <Icon size={14} strokeWidth={sortedDir ? 2.25 : 1.75} />
    </UnstyledButton>
  );
};

/** Heads the row numbers. */
export const ImportRowHeaderCell = (props: Omit<SortButtonProps, 'name'>) => (
  <>
    Row
    <SortButton name="Row" {...props} />
  </>
);

interface ImportTableHeaderCellProps extends Omit<SortButtonProps, 'name'> {
  readonly field: string;
  /** Stands behind the name, such as a menu. */
  readonly children?: ReactNode;
}

/** With its title in the list, when that can't be the name. */
const ColumnName = ({ field }: { field: string }) => {
  const heading = useAppState(({ dataImport }) => columnHeading(dataImport, field));
  return (
    <span className="one-line" title={heading}>
      {heading}
    </span>
  );
};

/** Heads a column of the data. */
export const ImportTableHeaderCell = ({ field, children, ...sort }: ImportTableHeaderCellProps) => (
  <>
    <ColumnName field={field} />
    <SortButton name={field} {...sort} />
    {children}
  </>
);

interface FilteredHeaderCellProps extends Omit<ImportTableHeaderCellProps, 'children'> {
  /** The values to which the rows are narrowed; none without a filter. */
  readonly filterValues: readonly string[];
  readonly isOpen: boolean;
  /** Given the button that was pressed. */
  readonly onFilterClick: (button: HTMLElement) => void;
  readonly onClearFilter: () => void;
}

/** Heads a column whose values narrow the rows: a click on its name offers them. */
export const FilteredHeaderCell = (props: FilteredHeaderCellProps) => {
  const { field, filterValues, isOpen, onFilterClick, onClearFilter, ...sort } = props;
  const isActive = filterValues.length > 0;
  return (
    <>
      <UnstyledButton
        className={styles.filter}
        aria-label={`Filter ${field}`}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        data-active={isActive || undefined}
        onClick={({ currentTarget }) => onFilterClick(currentTarget)}
      >
        <ColumnName field={field} />
        <ListFilter size={13} strokeWidth={2} />
      </UnstyledButton>
      {isActive && <FilterChip field={field} values={filterValues} onClear={onClearFilter} />}
      <SortButton name={field} {...sort} />
    </>
  );
};

interface FilterChipProps {
  readonly field: string;
  readonly values: readonly string[];
  readonly onClear: () => void;
}

const FilterChip = ({ field, values, onClear }: FilterChipProps) => (
  <span className={styles.chip}>
    <span className="one-line">{values.length === 1 ? values[0] : `${values.length} filters`}</span>
    <UnstyledButton aria-label={`Reset filter of ${field}`} onClick={onClear}>
      <X size={13} strokeWidth={2.25} />
    </UnstyledButton>
  </span>
);
