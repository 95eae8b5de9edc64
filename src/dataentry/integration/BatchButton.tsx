/*
 * Renders a button whose popup lets the user choose, open or switch off the folder for batch
 * printing. The path lives in the store as `dataImport.batchPath`: picking a folder dispatches
 * `setBatchPath` with the path, Disable dispatches it with null, and the component redraws from
 * the store instead of keeping a copy of its own. Printing itself is not started here; the popup
 * tells the user the rules for it.
 */
import { Alert, Button, Group } from '@mantine/core';
import { Book } from 'lucide-react';
import { setBatchPath } from '../../actions/data/dataImport';
import { DataImportExtensions } from '../../import/importable';
import { BATCH_HELP } from '../../lib/links';
import { request } from '../../messages/window/messages';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { DirectorySelector, openFolder } from '../../widgets/DirectorySelector';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './integration.module.css';

/**
 * The popup uses the text of a rule as its React key, so no two rules may have the same wording.
 * They inform the user: changing one here changes no behaviour.
 */
const rules = [
  'Processing occurs when a new file is detected',
  'Existing print settings are used',
  'Processed files are immediately deleted',
  'Design must be open to process files',
  'Existing files are ignored',
  'Each design must have a dedicated folder (no sharing batch folders)',
];

/** Chooses the folder whose data files are printed as they come; green while there is one. */
export const BatchButton = () => {
  const { dispatch } = useAppStore();
  // Both the popup and the button follow this value. While it is null, Open and Disable are hidden
  // and the button has its default look; once a path is set, both appear and the button turns
  // green.
  const folder = useAppState(({ dataImport }) => dataImport.batchPath);
  return (
    <OrvPopper
      on="click"
      position="top right"
      flowing
      content={
        <div className={styles.batch}>
          <h2>Batch Data Import</h2>
          <p>
            Print this label by saving importable data files ({DataImportExtensions.join(', ')}) to a specific
            folder.
          </p>
          <Group gap={6}>
            <DirectorySelector directory={folder} onSelected={(path) => dispatch(setBatchPath(path))} />
            {folder && (
              <>
                <Button size="md" variant="default" onClick={() => openFolder(folder)}>
                  Open...
                </Button>
                <Button size="md" color="red" onClick={() => dispatch(setBatchPath(null))}>
                  Disable
                </Button>
              </>
            )}
          </Group>
          <Alert color="green">
            <ul>
              {rules.map((rule) => (
                <li key={rule}>{rule}</li>
              ))}
            </ul>
          </Alert>
          <Button fullWidth leftSection={<Book />} onClick={() => request('openLink', BATCH_HELP)}>
            Batch Help
          </Button>
        </div>
      }
    >
      <Button variant={folder ? 'filled' : 'default'} color={folder ? 'green' : undefined}>
        Batch
      </Button>
    </OrvPopper>
  );
};
