/*
 * Shows the dialog for editing the imported data, steered wholly by the `dataImport` state of the
 * store. The kind of data source decides between a plain title and a notice about the copy, and
 * the absence of rows decides between a prompt for a first column and the table itself. The parts
 * pass no results to each other: they dispatch actions, and the changed state selects what is
 * drawn next.
 */
import { CloseButton, Modal } from '@mantine/core';
import { editImportData } from '../../actions/data/dataImport';
import { addColumnToTable } from '../../actions/data/table';
import {
  RESOURCE_FILENAME_SHARED,
  RESOURCE_TABLE,
  shortStringForDataSourceRecord,
} from '../../import/dataSource';
import { baseName } from '../../lib/paths';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { NewVariable } from '../../widgets/NewVariable';
import { EditedTable } from './EditedTable';
import styles from './ImportEditor.module.css';
import { TableDialog } from './TableDialog';

/** Edits the design's rows: those typed here, or the copy of those that came from a file. */
const ImportEditor = () => {
  const { dispatch } = useAppStore();
  // The only switch for the dialog, which keeps no open state of its own. Closing therefore has to
  // go through the store, as `close` does.
  const editing = useAppState(({ dataImport }) => dataImport.editing);
  const isEmpty = useAppState(({ dataImport }) => dataImport.data.length === 0);
  // Also false while there is no data source, in which case the notice is drawn instead of the
  // title.
  const isTable = useAppState(({ dataImport }) => dataImport.dataSource?.resource === RESOURCE_TABLE);
  const close = () => void dispatch(editImportData(false));
  return (
    <TableDialog opened={editing} onClose={close}>
      <div className={styles.head}>
        {isTable ? <Modal.Title className={styles.title}>Table Editor</Modal.Title> : <CopyNotice />}
        <CloseButton aria-label="Close" onClick={close} />
      </div>
      {isEmpty ? <FirstColumn /> : <EditedTable isTable={isTable} />}
    </TableDialog>
  );
};

export default ImportEditor;

/** Tells that the file itself stays as it is. */
const CopyNotice = () => {
  const source = useAppState(({ dataImport }) => dataImport.dataSource);
  // Undefined as long as nothing is saved, and the notice then says so instead of naming a file.
  const path = useAppState(({ saved }) => saved?.path);
  const isShared = source?.resource === RESOURCE_FILENAME_SHARED;
  return (
    <div className={styles.notice}>
      <Modal.Title>{isShared ? 'Edit Shared Data' : 'Edit Imported Data'}</Modal.Title>
      <ul>
        <li>
          This data is a copy of <b>{shortStringForDataSourceRecord(source)}</b> and is{' '}
          {path ? (
            <>
              saved in <b>{baseName(path)}</b>
            </>
          ) : (
            'not saved yet'
          )}
        </li>
        <li>Changes here will not be saved into the {isShared ? 'shared data' : 'imported file'}</li>
        <li>Importing again will replace all changes made here</li>
      </ul>
    </div>
  );
};

/**
 * Stands in for the table while `data` has no rows. It needs no callback to its parent: as soon as
 * the store holds a row, `isEmpty` turns false and `EditedTable` takes its place.
 */
const FirstColumn = () => {
  const { dispatch } = useAppStore();
  return (
    <div className={styles.first}>
      <h3>Add a column to get started...</h3>
      <NewVariable
        onNewVariable={(name) => dispatch(addColumnToTable(name))}
        note="Each column becomes a Data Variable."
      />
    </div>
  );
};
