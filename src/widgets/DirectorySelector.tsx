import { Button } from '@mantine/core';
import { Folder } from 'lucide-react';
import type { ReactNode } from 'react';
import { stat } from '../desktop/window/files';
import { baseName } from '../lib/paths';
import { request } from '../messages/window/messages';
import { OrvPopper, type OrvPopperProps } from './OrvPopper';

interface DirectorySelectorProps {
  readonly directory: string | null;
  readonly onSelected: (directory: string) => void;
  readonly placeholder?: string;
  /** Help for a folder that is chosen. */
  readonly popupContent?: ReactNode;
  readonly position?: OrvPopperProps['position'];
  readonly fluid?: boolean;
}

/** Paths come with designs, too: one that names no folder is only shown where it lies. */
export const openFolder = async (path: string): Promise<unknown> =>
  request((await stat(path))?.kind === 'folder' ? 'openFile' : 'showInFolder', path);

/** Asks for a folder; null when the user cancels. */
export const chooseFolder = async (): Promise<string | null> => {
  try {
    const { canceled, filePaths } = await request('openDialog', { properties: ['openDirectory'] });
    return canceled ? null : (filePaths[0] ?? null);
  } catch (error) {
    console.error('chooseFolder:', error);
    return null;
  }
};

/** A button that chooses a folder; red until one is chosen. */
export const DirectorySelector = ({
  directory,
  onSelected,
  placeholder,
  popupContent,
  position,
  fluid = false,
}: DirectorySelectorProps) => {
  const choose = async () => {
    const chosen = await chooseFolder();
    if (chosen) onSelected(chosen);
  };
  return (
    <OrvPopper
      hoverable
      flowing
      position={position}
      disabled={!directory || !popupContent}
      content={
        <>
          {popupContent}
          <Button variant="default" fullWidth mt="sm" onClick={() => openFolder(directory!)}>
            Open
          </Button>
        </>
      }
    >
      <Button
        size="md"
        fullWidth={fluid}
        variant={directory ? 'default' : 'filled'}
        color={directory ? undefined : 'red'}
        leftSection={<Folder size={18} />}
        onClick={choose}
      >
        {baseName(directory || placeholder || 'Choose Folder')}
      </Button>
    </OrvPopper>
  );
};
