/*
 * Offers the buttons above the design's own table, together with a help popup. Adding a row is
 * left to the parent through `onAddRow`, whereas new columns and the removal of empty rows are
 * dispatched to the store directly. The current header is read back from the store to tell which
 * column names are taken.
 */
import { ActionIcon, Button } from '@mantine/core';
import { CircleHelp, Eraser, Plus } from 'lucide-react';
import { useState } from 'react';
import { addColumnToTable, removeEmptyRows } from '../../actions/data/table';
import { SUPPORT_EMAIL } from '../../lib/identity';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { IconButton } from '../../widgets/IconButton';
import { NewVariable } from '../../widgets/NewVariable';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './ImportEditor.module.css';

/**
 * Each text is also its React key, so no two may be alike.
 */
const hints = [
  'Each column becomes a Data Variable',
  'Right-click rows to delete',
  'Use tab to select the next cell',
  'Reorder columns by dragging',
  'Use an external spreadsheet program for advanced functionality',
];

/** Adds to the design's own table. */
export const TableToolbar = ({ onAddRow }: { readonly onAddRow: () => void }) => {
  const { dispatch } = useAppStore();
  // `isBegun` below takes its value from the first render alone and keeps it, so typing into the
  // table later doesn't change it. A header of one name with `data` of `[{}]` gives true; a second
  // column, a second row or a filled first cell gives false.
  const { header, data } = useAppState(({ dataImport }) => dataImport);
  // Whoever has just named the first column goes on with the next one.
  const [isBegun] = useState(header.length === 1 && data.length === 1 && !data[0]![header[0]!]);
  // Names are compared exactly, so with a column `Size` the name `size` is still free. The mail
  // subject is encoded because it holds spaces, which a link can't carry as they are.
  return (
    <div className={styles.toolbar}>
      <Button variant="light" leftSection={<Plus />} onClick={onAddRow}>
        Row
      </Button>
      <IconButton
        icon={Eraser}
        name="Remove Empty Rows"
        variant="default"
        onClick={() => dispatch(removeEmptyRows())}
      />
      <NewVariable
        autoFocus={isBegun}
        isTaken={(name) => header.includes(name)}
        onNewVariable={(name) => dispatch(addColumnToTable(name))}
        style={{ width: 240 }}
      />
      <OrvPopper
        hoverable
        position="bottom right"
        content={
          <>
            <ul style={{ marginBottom: 12 }}>
              {hints.map((hint) => (
                <li key={hint}>{hint}</li>
              ))}
            </ul>
            <Button
              component="a"
              variant="light"
              href={`mailto:${SUPPORT_EMAIL}?subject=${encodeURIComponent('Tavrel - Table Editor')}`}
            >
              Email {SUPPORT_EMAIL}
            </Button>
          </>
        }
      >
        <ActionIcon className={styles.help} aria-label="Help">
          <CircleHelp size={18} />
        </ActionIcon>
      </OrvPopper>
    </div>
  );
};
