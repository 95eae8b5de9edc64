/*
 * Draws the row of file actions that pinned and recent designs share. Opening is left to the
 * caller, because the two lists send different openDesign requests, while duplicating and showing
 * the folder are requested here with the full path. The folder button reveals dirName in its
 * popper, so the user sees where the file lies before clicking.
 */
import { Button } from '@mantine/core';
import { Copy, FolderOpen } from 'lucide-react';
import { request } from '../../messages/window/messages';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { HomeDocumentEntry } from '../homeState';
import styles from './designs.module.css';

/**
 * None of these buttons carries data-design-name, so the arrow keys skip them and a double click
 * on them does not count as one on the design.
 */
interface DesignActionsProps {
  readonly design: HomeDocumentEntry;
  readonly open: () => void;
}

/** What can be done with the file of a design, pinned or recent. */
export const DesignActions = ({ design: { fullPath, dirName }, open }: DesignActionsProps) => (
  <Button.Group className={styles.actions}>
    <OrvPopper position="top center" content="Open">
      <Button variant="default" className={styles.iconAction} aria-label="Open" onClick={open}>
        <FolderOpen />
      </Button>
    </OrvPopper>
    <OrvPopper position="top center" content="Duplicate">
      <Button
        variant="default"
        className={styles.iconAction}
        aria-label="Duplicate"
        onClick={() => request('duplicateAndOpen', fullPath)}
      >
        <Copy />
      </Button>
    </OrvPopper>
    <OrvPopper position="top center" content={dirName}>
      <Button
        variant="default"
        classNames={{ label: styles.folderLabel }}
        onClick={() => request('showInFolder', fullPath)}
      >
        Open Folder
      </Button>
    </OrvPopper>
  </Button.Group>
);
