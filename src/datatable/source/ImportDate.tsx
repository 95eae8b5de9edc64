/*
 * Shows when the rows were imported or reloaded, and a button for how columns are named. A click
 * on the date reloads the data. The button switches between header row and generic names, and its
 * popper explains both ways and offers them as a choice. Both dispatch the same action, and the
 * state that comes back decides what is marked.
 */
import { Button, Stack, UnstyledButton } from '@mantine/core';
import { Check, Menu } from 'lucide-react';
import { reloadImportedData, setIgnoreHeader } from '../../actions/data/userImports';
import { hasTitleLine } from '../../import/columnTitles';
import { RESOURCE_FILENAME, RESOURCE_FILENAME_SHARED } from '../../import/dataSource';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './ImportDate.module.css';
import { RelativeDateDisplay } from './RelativeDateDisplay';

const namings = [
  {
    ignoreHeader: false,
    name: 'Use Header Row',
    note: 'The first row of imported data is treated as a header. Each column will be named after the value in the first row.',
  },
  {
    ignoreHeader: true,
    name: 'Use Generic Names',
    note: 'Every row of imported data is treated as label data. Each column will be named COL_A, COL_B, etc.',
  },
] as const;

/** When the rows were read, and how their columns got their names. */
export const ImportDate = () => {
  const { dispatch } = useAppStore();
  const dataImport = useAppState((state) => state.dataImport);
  const { dataSource, timestamp } = dataImport;
  // Needs a data source, so render this only when there is one; ImportForm checks that first.
  const { resource, updatedAt } = dataSource!;
  // A shared file goes by its own update time. If that is missing or 0, and for other sources, the
  // import's timestamp counts.
  const importDate = (resource === RESOURCE_FILENAME_SHARED && updatedAt) || timestamp;
  // Written as a negation so that NaN or a missing date hides the line too, which a test for 0 or
  // less would let through.
  if (!(importDate > 0)) return null;
  // Asks whether a title line is in effect for this import, and both the button and the marked
  // choice follow the answer. With a title line this is false, so "Use Header Row" is marked and a
  // click on the button dispatches setIgnoreHeader(true).
  const isGeneric = !hasTitleLine(dataImport);
  return (
    <div className={styles.line}>
      <RelativeDateDisplay
        importDate={importDate}
        verbPrefix={resource === RESOURCE_FILENAME ? 'Imported' : 'Reloaded'}
        onClick={() => dispatch(reloadImportedData())}
      />
      <OrvPopper
        hoverable
        position="bottom right"
        content={
          <Stack gap={4} w={300}>
            {namings.map(({ ignoreHeader, name, note }) => (
              <UnstyledButton
                key={name}
                className={styles.naming}
                aria-pressed={ignoreHeader === isGeneric}
                onClick={() => dispatch(setIgnoreHeader(ignoreHeader))}
              >
                <b>
                  {name}
                  {ignoreHeader === isGeneric && <Check />}
                </b>
                {note}
              </UnstyledButton>
            ))}
          </Stack>
        }
      >
        <Button
          size="xs"
          variant="light"
          color={isGeneric ? 'amber' : 'green'}
          className={isGeneric ? styles.generic : undefined}
          leftSection={isGeneric ? <Menu size={15} strokeWidth={2} /> : <Check size={15} strokeWidth={2} />}
          onClick={() => dispatch(setIgnoreHeader(!isGeneric))}
        >
          {isGeneric ? 'Generic' : 'Header'}
        </Button>
      </OrvPopper>
    </div>
  );
};
