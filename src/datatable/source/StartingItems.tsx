/*
 * Offers three ways to fill an empty design: a file, a shared source or a new table. It keeps no
 * state of its own; the buttons and the list of shared sources dispatch thunks to the store, and
 * the poppers around the buttons explain them or hold the list.
 */
import { Stack, UnstyledButton } from '@mantine/core';
import { Cloud, FileSpreadsheet, Table2 } from 'lucide-react';
import { setupNewTable } from '../../actions/data/table';
import { importFileDialog, loadSharedData } from '../../actions/data/userImports';
import { useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { SharedImportList } from '../shared/SharedImportList';
import { ImportExplanation } from './ImportExplanation';
import styles from './StartingItems.module.css';

/** The ways to bring rows into a design that has none. */
export const StartingItems = () => {
  const { dispatch } = useAppStore();
  // The button for shared sources has no click handler, because its popper opens on the click.
  // Loading starts only when `SharedImportList` hands over an id. The other two buttons act at
  // once, and their poppers merely explain.
  return (
    <div className={styles.items}>
      <OrvPopper content={<ImportExplanation />}>
        <UnstyledButton className={styles.item} onClick={() => dispatch(importFileDialog())}>
          <FileSpreadsheet size={24} strokeWidth={1.5} />
          Import File
        </UnstyledButton>
      </OrvPopper>
      <OrvPopper
        on="click"
        position="bottom right"
        style={{ maxWidth: 'none' }}
        content={
          <Stack gap={12} w={418}>
            Import data from Dropbox, Google Drive, Google Sheets, OneDrive, SharePoint, and direct URLs to
            XLS, CSV, Numbers, or VCF files.
            <SharedImportList use={(id) => dispatch(loadSharedData(id))} />
          </Stack>
        }
      >
        <UnstyledButton className={styles.item}>
          <Cloud size={24} strokeWidth={1.5} />
          Shared
        </UnstyledButton>
      </OrvPopper>
      <OrvPopper
        position="bottom right"
        content="Use the built-in table editor to quickly add data to this design."
      >
        <UnstyledButton className={styles.item} onClick={() => dispatch(setupNewTable())}>
          <Table2 size={24} strokeWidth={1.5} />
          New Table
        </UnstyledButton>
      </OrvPopper>
    </div>
  );
};
