/*
 * Holds the filters and the switch for selected rows above the dialog's content and passes them
 * down, so they last as long as this component is mounted. Whether the dialog is open is read from
 * the store, and closing is a dispatch, not local state.
 */
import { useState } from 'react';
import { selectImportData } from '../../actions/data/dataImport';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { TableDialog } from '../table/TableDialog';
import type { ColumnFilters } from './columnFilters';
import { RowsToPrint } from './RowsToPrint';

/** Chooses the rows to print and how often. Filters stay for the next time. */
const ImportSelector = () => {
  const { dispatch } = useAppStore();
  const selecting = useAppState(({ dataImport }) => dataImport.selecting);
  const [filters, setFilters] = useState<ColumnFilters>({});
  const [onlySelected, setOnlySelected] = useState(false);
  const close = () => void dispatch(selectImportData(false));
  return (
    <TableDialog opened={selecting} onClose={close}>
      <RowsToPrint
        filters={filters}
        setFilters={setFilters}
        onlySelected={onlySelected}
        setOnlySelected={setOnlySelected}
        onClose={close}
      />
    </TableDialog>
  );
};

/**
 * `lazy` needs a default export.
 */
export default ImportSelector;
