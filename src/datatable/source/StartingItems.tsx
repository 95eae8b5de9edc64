import { UnstyledButton } from '@mantine/core';
import { FileSpreadsheet, Table2 } from 'lucide-react';
import { setupNewTable } from '../../actions/data/table';
import { importFileDialog } from '../../actions/data/userImports';
import { useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { ImportExplanation } from './ImportExplanation';
import styles from './StartingItems.module.css';

/** The ways to bring rows into a design that has none. */
export const StartingItems = () => {
  const { dispatch } = useAppStore();
  return (
    <div className={styles.items}>
      <OrvPopper
        on="hover"
        position="left center"
        content={<ImportExplanation />}
        trigger={
          <UnstyledButton className={styles.item} onClick={() => dispatch(importFileDialog())}>
            <FileSpreadsheet size={24} strokeWidth={1.5} />
            Import File
          </UnstyledButton>
        }
      />
      <OrvPopper
        on="hover"
        position="bottom right"
        content="Use the built-in table editor to quickly add data to this design."
        trigger={
          <UnstyledButton className={styles.item} onClick={() => dispatch(setupNewTable())}>
            <Table2 size={24} strokeWidth={1.5} />
            New Table
          </UnstyledButton>
        }
      />
    </div>
  );
};
