/*
 * Lets the user choose a folder as the variable's value, and open the one that is set. A relative
 * value is resolved against the folder of the saved design, for opening only; the value itself
 * stays as it was typed.
 */
import { Button } from '@mantine/core';
import { Folder } from 'lucide-react';
import { folderOf, isAbsolute, joinPath } from '../../lib/paths';
import { useAppState } from '../../widgets/appStore';
import { chooseFolder, openFolder } from '../../widgets/DirectorySelector';
import type { VariableEditorProps } from '../variableEditor';
import styles from './editors.module.css';

/** A folder on the computer. */
export const PathEditor = ({ field: { value, change } }: VariableEditorProps) => {
  // Undefined until the design has been saved. A relative value then leads to no folder, and the
  // Open button stays away.
  const design = useAppState(({ saved }) => saved?.path);
  /** Pictures, too, are looked for beside the design. */
  const folder = isAbsolute(value) ? value : design && joinPath(folderOf(design), value);
  const choose = async () => {
    // Without a chosen folder the old value stays.
    const chosen = await chooseFolder();
    if (chosen) change(chosen);
  };
  return (
    <div className={styles.column}>
      <p className="help-text">Select a folder on your computer. Useful for the value of Dynamic Images.</p>
      <Button variant="light" leftSection={<Folder />} onClick={choose}>
        Choose...
      </Button>
      {value && folder && (
        <Button variant="default" onClick={() => openFolder(folder)}>
          Open
        </Button>
      )}
    </div>
  );
};
