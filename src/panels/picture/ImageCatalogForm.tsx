/*
 * Manages the pictures of a catalogue object and chooses the one that shows. Adding, renaming and
 * removing are dispatched with the object's id, whereas the choice is an ordinary change of the
 * `text` setting. That text may be a picture's name or a variable's value. The names are read from
 * the settings on each render, so the menu and the rename dialog work from the same list. The
 * dialog is open as long as a name is held in local state.
 */
import { ActionIcon, Button, Menu } from '@mantine/core';
import { Pencil, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { addImagePaths, removeImagePath, renameImagePath } from '../../actions/objects/catalog';
import { useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import type { ObjectFormProps } from '../objectPanel';
import { useVariableInsertions } from '../useVariableInsertions';
import { chooseImages } from './imageFiles';
import { PicturePlace } from './PicturePlace';
import { PictureTones } from './PictureTones';
import styles from './picture.module.css';
import { RenameImage } from './RenameImage';

/** The pictures of a catalogue, which of them shows, and how. */
export const ImageCatalogForm = ({ object, config, change }: ObjectFormProps) => {
  const { dispatch } = useAppStore();
  // The picture whose name is being changed, or null while no dialog is open. It also serves as
  // the old name when the new one is dispatched, so it must stay set until then.
  const [renamed, setRenamed] = useState<string | null>(null);
  // Settings without a catalogue count as an empty one: the menu is left out and the button for
  // adding turns red.
  const names: readonly string[] = [...(config.catalog?.keys() ?? [])];
  const add = async () => {
    const paths = await chooseImages({
      title: 'Choose Images',
      message: 'Select images to add to this catalog.',
      multiple: true,
    });
    // Cancelling gives an empty list, which must not reach the store as a change.
    if (paths.length > 0) await dispatch(addImagePaths(object.id, paths));
  };
  return (
    <>
      {names.length > 0 && (
        <CatalogMenu
          names={names}
          chosen={config.text ?? ''}
          onChoose={(text) => change('text', text)}
          onRename={setRenamed}
          onRemove={(name) => dispatch(removeImagePath(object.id, name))}
        />
      )}
      <OrvPopper content="Add images to this catalog.">
        <Button
          variant="light"
          fullWidth
          color={names.length === 0 ? 'red' : undefined}
          aria-label="Add images"
          onClick={add}
        >
          <Plus />
        </Button>
      </OrvPopper>
      <PictureTones config={config} change={change} />
      <PicturePlace config={config} change={change} />
      {renamed !== null && (
        <RenameImage
          name={renamed}
          names={names}
          onRename={(newName) => dispatch(renameImagePath(object.id, { oldName: renamed, newName }))}
          onClose={() => setRenamed(null)}
        />
      )}
    </>
  );
};

/**
 * Choosing, renaming and removing go back to the form through these callbacks; the menu itself
 * changes nothing.
 */
interface CatalogMenuProps {
  readonly names: readonly string[];
  /**
   * The stored text as it is. When it matches no variable and no name, it still stands on the
   * menu's face, but no entry is marked.
   */
  readonly chosen: string;
  /**
   * Gets a variable's value or a picture's name; both are stored alike.
   */
  readonly onChoose: (text: string) => void;
  readonly onRename: (name: string) => void;
  readonly onRemove: (name: string) => void;
}

/**
 * Lists variables above pictures, and marks an entry by comparing its value with the stored text.
 * The heading for variables goes when there are none. The buttons for renaming and removing stand
 * beside a picture's choice, not inside it, so that pressing them doesn't choose the picture as
 * well.
 */
const CatalogMenu = ({ names, chosen, onChoose, onRename, onRemove }: CatalogMenuProps) => {
  const variables = useVariableInsertions();
  return (
    <OrvPopper content="Select an image from the catalog.">
      <div className={styles.menu}>
        <PanelMenu name={chosen || 'No Selection'} width={280}>
          {variables.length > 0 && <Menu.Label>Variables</Menu.Label>}
          {variables.map(({ text, value }) => (
            <Choice key={value} isChosen={chosen === value} onChoose={() => onChoose(value)}>
              {text}
            </Choice>
          ))}
          <Menu.Label>Available Images</Menu.Label>
          {names.map((name) => (
            <div key={name} className={styles.entry}>
              <Choice isChosen={chosen === name} onChoose={() => onChoose(name)}>
                <span className="one-line">{name}</span>
              </Choice>
              <ActionIcon size={26} aria-label={`Rename ${name}`} onClick={() => onRename(name)}>
                <Pencil size={14} />
              </ActionIcon>
              <ActionIcon size={26} color="red" aria-label={`Remove ${name}`} onClick={() => onRemove(name)}>
                <Trash2 size={14} />
              </ActionIcon>
            </div>
          ))}
        </PanelMenu>
      </div>
    </OrvPopper>
  );
};
