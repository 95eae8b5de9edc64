/*
 * Holds a typed name as a draft and hands it over, cleaned, when it is neither empty nor taken.
 * Enter and the button go through the same check, and a successful rename also closes the dialog.
 * The field keeps showing what was typed, even where signs will be dropped.
 */
import { Button, Group, Modal, TextInput } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import { sanitizeName } from './pictureTexts';

const MENU_CLOSES_MS = 200;

interface RenameImageProps {
  readonly name: string;
  /** Those that are taken. */
  readonly names: readonly string[];
  readonly onRename: (newName: string) => void;
  readonly onClose: () => void;
}

/** Asks for another name of a catalogue's picture. */
export const RenameImage = ({ name, names, onRename, onClose }: RenameImageProps) => {
  // `name` is read just for the first render; the form mounts the dialog anew for each renaming.
  const [typed, setTyped] = useState(name);
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    // The menu that opened this gives the focus back to its button while it closes.
    const timer = setTimeout(() => field.current?.select(), MENU_CLOSES_MS);
    // A dialog closed within that time must not leave the timer behind.
    return () => clearTimeout(timer);
  }, []);
  const newName = sanitizeName(typed.trim());
  // Judged on the cleaned name, so "logo%" is taken when "logo" is. The picture's present name is
  // among `names`, so an unchanged one is refused too.
  const canRename = newName !== '' && !names.includes(newName);
  const rename = () => {
    // Enter reaches this even while the button is disabled.
    if (!canRename) return;
    onRename(newName);
    onClose();
  };
  return (
    <Modal opened onClose={onClose} title="Rename image" size={360} centered>
      <TextInput
        ref={field}
        data-autofocus
        aria-label="New name"
        placeholder="New name"
        value={typed}
        onChange={({ currentTarget }) => setTyped(currentTarget.value)}
        onKeyDown={({ key }) => key === 'Enter' && rename()}
      />
      <Group gap={8} justify="flex-end" mt={16}>
        <Button variant="default" onClick={onClose}>
          Cancel
        </Button>
        <Button disabled={!canRename} onClick={rename}>
          Rename
        </Button>
      </Group>
    </Modal>
  );
};
